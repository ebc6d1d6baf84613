/** The layout's edit mode. Nothing of an edit is stored before it is saved. */
import type { GridsterConfig } from 'angular-gridster2';
import { lostTablesQuestion } from '#pos/entry/layout';
import { isEqual, isSameTable, shopPath, type TableCell } from '#records';
import {
  findCell,
  gridLimits,
  gridSize,
  hasLayout,
  layoutOf,
  newBrick,
  newTable,
  nextFreeNumber,
  SMALLEST_GRID,
  TABLE_SIZE,
  withEdits,
} from '#records/layout';
import { tableeditModal } from '#settings';
import { askOnce, tellFailure, tellIfQueued } from '#ui';
import type { Board } from '../../board';
import { showLayout, takeStored } from './cells';
import { deselect } from './selection';

const SAVED = 'Table Set has been saved';

/** The grid may always be as large as the layout is, so that lowering a limit hides no table. */
export function initGridOptions(board: Board): GridsterConfig {
  // With a limit of 10 tables across and a layout that already takes the width of 12, maxCols is
  // the width of 12.
  const used = gridSize(board.layout);
  const maxCols = Math.max(used.cols, TABLE_SIZE * board.gridLimits.tableMaxCols);
  const maxRows = Math.max(used.rows, TABLE_SIZE * board.gridLimits.tableMaxRows);
  return {
    margin: 5,
    minItemCols: TABLE_SIZE,
    minItemRows: TABLE_SIZE,
    maxItemCols: maxCols,
    maxItemRows: maxRows,
    maxItemArea: maxCols * maxRows,
    minCols: SMALLEST_GRID.cols,
    minRows: SMALLEST_GRID.rows,
    maxCols,
    maxRows,
    mobileBreakpoint: 0,
    draggable: { enabled: true },
    resizable: { enabled: true },
    swap: false,
    pushItems: !!board.gv.user?.developer,
    disablePushOnResize: true,
    displayGrid: 'none',
    // The floor has nothing to scroll, and a cell that is held at its edge would run on to the limit.
    disableScrollHorizontal: true,
    disableScrollVertical: true,
  };
}

export function toggleGridEditmode(board: Board) {
  // Leaving comes before the check on the connection, so that nobody is stuck in edit mode during
  // an outage.
  if (board.gridEditmode) return leaveEditMode(board);
  // The editor could be neither fetched nor saved from.
  if (board.db.offline) return board.presentToast('The table set can only be edited with a connection.');
  deselect(board);
  board.selectmode = null;
  board.gridEditmode = true;
  board.contentResetScroll();
  board.changedGridOptions();
}

/** What was edited stays on the screen, unsaved. */
export function leaveEditMode(board: Board) {
  board.gridEditmode = false;
  // An edit that ends where it began is no edit. Dropping it lets the board show the stored layout
  // again, and check_discardGridChanges then has nothing to ask about.
  if (isEqual(board.editedGridTables, board.savedGridTables)) showLayout(board, null);
}

function dropEdits(board: Board) {
  // showLayout ends by announcing changed grid options, so the limits have to be gone before it
  // runs.
  board.editedLimits = null;
  showLayout(board, null);
}

export function addTable(board: Board) {
  const number = nextFreeNumber(board.layout);
  // A new array, not a push into the old one: the saved cells must stay as they are, since edits
  // are compared with them.
  showLayout(board, [...board.layout, newTable(number, number)]);
}

export function addBrick(board: Board) {
  // Bricks draw their number from the same layout as tables. No two cells share one, and
  // replaceCell can find either kind by it.
  showLayout(board, [...board.layout, newBrick(nextFreeNumber(board.layout))]);
}

/** Puts another cell in a cell's place, or none. */
function replaceCell(board: Board, { tblno }: TableCell, change: (cell: TableCell) => TableCell | []) {
  showLayout(
    board,
    board.layout.flatMap(cell => (isSameTable(cell.tblno, tblno) ? change(cell) : cell)),
  );
}

export function moveCells(board: Board, moved: readonly TableCell[]) {
  showLayout(
    board,
    board.layout.map(cell => {
      // Only place and size are taken from what was moved; name, type and the rest stay those of
      // the layout. A cell that is not among the moved ones keeps its own place.
      const { x, y, cols, rows } = findCell(moved, cell.tblno) ?? cell;
      return { ...cell, x, y, cols, rows };
    }),
  );
}

export async function modifyTablecell_modal(board: Board, item: TableCell) {
  const inputs = { item, gridTables: board.layout, useshortno: !!board.addorder_option?.useshortno };
  const { data, role } = await board.dialogs.open(board.heldInView, tableeditModal, inputs);
  // The cell is looked up by the number it had when the dialog opened, so a save may give it
  // another number.
  if (role === 'delete') replaceCell(board, item, () => []);
  if (role !== 'save' || !data) return;
  const { tblno, name, type, ordertype, autoshortno, apppayRequired, disableCheckout } = data.item;
  // Only the fields that the dialog edits are copied over the cell as it is now. Its place and
  // size come from the layout and not from the dialog's copy.
  replaceCell(board, item, cell => ({ ...cell, tblno, name, type, ordertype, autoshortno, apppayRequired, disableCheckout }));
}

