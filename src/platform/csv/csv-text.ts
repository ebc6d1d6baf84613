export type CsvValue = string | number | null | undefined;

function cell(value: CsvValue) {
  const text = String(value ?? '');
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/** Quoted as RFC 4180 says. Line feeds stand between the rows, and none at the end. */
export const csvText = (rows: CsvValue[][]) => rows.map(row => row.map(cell).join(',')).join('\n');

/** The keys of the first record are the columns, and in capitals their headings. */
export function convertToCSV(records: Record<string, CsvValue>[]) {
  const keys = Object.keys(records[0] ?? {});
  return csvText([keys.map(key => key.toUpperCase()), ...records.map(record => keys.map(key => record[key]))]);
}
