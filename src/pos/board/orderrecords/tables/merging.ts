/** Guests who scan the code of a merged table order at the table that it is merged into. */
import { findTable, isSameTable, qrLinkPath, tableLabel } from '#records';
import { askOnce, rich } from '#ui';
import type { Board } from '../../board';
import { changeShop } from '../tools/change-shop';
import { changeLinks, followLinks, linkOf, unmerged } from './qr-links';

const MOST_MERGED = 5;

const labelOf = (board: Board, tblno: number) => tableLabel(findTable(board.gridTables, tblno) ?? { tblno });

/**
 * What happens depends on the table's place in a merge. One that others are merged into offers to
 * release them, one that is merged itself offers to undo that, and a free one starts the choice of
 * a target. Nothing is written until doMergeTable gets that target.
 */
export async function mergeTable(board: Board) {
  const cell = board.selectedGridItem;
  if (!cell || !board.isTableSelected) return;
  if (cell.mergedTarget?.length) return board.unmergeAll();
  if (cell.mergeTableNo) return board.undoMergeTable();
  // A merge is stored on the link of the table that is merged, so a table without a link has
  // nowhere to keep it.
  if (!linkOf(board, cell.tblno)) return offerLinks(board);
  board.selectmode = 'merge';
  board.sourceTable = Number(cell.tblno);
  board.toastMergeTable('Select a table to merge');
}

async function offerLinks(board: Board) {
  const message = rich`Cannot find Unique QR code for this table. <br/>Please turn on Unique QR Control`;
  const question = { header: 'No QR Code', message, ok: 'Unique QR Control' };
  if (!(await askOnce(board.heldInView, 'merge', () => board.messages.confirm(question)))) return;
  if (await changeShop(board, { 'POS_options.uQRcontrol': true }, 'The setting')) followLinks(board);
}

/**
 * The checks run inside changeLinks, on the links just read from the server, because the board's
 * own list may be behind. A refusal leaves the select mode on, so staff can tap another table
 * straight away.
 */
export async function doMergeTable(board: Board, target: number, source: number) {
  if (target === source) return board.presentToast('A table cannot be merged into itself.');
  const isMerged = await changeLinks(board, 'The tables were not merged.', (links, writes) => {
    // A second tap has waited for the first.
    if (board.selectmode !== 'merge') return false;
    const refuse = (reason: string) => (board.presentToast(reason), false);
    // Counts tables and not links, as one table may have several. Links of tables 3, 3 and 5 that
    // point to 7 give a set of two.
    const tablesMergedInto = (table: number) =>
      new Set(links.flatMap(({ data }) => (isSameTable(data.mergeTableNo, table) ? String(data.do) : [])));
    // Every link of the source is changed, whichever of its codes a guest holds, while the last
    // link of the target is the one they are led to.
    const own = links.filter(({ data }) => isSameTable(data.do, source));
    const into = links.findLast(({ data }) => isSameTable(data.do, target));

    // With four tables merged into the target a fifth is let in; with five the next is refused.
    if (tablesMergedInto(target).size >= MOST_MERGED) return refuse('Up to five tables can be merged.');
    if (!own.length || !into) return refuse('Cannot find QR code of the target table');
    // A guest's page follows a merge one step only.
    if (into.data.mergeTableKey || tablesMergedInto(source).size) return refuse('The table is already merged.');
    // Merging 3 into 7 gives each link of 3 the number "7" and the id of 7's link. It gets this
    // far only if 7 is not merged elsewhere and nothing is merged into 3, so no chain can form.
    for (const { id } of own) writes.update(qrLinkPath(id), { mergeTableNo: String(target), mergeTableKey: into.id });
    return true;
  });
  if (!isMerged) return;
  board.clearSelectMode();
  board.selectTargetTable(target);
  const message = `${labelOf(board, source)} merged into ${labelOf(board, target)}`;
  void askOnce(board.heldInView, 'merge', () => board.messages.alert({ header: 'Table Merged', message, buttons: ['Okay'] }));
}

export async function undoMergeTable(board: Board) {
  // Read before the question, so the answer applies to the table it was asked about even if the
  // selection changes meanwhile.
  const table = Number(board.selectedtable);
  const message = rich`The table that customer is connecting to <br/>will be changed immediately.`;
  const question = { header: 'Undo Merged Table', message, ok: 'Undo Merge' };
  if (await askOnce(board.heldInView, 'merge', () => board.messages.confirm(question))) await board.undoMergeTableWork(table);
}

/** Says whether any of the tables was merged. */
export const undoMergeTableWork = (board: Board, tables: (number | string)[]) =>
  changeLinks(board, 'The merge was not undone.', (links, writes) => {
    // Links without a merge are left out. If none remain, nothing is written and the answer is
    // false, the same as after a failed commit.
    const merged = links.filter(({ data }) => data.mergeTableKey && tables.some(table => isSameTable(data.do, table)));
    for (const { id } of merged) writes.update(qrLinkPath(id), unmerged());
    return merged.length > 0;
  });

export async function unmergeAll(board: Board) {
  const merged = board.selectedGridItem?.mergedTarget ?? [];
  const labels = merged.map(table => tableLabel(table)).join(', ');
  const message = rich`The table that customer is connecting to <br/>will be changed immediately: <br/>${labels}`;
  // The button labelled Okay is the cancel button here and leaves the tables merged.
  const question = { header: 'Unmerge All Tables', message, cancel: 'Okay', ok: 'Unmerge All' };
  if (await askOnce(board.heldInView, 'merge', () => board.messages.confirm(question)))
    await board.undoMergeTableWork(...merged.map(({ tblno }) => tblno));
}

export async function selectMergedTable(board: Board, table: number | string) {
  // The constant type keeps the texts as literals, so the compiler can check the comparisons below
  // against them.
  const buttons = ['Select Table', { text: 'Undo Merge', role: 'destructive' }, 'Cancel'] as const;
  const choice = await askOnce(board.heldInView, 'merge', () => board.messages.sheet({ header: `Table.${table}`, buttons }));
  if (choice === 'Select Table') board.selectTargetTable(table);
  else if (choice === 'Undo Merge') await board.undoMergeTableWork(table);
}
