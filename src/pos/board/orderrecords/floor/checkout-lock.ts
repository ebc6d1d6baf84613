/** A table's tablet is locked while its bill is paid. The till notes that, so it also opens the tablet after a restart or an outage. */
import { isEqual } from '#records';
import { findCell } from '#records/layout';
import { tellFailure } from '#ui';
import type { Board } from '../../board';
import { boardKeys, type CheckoutLock } from '../board-keys';

const RETRY_MS = 10_000;

async function notedLocks({ storage }: Board) {
  const locks = await storage.get(boardKeys.checkoutLocks);
  return Array.isArray(locks) ? locks : [];
}

async function note(board: Board, lock: CheckoutLock, isHeld: boolean) {
  const others = (await notedLocks(board)).filter(other => !isEqual(other, lock));
  board.storage.save(boardKeys.checkoutLocks, isHeld ? [...others, lock] : others);
}

/** The payment does not wait for it. A lock that fails stays noted, since only its answer may have been lost. */
export async function lockTablet(board: Board, table: number) {
  const { shopkey } = board;
  board.heldInView.release('tablet release');
  try {
    await Promise.all([note(board, { shopkey, table }, true), board.storedLayout.lockForCheckout(shopkey, table, true)]);
  } catch (error) {
    tellFailure(board.messages, "The table's tablet was not locked.", error);
  }
}

/** Those that this till has locked, and the selected table's whoever has locked it. */
export async function releaseTablets(board: Board) {
  const { shopkey, selectedGridItem: cell } = board;
  if (cell?.clientTabletLock === 'checkout') await note(board, { shopkey, table: Number(cell.tblno) }, true);
  await release(board, true);
}

async function release(board: Board, tellsFailure: boolean) {
  const inView = <T>(work: Promise<T>) => board.heldInView.latest('tablet release', work);
  for (const lock of await inView(notedLocks(board))) {
    if (lock.shopkey !== board.shopkey) continue;
    try {
      await inView(board.storedLayout.lockForCheckout(lock.shopkey, lock.table, false));
      await note(board, lock, false);
    } catch (error) {
      if (tellsFailure && findCell(board.gridTables, lock.table)?.clientTabletLock === 'checkout')
        tellFailure(board.messages, "The table's tablet is still locked.", error);
      return board.heldInView.after('tablet release', RETRY_MS, () => void release(board, false));
    }
  }
}
