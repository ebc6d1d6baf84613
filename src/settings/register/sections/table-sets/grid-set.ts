import { deepCopy, isEqual, isSameTable, type TableCell } from '#records';
import { gridLimits, isPseudoCell, layoutOf, withLocksOf } from '#records/layout';
import { rich } from '#ui';
import { type Dragged, followDrag } from '#ui/editing';
import type { RegisterPage } from '../../register.page';
import { changeLayout, mayBecome } from '../layout';

/** The list of cells while it has edits that are not saved. */
export interface LayoutDraft {
  /** The layout as it was stored at the first edit. */
  read: TableCell[];
  cells: TableCell[];
}

/** A floor of order-type cells alone is counted like the one that a shop starts with. */
const LAST_OF_USUAL_TABLES = 16;

function draftOf(page: RegisterPage): LayoutDraft {
  return (page.layoutDraft ??= { read: layoutOf(page.shopoptions), cells: deepCopy(page.shopoptions.gridSet) });
}

/** Whether the numbering breaks after this row. */
export function endsRun(cells: readonly TableCell[], at: number) {
  return at > 0 && !isPseudoCell(cells[at]) && !isSameTable(cells[at + 1]?.tblno, Number(cells[at].tblno) + 1);
}

export async function setTableNumber(page: RegisterPage, at: number) {
  const { cells } = draftOf(page);
  const cell = cells[at];
  const values = await page.askValues({
    header: `Tablet No. ${cell.tblno}`,
    message: rich`Please set new number<br />It doesn't check duplicated number`,
    fields: { number: { type: 'number', placeholder: 'Enter new number', value: cell.tblno } },
    ok: 'Confirm',
  });
  const number = Number(values?.number);
  if (!Number.isSafeInteger(number) || number < 0) return;
  if (cells.some(other => other !== cell && isSameTable(other.tblno, number))) page.presentToast(`No. ${number} is already exist.`);
  else cell.tblno = number;
}

export async function setTableName(page: RegisterPage, at: number) {
  const cell = draftOf(page).cells[at];
  const values = await page.askValues({
    header: `Tablet No. ${cell.tblno}`,
    message: rich`Please set new table name<br />It doesn't check duplicated table name`,
    fields: { name: { placeholder: 'Enter new name', value: cell.name } },
    ok: 'Confirm',
  });
  cell.name = values?.name ?? cell.name;
}

export function removeGrid(page: RegisterPage, at: number) {
  draftOf(page).cells.splice(at, 1);
}

export function doReorder(page: RegisterPage, drag: Dragged) {
  followDrag(draftOf(page).cells, drag);
}

export function reOrderGridSet(page: RegisterPage) {
  if (!page.workingLayout.length) return;
  const rank = (cell: TableCell) => (isPseudoCell(cell) ? Number.MAX_SAFE_INTEGER : Number(cell.tblno));
  draftOf(page).cells.sort((a, b) => rank(a) - rank(b));
  page.presentToast('Reordered');
}

/** Refused when the floor was changed elsewhere meanwhile. Tablets lock and open all day, and keep their state. */
export async function saveGridSet(page: RegisterPage) {
  if (!page.layoutDraft && !page.workingLayout.length) return;
  const { read, cells } = draftOf(page);
  if (!(await mayBecome(page, cells))) return;
  let isOutdated = false;
  const replace = (stored: TableCell[]) => {
    isOutdated = !isEqual(withLocksOf(stored, read), stored);
    return isOutdated ? stored : withLocksOf(stored, cells);
  };
  const stored = await changeLayout(page, replace, gridLimits(page.shopoptions.gridOptions));
  if (!stored) return;
  page.layoutDraft = undefined;
  if (isOutdated)
    page.messages.toast('Not saved: the tables were changed on another device. Please edit them again.', {
      color: 'danger',
      duration: 5000,
    });
  else if (stored.every(isPseudoCell)) await page.save({ gridLasttable: LAST_OF_USUAL_TABLES });
}
