export type CsvValue = string | number | null | undefined;

/** Quoted as RFC 4180 says. */
const lineOf = (cells: readonly CsvValue[]) =>
  cells
    .map(cell => String(cell ?? ''))
    .map(text => (/[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text))
    .join(',');

/** Every row ends with a line feed. */
export const csvText = (rows: readonly (readonly string[])[]) => rows.map(row => `${lineOf(row)}\n`).join('');

/** The keys of the first record are the columns, and in capitals their headings. No line feed at the end. */
export function convertToCSV(records: Record<string, CsvValue>[]) {
  const keys = Object.keys(records[0] ?? {});
  const rows = [keys.map(key => key.toUpperCase()), ...records.map(record => keys.map(key => record[key]))];
  return rows.map(lineOf).join('\n');
}

/** For what people have typed: a spreadsheet would run "=…" as a formula. */
export const inertText = (typed: string) => (/^[=+\-@\t\r]/.test(typed) ? `'${typed}` : typed);
