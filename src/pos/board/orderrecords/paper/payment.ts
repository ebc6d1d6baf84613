/** From one docket to its payment. */
import { type Docket, singleBillDocket } from '#pos/orders';
import { type Bill, hasTill, isPaid, OrderState } from '#records';
import { billsOfOrders } from '#records/bills';
import { doneFields } from '#records/confirm';
import { askOnce, tellFailure } from '#ui';
import type { Board } from '../../board';
import type { Move } from '../moves/move-rules';
import { storeMove } from '../moves/store-move';

/**
 * The `piid` is given just when a developer enters one; without it that field is not written.
 */
type Payment = { paid: 'paid' | 'app-paid'; piid?: string };

/**
 * A pending order is turned away before the shop type is looked at. Types other than 'table' and
 * 'prepay' get a toast and no page.
 */
export async function payAlone(board: Board, order: Docket) {
  if (order.pending) {
    const subHeader = "This order doesn't exist on the server yet. Please re-connect internet and retry.";
    await askOnce(board.heldInView, 'pay', () => board.messages.alert({ header: 'Can not process yet.', subHeader }));
  } else if (board.POSTYPE !== 'table' && board.POSTYPE !== 'prepay') board.presentToast('POS features are locked.');
  else await openNewBill(board, order);
}

function openNewBill(board: Board, order: Docket) {
  // The dockets to pay are handed over in the shared `gv`, so they must be set before the
  // navigation starts.
  board.gv.tbldata = [singleBillDocket(order, new Date())];
  return openPayPage(board);
}

/**
 * Both fields are written on each call. After bill 2 was opened, a new bill sets `billid` back to
 * null, so the page does not start with the earlier one.
 */
function openPayPage({ gv, navCtrl }: Board, stored?: { id: string; data: Bill }) {
  gv.billid = stored?.id ?? null;
  gv.billdata = stored?.data ?? null;
  return navCtrl.navigateForward('/orderrecords/payatshop', { animated: false });
}

/**
 * Shows the bill that paid for a docket. The one named by `billKey` is preferred, otherwise the
 * first found is taken, and an empty result gives the alert.
 */
export async function openBill(board: Board, { orderkey, orderinfo, detail }: Docket) {
  // The search is bound to one shop: that of the docket for an admin, and the board's own for
  // other users.
  const query = billsOfOrders(board.gv.user?.admin ? detail.shopkey : board.shopkey, [orderkey]);
  try {
    // A slow answer must not open a bill over the page that staff have gone to since.
    const bills = await board.heldInView.latest('bill search', board.db.currentList(query));
    // Another one may have held money for it, which was given back.
    const bill = bills.find(({ id }) => id === orderinfo.billKey) ?? bills.at(0);
    if (bill) await openPayPage(board, bill);
    else await askOnce(board.heldInView, 'pay', () => board.messages.alert({ header: 'No record found', buttons: ['Ok'] }));
  } catch (error) {
    tellFailure(board.messages, 'The bill could not be read.', error);
  }
}

/**
 * The sheet returns the function of the chosen entry, which is then run here. Since the sheet may
 * stay open for long, the entries keep the `order` that staff saw for the later comparison.
 */
export async function settleFailedPayment(board: Board, order: Docket) {
  const choice = (text: string, value: () => unknown) => ({ text, value });
  // Looked up on choosing, so the bill is made from the current docket; one that has left the
  // board is billed as it was seen.
  const manual = choice('Manual Pay', () => openNewBill(board, board.dockets.get(order.orderkey) ?? order));
  const developers = [
    choice('Mark as paid with datas (dev)', () => board.markAsPaidDatas()),
    choice('Mark as app-paid (dev)', () => markPaid(board, order, { paid: 'app-paid' })),
    choice('Mark as app-paid with piid (dev)', () => markWithPaymentId(board, order)),
  ];
  // Manual payment needs a till, and the developer's entries need the flag on the user. 'Mark as
  // paid' and Cancel are offered in any case.
  const buttons = [
    ...(hasTill(board) ? [manual] : []),
    choice('Mark as paid', () => markPaid(board, order, { paid: 'paid' })),
    ...(board.gv.user?.developer ? developers : []),
    'Cancel' as const,
  ];
  const chosen = await askOnce(board.heldInView, 'pay', () => board.messages.sheet({ header: 'Payment failed', buttons }));
  if (typeof chosen === 'function') await chosen();
}

async function markWithPaymentId(board: Board, order: Docket) {
  const piid = await askOnce(board.heldInView, 'piid', () =>
    board.messages.prompt({ header: 'Enter piid', subHeader: 'order.orderinfo.piid', field: { label: 'piid' }, ok: 'Enter' }),
  );
  // Cancelling the prompt leaves the order as it is.
  if (piid !== undefined) await markPaid(board, order, { paid: 'app-paid', piid });
}

/** An order that is done has only waited for its money, and now leaves. A payment that came after staff had `seen` it stands. */
const paying =
  (seen: Docket, { paid, piid }: Payment, freesTable: boolean): Move =>
  order => {
    // A change from 'pay-failed' to 'app-paid' behind the open sheet ends here with nothing to
    // write. The comparison with `seen` is what tells such a payment from a mark that staff
    // already knew of.
    if (isPaid(order) && order.orderinfo.paid !== seen.orderinfo.paid) return undefined;
    // Just a done order gets the extra fields, and they are worked out from a copy with the new
    // mark in place of the old.
    const isDone = order.detail.state === OrderState.done;
    return {
      'orderinfo.paid': paid,
      ...(piid !== undefined && { 'orderinfo.piid': piid }),
      ...(isDone && doneFields({ ...order, orderinfo: { ...order.orderinfo, paid } }, freesTable)),
    };
  };

/**
 * Failures of the write end in a message here, so callers need no handling of their own.
 */
async function markPaid(board: Board, seen: Docket, payment: Payment) {
  const newest = board.dockets.get(seen.orderkey) ?? seen;
  try {
    // The two toasts below tell apart a record that is gone, where `order` is missing, and a
    // declined move, where just `fields` is missing.
    const { order, fields } = await storeMove(board.db, newest, paying(seen, payment, board.gv.autoRemovePaidDocketWhenDone));
    if (!order) board.presentToast('This order no longer exists.');
    else if (!fields) board.presentToast('This order has already been paid.');
  } catch (error) {
    tellFailure(board.messages, 'The order was not marked as paid.', error);
  }
}
