/** Staff open and lock the tablets on which guests order at their tables. */
import { findTable } from '#records';
import { askOnce, tellFailure } from '#ui';
import type { Board } from '../../board';

/** Any other action than "lock" and "unlock" flips the lock. */
export async function lockSelected(board: Board, action?: string) {
  const cell = board.isTableSelected ? findTable(board.gridTables, board.selectedtable) : undefined;
  if (cell) await store(board, cell.tblno, action === 'lock' || (action !== 'unlock' && !cell.clientTabletLock));
}

export async function lockAll(board: Board, locked: boolean) {
  if (!board.gridTables.length) return board.presentToast("Sorry, Couldn't find table datas");
  const message = locked ? 'All customer tablet will be locked.' : 'All customer tablet will open.';
  const ask = () => board.messages.confirm({ header: 'Customer Tablet Screen', message, ok: 'Confirm' });
  if (await askOnce(board.heldInView, 'customer tablets', ask)) await store(board, 'every', locked);
}

async function store(board: Board, table: number | string, locked: boolean) {
  await board.storedLayout
    .lockTablets(board.shopkey, table, locked)
    .catch(error => tellFailure(board.messages, `The tablet was not ${locked ? 'locked' : 'opened'}.`, error));
}
