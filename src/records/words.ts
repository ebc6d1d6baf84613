import { isPlainEmail } from './email';
import { nameOfShop, type Shop } from './shop';

/** The parts that there are, with a space between: `joinWords('Table.', 4, isLate && '(late)')`. */
export const joinWords = (...parts: (string | number | false | null | undefined)[]) => parts.filter(Boolean).join(' ');

/** "1 item", "2 items" */
export const countText = (count: number, unit: string) => `${count} ${unit}${count === 1 ? '' : 's'}`;

/** What has many digits and is no account: times, dates, years, the printers of a shop's own network, and escaped characters. */
const FIGURES = String.raw`\b(?:\d?\d[:.]\d\d|(?:\d?\d/\d?\d/)?(?:19|20)\d\d|(?:10\.\d{1,3}|192\.168|172\.\d\d)\.\d{1,3}\.\d{1,3})\b|&#\d\d;`;
/** Phone numbers, accounts, and names by which somebody is paid, such as "@jo". */
const PAYEES = /[@＠](?=\w)|(\p{N}[\s-]{0,3}){7,}|(\p{N}[^\p{L}\p{N}$#]{0,3}){10,}/gu;
/** Of these, programs make links. */
const LINKS = /[^\s.][.．](?=\p{L}{2})|:\/\//gu;

type Contact = Pick<Shop, 'contact' | 'companynumber' | 'email'>;

/** Phone or business numbers. Shops can write texts of any length there, and often have two. */
const numbersIn = (text?: string | null): string[] =>
  String(text ?? '')
    .slice(0, 100)
    .match(/[+(]*\d[\d\s().-]*\d\)?/g) ?? [];

/** Changes the text around figures and the shop's own phone numbers and e-mail address. */
function changeRest(text: string | null | undefined, { contact, companynumber, email }: Contact, change: (part: string) => string) {
  // With or without the code of its country or area.
  const numbers = [contact, companynumber].flatMap(numbersIn).flatMap(number => /\d{8}$/.exec(number.replace(/\D/g, '')) ?? []);
  const phones = numbers.map(digits => digits.replace(/\B/g, '[\\s-]?'));
  const address = String(email ?? '')
    .slice(0, 100)
    .trim();
  const addresses = isPlainEmail(address) ? [address.replace(/\W/g, '\\$&')] : [];
  const parts = String(text ?? '').split(new RegExp(`(${[...phones, ...addresses, FIGURES].join('|')})`, 'i'));
  return parts.map((part, at) => (at % 2 ? part : change(part))).join('');
}

const breakLinks = (text: string) => text.replace(LINKS, mark => (mark === '://' ? ': ' : `${mark} `));

/** Neighbouring houses are no account either, as in "Shop 12, 1098-1102 Albany Hwy". */
function areHouses(figures: string) {
  const [, first, last] = /^(?:[1-9]\d?\W{1,2})?(\d{3,4})\s?[-–]\s?(\d{3,4})\s*$/.exec(figures) ?? [];
  const apart = Number(last) - Number(first);
  return apart > 0 && apart < 100;
}

/** What somebody has typed, for a mail of the system's. */
export const withoutLinks = (text?: string | null, shop: Contact = {}) => changeRest(text, shop, breakLinks);

/** What somebody has typed, so that it leads nobody to another page, phone number or account than the shop's: their digits become dots. */
export const harmless = (text?: string | null, shop: Contact = {}) =>
  changeRest(text, shop, part =>
    breakLinks(part).replace(PAYEES, payee => (areHouses(payee) ? payee : payee.replace(/[\p{N}@＠]/gu, '·'))),
  );

/** Whether a text could tell guests to pay somebody else. */
export const namesPayee = (text: string, shop?: Contact) => harmless(text, shop) !== text;

const numbersText = (text?: string | null) => numbersIn(text).join(' / ').replace(/\s+/g, ' ');

/** What a mail says of its shop. Anybody can found one, and have it write to strangers: an "address" told them of a charge on their card. */
export const shopInMails = ({ name, address, abn, contact, companynumber }: Shop) => ({
  name: withoutLinks(nameOfShop({ name })).replace(/\s+/g, ' '),
  address: harmless(String(address ?? '').slice(0, 150)),
  abn: numbersText(abn),
  contact: numbersText(contact),
  companynumber: numbersText(companynumber),
});
