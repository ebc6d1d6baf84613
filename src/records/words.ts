import { isPlainEmail } from './email';
import { nameOfShop, type Shop } from './shop';

/** The parts that there are, with a space between: `joinWords('Table.', 4, isLate && '(late)')`. */
export const joinWords = (...parts: (string | number | false | null | undefined)[]) => parts.filter(Boolean).join(' ');

/** "1 item", "2 items" */
export const countText = (count: number, unit: string) => `${count} ${unit}${count === 1 ? '' : 's'}`;

/** What has many digits and is no account: times, dates, years, the printers of a shop's own network, and escaped characters. */
const FIGURES = String.raw`\b(?:\d?\d[:.]\d\d|(?:\d?\d/\d?\d/)?(?:19|20)\d\d|(?:10\.\d{1,3}|192\.168|172\.\d\d)\.\d{1,3}\.\d{1,3})\b|&#\d\d;`;
/** Phone numbers, accounts, and names by which somebody is paid, such as "@jo". */
const PAYEES = /[@＠](?=\w)|(\p{N}[\s-]?){7,}|(\p{N}[^\p{L}\p{N}$#]{0,2}){10,}/gu;
/** Neighbouring houses are none either, as in "Shop 12, 1042-1048 Albany Hwy" or "4 123-125 Pitt St". */
const HOUSES = /^([1-9]\d?\W{1,2})?(\d\d?)\d\d-\2\d\d\s?$/;
/** Of these, programs make links. */
const LINKS = /[^\s.][.．](?=\p{L}{2})|:\/\//gu;

type Contact = Pick<Shop, 'contact' | 'companynumber' | 'email'>;

/** Changes the text around figures and the shop's own phone numbers and e-mail address. */
function changeRest(text: string | null | undefined, { contact, companynumber, email }: Contact, change: (part: string) => string) {
  // Shops can write texts of any length there.
  const [phone, secondPhone, address] = [contact, companynumber, email].map(text =>
    String(text ?? '')
      .slice(0, 100)
      .trim(),
  );
  // With or without the code of its country or area.
  const numbers = [phone, secondPhone].flatMap(text => /\d{8}$/.exec(text.replace(/\D/g, '')) ?? []);
  const phones = numbers.map(digits => digits.replace(/\B/g, '[\\s-]?'));
  const addresses = isPlainEmail(address) ? [address.replace(/\W/g, '\\$&')] : [];
  const parts = String(text ?? '').split(new RegExp(`(${[...phones, ...addresses, FIGURES].join('|')})`, 'i'));
  return parts.map((part, at) => (at % 2 ? part : change(part))).join('');
}

const breakLinks = (text: string) => text.replace(LINKS, mark => (mark === '://' ? ': ' : `${mark} `));

/** What somebody has typed, for a mail of the system's. */
export const withoutLinks = (text?: string | null, shop: Contact = {}) => changeRest(text, shop, breakLinks);

/** What somebody has typed, so that it leads nobody to another page, phone number or account than the shop's: their digits become dots. */
export const harmless = (text?: string | null, shop: Contact = {}) =>
  changeRest(text, shop, part =>
    breakLinks(part).replace(PAYEES, payee => (HOUSES.test(payee) ? payee : payee.replace(/[\p{N}@＠]/gu, '·'))),
  );

/** Whether a text could tell guests to pay somebody else. */
export const namesPayee = (text: string, shop?: Contact) => harmless(text, shop) !== text;

/** Phone or business numbers. */
const numbersIn = (text?: string | null) =>
  (
    String(text ?? '')
      .slice(0, 100)
      .match(/[+(]*\d[\d\s().-]*\d\)?/g) ?? []
  )
    .join(' / ')
    .replace(/\s+/g, ' ');

/** What a mail says of its shop. Anybody can found one, and have it write to strangers: an "address" told them of a charge on their card. */
export const shopInMails = ({ name, address, abn, contact, companynumber }: Shop) => ({
  name: withoutLinks(nameOfShop({ name })).replace(/\s+/g, ' '),
  address: harmless(String(address ?? '').slice(0, 150)),
  abn: numbersIn(abn),
  contact: numbersIn(contact),
  companynumber: numbersIn(companynumber),
});
