import type { Fields } from './wire';

/** The JSON of documents' fields, which nobody changes. That of a large document takes long, and each write needs it several times. */
export const texts = new WeakMap<Fields, string>();

export function textOf(fields: Fields): string {
  const text = texts.get(fields) ?? JSON.stringify(fields);
  texts.set(fields, text);
  return text;
}
