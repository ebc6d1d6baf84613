/** Slips that send a tax invoice to nobody, in the order in which they are looked for. */
const wrongEmailList = [
  '.con',
  '.vom',
  '.comn',
  '.cmo',
  '.nte',
  '.ogr',
  'c.om',
  'gmal',
  'gmil',
  'gamil',
  'gmial',
  'gmaill',
  'gmail.com.au',
  'gnail.com',
  'gmai.com',
  'gmaul.com',
  'gmsil.com',
  'gemail.com',
  'yaho.com',
  'yahooo.com',
  'yhaoo.com',
  'outlok.com',
  'outloo.com',
  'outllok.com',
  'iclod.com',
  'icoud.com',
  'iclould.com',
  'bigpong.com',
  'navre.com',
  'hitmail',
  'homtail',
  'hotnail',
  'hotmal',
  'hotmial',
  'hotmil',
];

export const isEmailAddress = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);

/** Stricter: unaccented letters, digits and a few marks, and only letters after the last dot. */
export const isPlainEmail = (text: string) => /^[\w.%+-]+@[a-z\d.-]+\.[a-z]+$/i.test(text);

/** True when the text is no address, the likely typo when it holds one, false when it is fine or empty. */
export function emailError(text: string | null | undefined): boolean | string {
  if (!text) return false;
  if (!isEmailAddress(text)) return true;
  return wrongEmailList.find(typo => text.toLowerCase().includes(typo)) ?? false;
}
