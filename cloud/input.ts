import { invalid } from './errors';

const MOST_ID_BYTES = 1500;
/** Far more than the app's own. Each index holds a copy, so an empty note under the longest id takes thirty kilobytes. */
const LONGEST_SENT_ID = 300;

/** Fit to name a document or a collection. A NUL or half of a surrogate pair would not come back from the disk as it went there. */
export const isId = (id: unknown): id is string =>
  typeof id === 'string' &&
  !/^\.{0,2}$|^__.*__$|\/|\p{Surrogate}/u.test(id) &&
  !id.includes('\0') &&
  Buffer.byteLength(id) <= MOST_ID_BYTES;

/** As devices make them up: no words, and no id that the cloud has put together. */
export const isGeneratedId = (id: unknown): id is string => typeof id === 'string' && /^[A-Za-z0-9]{20}$/.test(id);

export const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** No map may have a field of these names: a page that shows such a map, or adds it up, fails there and shows nothing of what follows. */
export const isTrap = (name: string) => ['toString', 'valueOf', 'toLocaleString', 'toJSON'].includes(name);

/** Nothing that the app sends is nearly so deep. */
const DEEPEST = 100;

export const holdsTrap = (value: unknown, depth = 0): boolean =>
  typeof value === 'object' &&
  value !== null &&
  (depth > DEEPEST || Object.entries(value).some(([name, inner]) => isTrap(name) || holdsTrap(inner, depth + 1)));

/** What a caller sent. Each reader gives the value in the type asked for, or refuses the request and names the field. */
export class Input {
  constructor(readonly values: Record<string, unknown>) {}

  with(values: Record<string, unknown>) {
    return new Input({ ...this.values, ...values });
  }

  /** Null and the empty text count as not given. */
  has(name: string) {
    return Object.hasOwn(this.values, name) && this.values[name] != null && this.values[name] !== '';
  }

  /** Whether nothing else was sent. */
  hasOnly(...names: string[]) {
    return Object.keys(this.values).every(name => names.includes(name));
  }

  text(name: string, maxLength = 1000): string {
    const value = this.values[name];
    if (typeof value === 'string' && value && value.length <= maxLength) return value;
    throw invalid(`"${name}" must be a text of 1 to ${maxLength} characters.`);
  }

  optionalText(name: string, maxLength?: number): string | undefined {
    return this.has(name) ? this.text(name, maxLength) : undefined;
  }

  id(name: string): string {
    const value = this.values[name];
    if (isId(value) && value.length <= LONGEST_SENT_ID) return value;
    throw invalid(`"${name}" must be an id.`);
  }

  oneOf<T extends string>(name: string, choices: readonly T[]): T {
    const chosen = choices.find(choice => choice === this.values[name]);
    if (chosen === undefined) throw invalid(`"${name}" must be one of: ${choices.join(', ')}.`);
    return chosen;
  }

  number(name: string, least: number, most: number): number {
    const value = this.values[name];
    if (typeof value === 'number' && value >= least && value <= most) return value;
    throw invalid(`"${name}" must be a number from ${least} to ${most}.`);
  }

  flag(name: string): boolean {
    const value = this.values[name];
    if (typeof value === 'boolean') return value;
    throw invalid(`"${name}" must be true or false.`);
  }

  object(name: string): Input {
    const value = this.values[name];
    if (isObject(value)) return new Input(value);
    throw invalid(`"${name}" must be an object.`);
  }
}

export const queryOf = (url: URL) => new Input(Object.fromEntries(url.searchParams));
