// Checks values as they come in and gives each one spelling, so that the rest of the database can trust them.
import { invalid } from '../errors';
import { isObject, isTrap } from '../input';
import { maxDepth, maxNameBytes } from './field-path';
import { parseTimestamp } from './time';
import { doubleValue, elementsOf, fieldsOf, fitsInteger } from './values';
import type { Fields, Value } from './wire';

export function asObject(input: unknown, what: string): Record<string, unknown> {
  if (!isObject(input)) throw invalid(`${what} must be an object.`);
  return input;
}

/** The protocol leaves an empty list out. */
export function asList(input: unknown, what: string, maxLength = Infinity): unknown[] {
  if (input === undefined) return [];
  if (!Array.isArray(input)) throw invalid(`${what} must be a list.`);
  if (input.length > maxLength) throw invalid(`${what} may be at most ${maxLength}.`);
  return input;
}

export function asOneOf<T extends string>(input: unknown, choices: readonly T[], what: string): T {
  const choice = choices.find(candidate => candidate === input);
  if (!choice) throw invalid(`${what} must be one of ${choices.join(', ')}.`);
  return choice;
}

const isWithin = (input: unknown, bound: number): input is number => typeof input === 'number' && Math.abs(input) <= bound;

function parseScalar(type: string, content: unknown): Value | undefined {
  const text = typeof content === 'string' || typeof content === 'number' ? String(content) : '';
  switch (type) {
    case 'nullValue':
      return { nullValue: 'NULL_VALUE' };
    case 'booleanValue':
      return typeof content === 'boolean' ? { booleanValue: content } : undefined;
    case 'integerValue':
      return /^-?\d{1,19}$/.test(text) && fitsInteger(BigInt(text)) ? { integerValue: String(BigInt(text)) } : undefined;
    case 'doubleValue':
      return text === 'NaN' || (text.trim() && !Number.isNaN(Number(text))) ? doubleValue(Number(content)) : undefined;
    case 'timestampValue':
      return { timestampValue: parseTimestamp(content) };
    case 'stringValue':
      return typeof content === 'string' ? { stringValue: content } : undefined;
    case 'bytesValue':
      return content === text && !/[^\w+/=-]/.test(text) ? { bytesValue: Buffer.from(text, 'base64').toString('base64') } : undefined;
    case 'referenceValue':
      return text.length <= 6144 && /^projects\/[^/]+\/databases\/[^/]+\/documents(\/[^/]+)*$/.test(text)
        ? { referenceValue: text }
        : undefined;
    case 'geoPointValue': {
      const { latitude = 0, longitude = 0 } = asObject(content, 'A place');
      // A negative zero would be another value once it is read from the disk: its JSON has none.
      return isWithin(latitude, 90) && isWithin(longitude, 180)
        ? { geoPointValue: { latitude: latitude + 0, longitude: longitude + 0 } }
        : undefined;
    }
    default:
      return undefined;
  }
}

export function parseValue(input: unknown, depth = 1): Value {
  if (depth > maxDepth + 1) throw invalid(`Maps and arrays may be nested ${maxDepth} deep at most.`);
  const entries = Object.entries(asObject(input, 'A value'));
  if (entries.length !== 1) throw invalid('A value must have exactly one type.');
  const [[type, content]] = entries;
  if (type === 'mapValue') return { mapValue: { fields: parseFields(asObject(content, 'A map')['fields'], depth + 1) } };
  if (type === 'arrayValue') return { arrayValue: { values: parseElements(content, depth + 1) } };
  const value = parseScalar(type, content);
  if (!value) throw invalid(`This is no valid ${type.slice(0, 40)}.`);
  return value;
}

export function parseElements(input: unknown, depth: number): Value[] {
  const elements = asList(asObject(input, 'An array')['values'], 'The values of an array').map(element => parseValue(element, depth));
  if (elements.some(element => 'arrayValue' in element)) throw invalid('An array cannot hold an array.');
  return elements;
}

export function parseFields(input: unknown, depth = 1): Fields {
  const entries = Object.entries(asObject(input ?? {}, 'Fields')).map(([name, value]) => {
    if (!name || Buffer.byteLength(name) > maxNameBytes) throw invalid(`A field's name must have 1 to ${maxNameBytes} bytes.`);
    return [name, parseValue(value, depth)] as const;
  });
  return Object.fromEntries(entries);
}

function sizeOfValue(value: Value): number {
  if ('stringValue' in value) return Buffer.byteLength(value.stringValue) + 1;
  if ('mapValue' in value) return sizeOfAll(fieldsOf(value));
  if ('arrayValue' in value) return elementsOf(value).reduce((sum, element) => sum + sizeOfValue(element), 1);
  if ('bytesValue' in value) return Buffer.byteLength(value.bytesValue, 'base64');
  if ('referenceValue' in value) return value.referenceValue.length;
  if ('geoPointValue' in value) return 16;
  return 'nullValue' in value || 'booleanValue' in value ? 1 : 8;
}

const sizeOfAll = (fields: Fields): number =>
  Object.entries(fields).reduce((sum, [name, value]) => sum + Buffer.byteLength(name) + 1 + sizeOfValue(value), 1);

/** Each write asks for them several times. */
const sizes = new WeakMap<Fields, number>();

/** In bytes, counted as the hosted service counts them against its limit. */
export function sizeOf(fields: Fields): number {
  const size = sizes.get(fields) ?? sizeOfAll(fields);
  sizes.set(fields, size);
  return size;
}

/** Each takes a microsecond whenever the document is read. The hosted service has a bound of its own, on index entries. */
const mostNames = 10_000;

export function checkNames(fields: Fields, names = new Set<string>()) {
  for (const [name, value] of Object.entries(fields)) {
    if (names.add(name).size > mostNames) throw invalid(`A document may have ${mostNames} different field names at most.`);
    // As in the hosted service. Devices take what lies in a field named __proto__ for fields of the document, which no access rule has seen.
    if (/^__.*__$/s.test(name)) throw invalid(`The field name ${name} is reserved.`);
    checkNamesIn(value, names);
  }
}

function checkNamesIn(value: Value, names: Set<string>) {
  if ('mapValue' in value) checkNames(fieldsOf(value), names);
  else if ('arrayValue' in value) for (const element of elementsOf(value)) checkNamesIn(element, names);
}

export const fieldsHoldTrap = (fields: Fields): boolean =>
  Object.entries(fields).some(([name, value]) => isTrap(name) || valueHoldsTrap(value));

const valueHoldsTrap = (value: Value): boolean =>
  'mapValue' in value ? fieldsHoldTrap(fieldsOf(value)) : 'arrayValue' in value && elementsOf(value).some(valueHoldsTrap);
