import { deepCopy, isEqual, isSameTable, type TableCell } from '#records';
import { gridLimits, isPseudoCell, layoutFields, layoutOf, withLocksOf } from '#records/layout';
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

const newDraft = ({ shopoptions: shop }: RegisterPage): LayoutDraft => ({ read: layoutOf(shop), cells: deepCopy(shop.gridSet) });

const draftOf = (page: RegisterPage) => (page.layoutDraft ??= newDraft(page));

/** Without a draft the list follows the live floor, so a question that is only looked at must not begin one. */
async function editCell(
  page: RegisterPage,
  at: number,
  ask: (cell: TableCell, cells: TableCell[]) => Promise<Partial<TableCell> | undefined>,
) {
  const draft = page.layoutDraft ?? newDraft(page);
  const cell = draft.cells[at];
  const changes = await ask(cell, draft.cells);
  if (!changes) return;
  Object.assign(cell, changes);
  page.layoutDraft = draft;
}

/** Whether the numbering breaks after this row. */
export function endsRun(cells: readonly TableCell[], at: number) {
  return at > 0 && !isPseudoCell(cells[at]) && !isSameTable(cells[at + 1]?.tblno, Number(cells[at].tblno) + 1);
}

/** A table without a nickname goes by its new number. */
export function setTableNumber(page: RegisterPage, at: number) {
  return editCell(page, at, async (cell, cells) => {
    const values = await page.askValues({
      header: `Tablet No. ${cell.tblno}`,
      message: rich`Please set new number<br />It doesn't check duplicated number`,
      fields: { number: { type: 'number', placeholder: 'Enter new number', value: cell.tblno } },
      ok: 'Confirm',
    });
    const number = Number(values?.number);
    if (!Number.isSafeInteger(number) || number < 0) return undefined;
    if (!cells.some(other => other !== cell && isSameTable(other.tblno, number)))
      return { tblno: number, ...(isSameTable(cell.name, cell.tblno) && { name: String(number) }) };
    page.presentToast(`No. ${number} is already exist.`);
    return undefined;
  });
}

export function setTableName(page: RegisterPage, at: number) {
  return editCell(page, at, ({ tblno, name }) =>
    page.askValues({
      header: `Tablet No. ${tblno}`,
      message: rich`Please set new table name<br />It doesn't check duplicated table name`,
      fields: { name: { placeholder: 'Enter new name', value: name } },
      ok: 'Confirm',
    }),
  );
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
  const limits = gridLimits(page.shopoptions.gridOptions);
  let isOutdated = false;
  const replace = (stored: TableCell[]) => {
    const { gridSet } = layoutFields(withLocksOf(stored, cells), limits);
    // It runs again when the answer to a save was lost, and then finds its own cells.
    isOutdated = ![withLocksOf(stored, read), gridSet].some(known => isEqual(known, stored));
    return isOutdated ? stored : gridSet;
  };
  const stored = await changeLayout(page, replace, limits);
  if (!stored) return;
  page.layoutDraft = undefined;
  if (isOutdated)
    page.messages.toast('Not saved: the tables were changed on another device. Please edit them again.', {
      color: 'danger',
      duration: 5000,
    });
  else if (stored.every(isPseudoCell)) await page.save({ gridLasttable: LAST_OF_USUAL_TABLES });
}