export async function modifyBrickcell(board: Board, brick: TableCell) {
  const shape = { text: brick.brickType ? 'Square Shape (dev)' : 'Round Shape (dev)', value: 'shape' } as const;
  const answer = await askOnce(board.heldInView, 'brick', () =>
    board.messages.form({
      header: `Edit Brick. ${brick.tblno}`,
      message: 'Enter brick name or color code',
      fields: {
        brickname: { placeholder: 'Brick Name', value: brick.name },
        brickcolor: { placeholder: 'Brick Color (eg. #333333)', value: brick.bgColor },
      },
      buttons: ['Delete', ...(board.gv.user?.developer ? [shape] : []), 'Done'],
    }),
  );
  // Without an answer the brick stays as it was.
  if (!answer) return;
  replaceCell(board, brick, cell => {
    if (answer.button === 'Delete') return [];
    // Switches between the two shapes: no brickType becomes 'circ', and any brickType is taken
    // away again.
    if (answer.button === 'shape') return { ...cell, brickType: cell.brickType ? undefined : 'circ' };
    return { ...cell, name: answer.values.brickname, bgColor: answer.values.brickcolor.trim() };
  });
}

export async function gridLimit(board: Board) {
  const { tableMaxCols, tableMaxRows } = board.gridLimits;
  const attributes = { inputmode: 'numeric' };
  const answer = await askOnce(board.heldInView, 'grid limits', () =>
    board.messages.form({
      header: 'Set Table Layout Size',
      message: 'default 10 x 15',
      fields: {
        maxCols: { placeholder: 'Max Cols (default: 10)', value: tableMaxCols, attributes },
        maxRows: { placeholder: 'Max Rows (default: 15)', value: tableMaxRows, attributes },
      },
      buttons: ['Cancel', 'Confirm'],
    }),
  );
  if (!answer) return leaveEditMode(board);
  const { maxCols, maxRows } = answer.values;
  // A field left empty keeps its present limit: with 10 x 15 set, an empty first field and 20 in
  // the second ask for 10 x 20.
  board.editedLimits = gridLimits({ tableMaxCols: maxCols || tableMaxCols, tableMaxRows: maxRows || tableMaxRows });
  // Nothing is stored yet. The limits go to the store with the next storeLayout, and dropEdits
  // forgets them.
  board.changedGridOptions();
}

/** After a failure the edits are still there, to be saved again. */
export async function saveTableSet(board: Board) {
  // Both are read before the first wait, so that the edit stays the difference between these two
  // layouts even if the shop's document changes meanwhile. withEdits then applies it to whatever
  // is stored.
  const { savedGridTables, layout } = board;
  if (await storeLayout(board, stored => withEdits(stored, savedGridTables, layout))) board.presentToast(SAVED);
}

/**
 * Runs change more than once: on the board's saved cells, to ask about tables that would be lost,
 * and again through storedLayout on the cells it supplies. It must therefore work from its
 * argument alone and have no side effects. The answer is true only after the layout was stored; a
 * save already under way, a refusal and a failure all give false.
 */
export async function storeLayout(board: Board, change: (stored: TableCell[]) => TableCell[]): Promise<boolean> {
  if (board.gridLoading || !(await mayBecome(board, change(board.savedGridTables)))) return false;
  board.gridLoading = true;
  try {
    takeStored(board, await board.storedLayout.change(board.shopkey, change, board.gridLimits));
    // Reached only when the store has succeeded. The stored layout is on the board by then, so the
    // edits have nothing left to add; an error skips this and keeps them.
    dropEdits(board);
    leaveEditMode(board);
    return true;
  } catch (error) {
    tellFailure(board.messages, 'The table set was not saved.', error);
    return false;
  } finally {
    // Runs after success and failure alike, since a flag left on would block every later save.
    board.gridLoading = false;
  }
}

async function mayBecome(board: Board, cells: TableCell[]) {
  const question = lostTablesQuestion(board.savedGridTables, cells, board.data);
  // When no table would be lost there is no question, and the change may go ahead at once.
  return !question || askOnce(board.heldInView, 'lost tables', () => board.messages.confirm(question));
}

export async function check_discardGridChanges(board: Board) {
  // Comes first because it drops edits that equal the saved layout, so the question below is asked
  // only if something would really be lost.
  leaveEditMode(board);
  // Without a stored layout there is nothing to go back to, so the edits stay and no question is
  // asked.
  if (!board.editedGridTables || !hasLayout(board.shopdata ?? {})) return;
  const question = { header: 'Discard Changes', message: 'Are you sure want to discard all changes?', ok: 'Discard and Restore' };
  if (await askOnce(board.heldInView, 'discard', () => board.messages.confirm(question))) dropEdits(board);
}

export async function resetTableSet(board: Board) {
  const answer = await askOnce(board.heldInView, 'reset layout', () =>
    board.messages.alert({
      header: 'Restore or Reset',
      subHeader: 'WARNING',
      message: 'It will be saved immediately, and the current state will be lost.',
      cssClass: 'red',
      backdropDismiss: false,
      buttons: ['Restore', 'Reset', 'Cancel'],
    }),
  );
  // Edit mode ends whatever the answer, also on Cancel, but then edits that differ from the saved
  // layout stay on the board.
  leaveEditMode(board);
  if (answer === 'Reset') return removeLayout(board);
  if (answer !== 'Restore') return;
  // Restoring writes nothing; it only drops the edits, so that the stored layout shows again.
  dropEdits(board);
  if (hasLayout(board.shopdata ?? {})) board.presentToast(SAVED);
}

async function removeLayout(board: Board) {
  // An empty shop gives the layout that the board will fall back to, so the question covers the
  // tables that would be missing from it.
  if (!(await mayBecome(board, layoutOf({})))) return;
  board.gridLoading = true;
  try {
    const outcome = await board.db.update(shopPath(board.shopkey), { gridSet: null, gridLasttable: null, realTables: [] });
    // Waits for the write, so that a failure leaves the edits in place. The saved cells are not
    // touched here; they follow the shop's document.
    dropEdits(board);
    tellIfQueued(board.messages, outcome, 'Table Set has been removed');
  } catch (error) {
    tellFailure(board.messages, 'The table set was not removed.', error);
  } finally {
    board.gridLoading = false;
  }
}
