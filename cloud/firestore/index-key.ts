// Values as texts that sort as the values do, so that one SQLite index serves every type.
import { numberOf, rankOf } from './values';
import type { Value } from './wire';

/**
 * Ends a part that stands for exactly one value, and sorts before all that a part can hold.
 * A part without it is shared by neighbouring values (long texts, maps, huge numbers); it ends the key, since what follows would be out of order.
 */
export const PART_END = '\x01';
/** Sorts after all that a key can hold. */
export const BEYOND = '\ue001';
/** The part of a field that the document lacks. It sorts before every value. */
export const MISSING = `0${PART_END}`;
/** Sorts between `MISSING` and the first value. */
export const PRESENT = 'A';

const maxTextLength = 100;

export const isExact = (key: string) => key.endsWith(PART_END);

/** What the parts of all values of this type begin with. */
export const typeMark = (value: Value) => String.fromCharCode(PRESENT.charCodeAt(0) + rankOf(value));

/** Cut at the first character that JavaScript and SQLite might not sort, or store, alike. */
function textPart(text: string): string {
  const plain = /^[ -\ud7ff]*/.exec(text.slice(0, maxTextLength))![0];
  if (plain === text) return text + PART_END;
  return plain + (plain.length < maxTextLength && text[plain.length] > ' ' ? '\ue000' : '\x02');
}

/** A number's bits sort as it does, once the sign bit of a positive one and all bits of a negative one are flipped. */
function numberPart(number: number): string {
  if (Number.isNaN(number)) return `-${PART_END}`;
  const bytes = Buffer.alloc(8);
  bytes.writeDoubleBE(number || 0);
  const bits = bytes.map((byte, at) => (number < 0 ? ~byte : at === 0 ? byte | 0x80 : byte));
  return Buffer.from(bits).toString('hex') + (Math.abs(number) <= Number.MAX_SAFE_INTEGER ? PART_END : '');
}

function content(value: Value): string {
  if ('stringValue' in value) return textPart(value.stringValue);
  if ('timestampValue' in value) return value.timestampValue + PART_END;
  if ('booleanValue' in value) return Number(value.booleanValue) + PART_END;
  if ('nullValue' in value) return PART_END;
  const number = numberOf(value);
  return number === undefined ? '' : numberPart(number);
}

export const partOf = (value: Value) => typeMark(value) + content(value);

export const idPart = (id: string) => partOf({ stringValue: id });

export const extendKey = (key: string, part: string) => (isExact(key) ? key + part : key);
