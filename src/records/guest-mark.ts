import { normalisePhone } from './phone';

/**
 * By this a device that several guests use knows the one who types the same name and number again. Neither can be read from it.
 * Nothing while one of the two is missing.
 */
export function guestMark(name: string | null | undefined, contact: string | null | undefined): number | undefined {
  const [who, number] = [name?.trim().toLowerCase(), numberOf(contact)];
  return who && number ? markOf(`${who} ${number}`) : undefined;
}

/** The same by the number alone, for guests who may shorten their name the next time. */
export function numberMark(contact: string | null | undefined): number | undefined {
  const number = numberOf(contact);
  return number ? markOf(number) : undefined;
}

const numberOf = (contact: string | null | undefined) => normalisePhone(contact) || contact?.trim();

function markOf(text: string): number {
  let mark = 0;
  for (const letter of text) mark = (Math.imul(mark, 31) + (letter.codePointAt(0) ?? 0)) | 0;
  return mark;
}
