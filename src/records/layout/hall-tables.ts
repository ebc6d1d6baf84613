import type { HallTable } from '../hall';
import type { TableCell } from '../table';
import { isTable } from './cells';

/** Every table of a floor, switched on for the hall. */
export const hallTablesOf = (cells: readonly TableCell[]): HallTable[] =>
  cells.filter(isTable).map(({ tblno, name }) => ({ tblno, name, hallon: true }));
