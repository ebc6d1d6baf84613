import { isSameTable, type TableCell, tableLabel, tableNumber } from '#records';
import { isBrick } from '#records/layout';

/** Marks the marketplace's table. */
export const UBER = 'Uber';

const UNAVAILABLE = 'Unavailable table name is entered';
const ORDER_TYPES = ['dinein', 'pickup', 'takeaway', 'delivery'];

/** What is wrong with a name for a table; the empty text when nothing is. */
export function nameError(name: string, others: readonly TableCell[], isUberTable: boolean): string {
  if (!name) return '';
  const word = name.replace(/\s/g, '').toLowerCase();
  if (ORDER_TYPES.includes(word) || (word === 'uber' && !isUberTable)) return UNAVAILABLE;

  if (!Number(name)) {
    const namesake = others.find(cell => cell.name === name);
    return namesake ? `Table with same nickname already exists. (Table. ${namesake.tblno})` : '';
  }
  // Orders find their table by a whole number, so "1.5" or "-3" could take none.
  if (!Number.isSafeInteger(tableNumber(name))) return UNAVAILABLE;
  const taken = others.findLast(cell => isSameTable(cell.tblno, name));
  if (!taken) return '';
  const hasNickname = tableLabel(taken, '') !== String(taken.tblno);
  return `The table ${taken.tblno} already exists${hasNickname ? ` (${taken.name}${isBrick(taken) ? ' - brick' : ''})` : ''}`;
}

/** A number as the name renumbers the table; without a name it goes by its number. */
export function named(cell: TableCell, name: string): TableCell {
  const number = tableNumber(name);
  return number ? { ...cell, tblno: number, name: String(number) } : { ...cell, name: name || String(cell.tblno) };
}
