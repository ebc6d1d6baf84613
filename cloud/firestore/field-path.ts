import { invalid } from '../errors';
import { fieldsOf } from './values';
import type { Fields, Value } from './wire';

/** How deep maps and arrays may lie in each other. */
export const maxDepth = 20;
export const maxNameBytes = 1500;

export interface FieldPath {
  /** Always spelled the same way for the same segments. */
  text: string;
  segments: string[];
}

export const joinFieldPath = (segments: string[]) =>
  segments.map(name => (/^[A-Za-z_]\w*$/.test(name) ? name : `\`${name.replace(/[`\\]/g, '\\$&')}\``)).join('.');

const segmentPattern = /(?:`((?:[^`\\]|\\.)+)`|([^.`]+))(?:\.(?!$)|$)/gsy;

export function parseFieldPath(input: unknown): FieldPath {
  if (typeof input !== 'string' || !input || input.length > maxNameBytes) throw invalid('A field path must be a short text.');
  const matches = [...input.matchAll(segmentPattern)];
  if (matches.map(([whole]) => whole).join('') !== input || matches.length > maxDepth) throw invalid(`"${input}" is no field path.`);
  const segments = matches.map(([, quoted, plain]) => plain ?? quoted.replace(/\\(.)/gs, '$1'));
  return { text: joinFieldPath(segments), segments };
}

const own = (fields: Fields, name: string) => (Object.hasOwn(fields, name) ? fields[name] : undefined);

export function valueAt(fields: Fields, { segments }: FieldPath): Value | undefined {
  let value = own(fields, segments[0]);
  for (let at = 1; value && at < segments.length; at++) value = own(fieldsOf(value), segments[at]);
  return value;
}

// A plain assignment would take a field named __proto__ for the prototype.
const define = (fields: Fields, name: string, value: Value) =>
  Object.defineProperty(fields, name, { value, enumerable: true, writable: true, configurable: true });

/** Fields to write on. What is not written on stays the original's: a copy of a large document would take longer than all else. */
export class Draft {
  readonly fields: Fields;
  private readonly copies = new Set<Fields>();

  constructor(original: Fields = {}) {
    this.fields = this.copyOf(original);
  }

  /** Without a value the field is removed. What is no map on the way to a value becomes one. */
  put({ segments }: FieldPath, value: Value | undefined) {
    let map = this.fields;
    for (const name of segments.slice(0, -1)) {
      const inner = own(map, name);
      if (!value && !(inner && 'mapValue' in inner)) return;
      const next = this.copyOf(fieldsOf(inner));
      define(map, name, { mapValue: { fields: next } });
      map = next;
    }
    if (value) define(map, segments.at(-1)!, value);
    else delete map[segments.at(-1)!];
  }

  private copyOf(map: Fields): Fields {
    if (this.copies.has(map)) return map;
    const copy = { ...map };
    this.copies.add(copy);
    return copy;
  }
}
