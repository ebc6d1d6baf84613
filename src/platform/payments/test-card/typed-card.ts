import { testCardOf } from '#records/payment';

export type CardPart = 'number' | 'expiry' | 'code';

const digitsOf = (text: string) => text.replace(/\D/g, '');

export const spacedNumber = (text: string) =>
  digitsOf(text)
    .slice(0, 16)
    .replace(/(\d{4})(?=\d)/g, '$1 ');

const tidied: Record<CardPart, (text: string) => string> = {
  number: spacedNumber,
  expiry: text =>
    digitsOf(text)
      .replace(/^[2-9]/, '0$&')
      .replace(/^(\d\d)20(\d\d)$/, '$1$2')
      .slice(0, 4)
      .replace(/^(\d\d)(?=\d)/, '$1/'),
  code: text => digitsOf(text).slice(0, 4),
};

/** What stands in the local card fields. Only a test card passes, so that a real card's number never leaves them. */
export class TypedCard {
  readonly texts: Record<CardPart, string> = { number: '', expiry: '', code: '' };
  /** A field is complained about only once the customer has left it. */
  private readonly visited = new Set<CardPart>();

  constructor(private readonly changed: () => void = () => undefined) {}

  get number() {
    return digitsOf(this.texts.number);
  }

  get expiry() {
    const [month, year] = this.texts.expiry.split('/');
    return { month, year: `20${year}` };
  }

  /** The first thing that is wrong, among the fields visited. */
  get complaint() {
    return this.parts.map(part => this.complaintAbout(part)).find(Boolean);
  }

  /** Gives back the text as the field should show it. */
  type(part: CardPart, text: string) {
    this.texts[part] = tidied[part](text);
    this.visited.delete(part);
    this.changed();
    return this.texts[part];
  }

  leave(part: CardPart) {
    if (this.texts[part]) this.visited.add(part);
    this.changed();
  }

  fillIn(number: string) {
    this.type('number', number);
    this.type('expiry', `03${new Date().getFullYear() + 3}`);
    this.type('code', '737');
  }

  /** Looks at every field, and says whether the card can be sent. */
  check() {
    for (const part of this.parts) this.visited.add(part);
    this.changed();
    return !this.complaint;
  }

  complaintAbout(part: CardPart): string | undefined {
    if (!this.visited.has(part)) return undefined;
    if (part === 'code') return this.texts.code.length < 3 ? 'Your card’s security code is incomplete.' : undefined;
    if (part === 'expiry') return this.expiryComplaint();
    if (this.number.length < 16) return 'Your card number is incomplete.';
    return testCardOf(this.number) ? undefined : 'Only the test cards work here.';
  }

  private get parts() {
    return Object.keys(this.texts) as CardPart[];
  }

  private expiryComplaint() {
    if (!/^(0[1-9]|1[0-2])\/\d\d$/.test(this.texts.expiry)) return 'Enter the expiry date as MM/YY.';
    const firstDayAfter = new Date(Number(this.expiry.year), Number(this.expiry.month));
    return firstDayAfter <= new Date() ? 'Your card has expired.' : undefined;
  }
}
