import { dayNames, type OpenHoursDay, type PseudoTable, type Shop, type TableCell } from '#records';

export const alwaysOpen: OpenHoursDay[] = dayNames.map(day => ({ day, text: 'AM 0:00~AM 12:00', memo: '' }));

/** 4 o'clock; but midnight in the small hours, when the example orders of the last three hours would fall on the day before. */
export function resetHour(now = new Date()) {
  return now.getHours() >= 3 && now.getHours() < 8 ? 0 : 4;
}

export function table(tblno: TableCell['tblno'], x: number, y: number, fields: Partial<TableCell> = {}): TableCell {
  return { tblno, name: String(tblno), type: 'rect', x, y, cols: 5, rows: 5, minItemCols: 5, minItemRows: 5, ...fields };
}

const pseudoCells: [PseudoTable, string][] = [
  ['dinein', 'Dinein'],
  ['pickup', 'Takeaway'],
  ['delivery', 'Delivery'],
  ['all', 'All'],
];

/** A shop's layout: these cells, and the four pseudo cells in a row below them. */
export function layout(cells: TableCell[]): Shop {
  const below = Math.max(...cells.map(cell => cell.y + cell.rows)) + 1;
  return {
    gridSet: [...cells, ...pseudoCells.map(([tblno, name], index) => table(tblno, index * 5, below, { name }))],
    gridLasttable: cells.length,
    realTables: cells.filter(cell => cell.type !== 'brick').map(cell => Number(cell.tblno)),
  };
}
