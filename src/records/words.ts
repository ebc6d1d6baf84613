import { isPlainEmail } from './email';
import type { Shop } from './shop';

/** The parts that there are, with a space between: `joinWords('Table.', 4, isLate && '(late)')`. */
export const joinWords = (...parts: (string | number | false | null | undefined)[]) => parts.filter(Boolean).join(' ');

/** "1 item", "2 items" */
export const countText = (count: number, unit: string) => `${count} ${unit}${count === 1 ? '' : 's'}`;

/** For guests. One of them can use up what is allowed to all phones on a café's Wi-Fi, and this is what gets the others through. */
export const TOO_MANY_TRIES =
  'There were too many tries from this network. Please switch off the Wi-Fi and try again with mobile data, or ask our staff.';

const DAY = String.raw`(?:[12]\d|3[01]|0?[1-9])`;
/** What has many digits and is no account: times, dates and lists of them, years, the printers of a shop's own network, and escaped characters. */
const FIGURES = String.raw`\b(?:\d?\d[:.]\d\d|(?:\d?\d/\d?\d/)?(?:19|20)\d\d|${DAY}/(?:1[0-2]|0?[1-9])|${DAY}(?:, ?${DAY})+|(?:10\.\d{1,3}|192\.168|172\.\d\d)\.\d{1,3}\.\d{1,3})\b|&#\d\d;`;
/** Phone numbers, accounts, and names by which somebody is paid, such as "@jo" or an e-mail address, but not "Thai@Home". */
const PAYEES = /(?<!\w)[@＠](?=\w)|[@＠](?=[\w-]+[.．]\w)|(\p{N}[\s-]{0,3}){7,}|(\p{N}[^\p{L}\p{N}$#]{0,3}){10,}/gu;
/** Of these, programs make links, but not of "St.Ali". */
const LINKS = /(?<=[^\s.])[.．](?=\p{L}{2})(?<!\b(?:St|Mt|Dr|Mr|Mrs|Ms)\.(?=\p{Lu}\p{Ll}))|:\/\//gu;

type Contact = Pick<Shop, 'contact' | 'companynumber' | 'email'>;

/** Phone or business numbers. Shops can write texts of any length there, and often have two. */
const numbersIn = (text?: string | null): string[] =>
  String(text ?? '')
    .slice(0, 100)
    .match(/[+(]*\d[\d\s().-]*\d\)?/g) ?? [];

/** The shop's phone numbers, e-mail address and web address, as patterns. */
function ownContacts({ contact, companynumber, email }: Contact): string[] {
  // With or without the code of its country or area.
  const numbers = [contact, companynumber].flatMap(numbersIn).flatMap(number => /\d{8}$/.exec(number.replace(/\D/g, '')) ?? []);
  const phones = numbers.map(digits => digits.replace(/\B/g, '[\\s-]?'));
  const address = String(email ?? '')
    .slice(0, 100)
    .trim();
  if (!isPlainEmail(address)) return phones;
  const [mailbox, domain] = address.replace(/\W/g, '\\$&').split('\\@');
  return [...phones, `${mailbox}@${domain}`, `(?<![\\w@.-])(?:https?://)?(?:www\\.)?${domain}(?![\\w.-]*\\w)`];
}

const breakLinks = (text: string) => text.replace(LINKS, mark => (mark === '://' ? ': ' : `${mark} `));

/** Neighbouring houses are no account either, as in "Shop 12, 1098-1102 Albany Hwy". */
function areHouses(figures: string) {
  const [, first, last] = /^(?:[1-9]\d?\W{1,2})?(\d{3,4})\s?[-–]\s?(\d{3,4})\s*$/.exec(figures) ?? [];
  const apart = Number(last) - Number(first);
  return apart > 0 && apart < 100;
}

const withoutPayees = (text: string) => text.replace(PAYEES, payee => (areHouses(payee) ? payee : payee.replace(/[\p{N}@＠]/gu, '·')));

/**
 * What a guest or a stranger has typed that reaches others' mails, texts and phones, so that it leads nobody to another page, phone number or
 * account than the shop's: links are broken up, and digits become dots.
 */
export function harmless(text?: string | null, shop: Contact = {}) {
  const parts = String(text ?? '').split(new RegExp(`(${[...ownContacts(shop), FIGURES].join('|')})`, 'i'));
  return parts.map((part, at) => (at % 2 ? part : breakLinks(withoutPayees(part)))).join('');
}
