function replacer(_field: string, value: unknown) {
  if (value instanceof Map || value instanceof Set) return [...value];
  return value instanceof RegExp ? String(value) : value;
}

/** An estimate in bytes: two for each character of the keys and of the values as JSON. */
export const storageSize = (entries: [key: string, value: unknown][]) =>
  entries.reduce((size, [key, value]) => size + 2 * (key.length + JSON.stringify(value, replacer).length), 0);
