import type { HallTable } from '../hall';
import { isSameTable, type TableCell } from '../table';
import { isTable } from './cells';

/** The hall's `chosen` tables, and the floor's others switched on: nobody would serve a table that was added after the choice. */
export function hallTablesOf(cells: readonly TableCell[], chosen: readonly HallTable[] = []): HallTable[] {
  const others = cells.filter(cell => isTable(cell) && !chosen.some(({ tblno }) => isSameTable(tblno, cell.tblno)));
  return [...chosen, ...others.map(({ tblno, name }) => ({ tblno, name, hallon: true }))];
}
