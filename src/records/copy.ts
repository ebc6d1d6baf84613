/** A copy that shares no list, map or date with its source. Time stamps and geo points never change, and stay what they are. */
export function deepCopy<Value>(value: Value): Value {
  if (Array.isArray(value)) return value.map(deepCopy) as Value;
  if (value instanceof Date) return new Date(value) as Value;
  if (!isPlainMap(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, deepCopy(field)])) as Value;
}

function isPlainMap(value: unknown): value is object {
  return typeof value === 'object' && value !== null && [Object.prototype, null].includes(Object.getPrototypeOf(value));
}

/** Whether two plain values hold the same, in whatever order of fields; null and absent count alike. */
export function isEqual(a: unknown, b: unknown): boolean {
  if (!a || !b || typeof a !== 'object' || typeof b !== 'object') return Object.is(a ?? null, b ?? null);
  const others = new Map(Object.entries(b));
  const entries = Object.entries(a);
  return entries.length === others.size && entries.every(([key, value]) => others.has(key) && isEqual(value, others.get(key)));
}

/** Those of the fields in which the record differs. One without a value changes nothing. */
export function changedFields<T extends object>(record: T, fields: Partial<T>): Partial<T> {
  const differing = Object.entries(fields).filter(([field, value]) => value !== undefined && !isEqual(value, record[field as keyof T]));
  return Object.fromEntries(differing) as Partial<T>;
}
