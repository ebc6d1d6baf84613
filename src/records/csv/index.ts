export type CsvValue = string | number | null | undefined;

const lineOf = (cells: readonly CsvValue[], needsQuotes: RegExp) =>
  cells
    .map(cell => String(cell ?? ''))
    .map(text => (needsQuotes.test(text) ? `"${text.replaceAll('"', '""')}"` : text))
    .join(',');

/** Every row ends with a line feed. A cell is quoted only where it would otherwise shift the columns. */
export const csvText = (rows: readonly (readonly string[])[]) => rows.map(row => `${lineOf(row, /^"|[,\r\n]/)}\n`).join('');

/** The keys of the first record are the columns, and in capitals their headings. Quoted as RFC 4180 says; no line feed at the end. */
export function convertToCSV(records: Record<string, CsvValue>[]) {
  const keys = Object.keys(records[0] ?? {});
  const rows = [keys.map(key => key.toUpperCase()), ...records.map(record => keys.map(key => record[key]))];
  return rows.map(row => lineOf(row, /[",\r\n]/)).join('\n');
}

/** For what people have typed: a spreadsheet would run "=…" as a formula. */
export const inertText = (typed: string) => (/^[=+\-@\t\r]/.test(typed) ? `'${typed}` : typed);
