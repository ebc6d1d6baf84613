import { isBrick, type QrLink, slugOf, type TableCell, tableNumber, twoDigits } from '#records';

/** More than this at once is a slip of the finger. */
export const MOST_ENTRIES = 300;

/** "1, 2-4,t" is 1, 2, 3, 4 and t. Nothing when there are too many. */
export function tableEntries(typed: string): string[] | undefined {
  const entries = typed.replace(/\s/g, '').split(',').filter(Boolean).flatMap(spelledOut);
  return entries.length > MOST_ENTRIES ? undefined : entries;
}

function spelledOut(entry: string): string[] {
  const parts = entry.split('-');
  if (parts.length === 1) return parts;
  const [first, last] = [parseInt(parts[0], 10), parseInt(parts.at(-1)!, 10)];
  return Array.from({ length: Math.min(last - first + 1, MOST_ENTRIES + 1) }, (_, at) => String(first + at));
}

const takeawayLabels = new Map([
  ['t', undefined],
  ['tb', 'QR Business Card'],
  ['tg', 'Google Takeaway Link'],
]);

/** Orders find their table by its number, also where staff call it "12A". A takeaway link is no table's, though one may be called "Takeaway". */
export function tableOf(entry: string, gridSet: readonly TableCell[]): string {
  if (entry === 'takeaway') return entry;
  const isNamed = (cell: TableCell) =>
    tableNumber(cell.tblno) !== null && !isBrick(cell) && slugOf(String(cell.name ?? '')) === slugOf(entry);
  return String((tableNumber(entry) === null && gridSet.find(isNamed)?.tblno) || entry);
}

/** What the link of an entry opens. */
export const targetOf = (entry: string, gridSet: readonly TableCell[]): Pick<QrLink, 'do' | 'desc'> =>
  takeawayLabels.has(entry) ? { do: 'takeaway', desc: takeawayLabels.get(entry) } : { do: tableOf(entry, gridSet) };

/** "240305_2107" */
export function makeDate(at: Date) {
  const digits = (...parts: number[]) => parts.map(twoDigits).join('');
  return `${digits(at.getFullYear() % 100, at.getMonth() + 1, at.getDate())}_${digits(at.getHours(), at.getMinutes())}`;
}
