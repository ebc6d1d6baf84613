import { type CellsChange, StoredLayout } from '#pos/entry/layout';
import { isSameTable, type TableCell } from '#records';
import { type GridLimits, isPseudoCell } from '#records/layout';
import { tellFailure } from '#ui';
import type { RegisterPage } from '../register.page';

/** "3 / 8: Booth" */
export const tableList = (cells: readonly TableCell[]) =>
  cells
    .filter(cell => !isPseudoCell(cell))
    .map(({ tblno, name }) => (name && !isSameTable(name, tblno) ? `${tblno}: ${name}` : tblno))
    .join(' / ');

/** Changes the layout as it is stored now, and answers with its cells. A failure is told, and answers nothing. */
export async function changeLayout(page: RegisterPage, change: CellsChange, limits?: GridLimits) {
  try {
    return await page.injector.get(StoredLayout).change(page.shopkey, change, limits);
  } catch (error) {
    tellFailure(page.messages, 'The tables were not changed.', error);
    return undefined;
  }
}
