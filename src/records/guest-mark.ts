import { normalisePhone } from './phone';

/**
 * By this a device that several guests use knows the one who types the same name and number again. Neither can be read from it.
 * Nothing while one of the two is missing.
 */
export function guestMark(name: string | null | undefined, contact: string | null | undefined): number | undefined {
  const [who, number] = [name?.trim().toLowerCase(), normalisePhone(contact) || contact?.trim()];
  if (!who || !number) return undefined;
  let mark = 0;
  for (const letter of `${who} ${number}`) mark = (Math.imul(mark, 31) + (letter.codePointAt(0) ?? 0)) | 0;
  return mark;
}
