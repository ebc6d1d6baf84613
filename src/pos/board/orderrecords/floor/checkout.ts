/*
 * Takes the selected table from its dockets to payment, or clears it once everything on it is paid
 * and done. checkout rebuilds the table's dockets and picks one of three ways: a notice about
 * orders not yet uploaded, the question whether the guests have left, or the pay page, which gets
 * its data through gv. backFromCheckout is the way back, where tablets are unlocked and the
 * selection is brought up to date.
 */
import { orderPath } from '#records';
import { askOnce, tellFailure, tellIfQueued } from '#ui';
import type { Board } from '../../board';
import { lockTablet, releaseTablets } from './checkout-lock';
import { tableOrders } from './rules/table-orders';
import { deselect, rebuildTableDocket } from './selection';

/** The shop keeps paid dockets on their table, and nothing else is left there. */
const awaitsRelease = (board: Board) => !board.gv.autoRemovePaidDocketWhenDone && board.tableDocketsAllPaidAndDone;

/**
 * disableCheckout holds back only the payment; a table whose dockets are all paid and done can
 * still be cleared.
 */
export const offersCheckout = (board: Board) =>
  board.isTableSelected && (awaitsRelease(board) || (board.tbldata.length > 0 && !board.selectedGridItem?.disableCheckout));

export async function checkout(board: Board) {
  if (board.isLoading || !board.isTableSelected) return;
  const table = Number(board.selectedtable);
  // The choice below reads what this rebuilds, so it has to come first.
  rebuildTableDocket(board);
  if (board.tbldata[0]?.pending) {
    const subHeader = 'One or more order are not uploaded on the server. Please reconeect internet and retry.';
    await askOnce(board.heldInView, 'checkout', () => board.messages.alert({ header: 'Pending order exist', subHeader, buttons: ['Ok'] }));
  } else if (awaitsRelease(board)) await releaseTable(board, table);
  else if (board.tbldata.length) await openPayPage(board, table);
}

async function releaseTable(board: Board, table: number) {
  const asked = board.tableDocketsAPADOrderkeys;
  const question = { header: 'Checkout confirm', message: 'All customers checked out?', cancel: 'Not sure', ok: 'Yes' };
  if (!(await askOnce(board.heldInView, 'checkout', () => board.messages.confirm(question)))) return;

  // While the question stood, orders may have been moved away, or new guests may have ordered.
  const { settledKeys } = tableOrders(board.data, table);
  try {
    const outcome = await board.db.batch(writes => {
      // Only orders that were asked about and are still settled on this table are cleared. If the
      // question covered A, B and C, and B, C and D are settled now, then B and C go.
      for (const key of settledKeys.filter(settled => asked.includes(settled)))
        writes.update(orderPath(key), { 'detail.tablenowas': table, 'detail.tableno': null, 'detail.processdone': true });
    });
    tellIfQueued(board.messages, outcome);
  } catch (error) {
    tellFailure(board.messages, 'The table was not cleared.', error);
  }
}

async function openPayPage(board: Board, table: number) {
  const { gv } = board;
  // The bill of an earlier payment must not show up on the page for this table.
  gv.billid = gv.billdata = null;
  gv.tbldata = board.tbldata;
  gv.tableDocketsAPADOrderkeys = [...board.tableDocketsAPADOrderkeys];
  if (board.shopdata?.clienttablet_options?.checkoutLock) void lockTablet(board, table);
  await board.navCtrl.navigateForward('/orderrecords/payatshop', { animated: false });
}

/** Staff are back from whatever lay above the board, mostly from a payment. */
export function backFromCheckout(board: Board) {
  // Comes before the check on the selection, because this till may have noted locks for tables
  // that are no longer selected.
  void releaseTablets(board);
  if (!board.isTableSelected) return;
  rebuildTableDocket(board);
  // A table with nothing left on it does not stay selected.
  if (!board.tbldata.length) deselect(board);
}
