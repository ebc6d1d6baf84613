/** The value that the field names lead to; undefined where a record on the way is missing. */
export function valueAt(record: unknown, fields: readonly string[]): unknown {
  return fields.reduce((value, field) => (value as Record<string, unknown> | null | undefined)?.[field], record);
}

export type List<Element> = readonly Element[] | null | undefined;
