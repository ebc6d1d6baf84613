import type { BookedTable, Booking } from '../booking';

export const adultsWord = (count = 0) => (count === 1 ? 'Adult' : 'Adults');
export const childrenWord = (count = 0) => (count === 1 ? 'Child' : 'Children');

/** "2 Adults, 1 Child" */
export const partyText = ({ adults = 0, children }: Pick<Booking, 'adults' | 'children'>) =>
  `${adults} ${adultsWord(adults)}${children ? `, ${children} ${childrenWord(children)}` : ''}`;

/** A table that is named by a number goes by its `tblno`. */
export const numberChk = (name: unknown) => Number(name) || 0;
export const tableWord = ({ tblno, name }: BookedTable) => String(numberChk(name) || !name ? tblno : name);

export const byNumber = (tables: readonly BookedTable[] = []) => tables.toSorted((a, b) => Number(a.tblno) - Number(b.tblno));

/** "Patio / 12", "Table. 3", "Window"; empty without a table. */
export function tablesText({ table, tableName, tablelist }: Booking): string {
  if (tablelist?.length) return byNumber(tablelist).map(tableWord).join(' / ');
  return tableName || (table ? `Table. ${table}` : '');
}
