import type { DayOrders, Docket } from '#pos/orders';
import { isPaid, OrderState } from '#records';
import { canConfirmUnseen } from '#records/confirm';
import { whileShown } from '#ui';
import type { Board } from '../../board';
import { newordernotiModal } from '../../newordernoti/opening';

/** From a customer or a table's guests, and not confirmed yet. */
export const isWaitingCustomerOrder = ({ orderinfo, detail }: Docket) =>
  orderinfo.customerorder !== false && detail.state === OrderState.new;

/**
 * In a shop that skips the confirmation, a table's order goes straight to the kitchen. Where that is to have it on paper too, it first
 * comes to the tills, as a guest's phone cannot print. Only one of them takes it.
 */
export function takeStraightOrders(board: Board, { dockets, fromCache }: DayOrders) {
  if (!board.KDS || !board.autokitchenprint || board.gv.autoorderconfirm || fromCache || !board.isToday) return;
  for (const docket of dockets) {
    const { orderkey, detail } = docket;
    const taken = `straight to the kitchen: ${orderkey}`;
    const isSeated = isWaitingCustomerOrder(docket) && detail.tableno != null && detail.shopkey === board.shopkey;
    if (!isSeated || !canConfirmUnseen(docket) || board.held.has(taken)) continue;
    board.held.open(taken, () => () => undefined);
    void board.instantConfirm(docket);
  }
}

/** For the orders that the board sees for the first time. */
export function announce(board: Board, added: Docket[]) {
  const { gv, POS_options } = board;
  if (gv.autoorderconfirm && POS_options?.autoConfirmFix)
    for (const docket of added) if (!gv.autoConfirmSkipUnpaid || isPaid(docket)) board.checkAutoConfirm(docket.orderkey);

  if (!POS_options?.big_customerorder_noti || !added.some(isWaitingCustomerOrder)) return;
  if (!board.newordernoti_blocker) void board.create_newordernoti();
  board.alarm.ringOrder({ untilSilenced: board.newordernoti_modal });
}

export async function showAlert(board: Board) {
  const { data, aborted } = await board.dialogs.open(board.heldInView, newordernotiModal, { ordercount: board.customerorder_count });
  if (aborted === 'duplicate' && board.newordernoti_modal) return;
  board.alarm.silence();
  if (aborted === 'failed') board.alarm.ringOrder({ untilSilenced: false });
  if (!data?.gotoneworder) return;
  if (board.POSTYPE === 'table') board.POSONtabClick('neworder');
  if (board.POSTYPE === 'prepay') board.prepayPOStabclick('neworder');
}

export async function showSmallAlert(board: Board, subHeader: string) {
  const message = 'Please confirm and select preparing time for the customer!';
  const alert = board.messages.alert({ header: 'New customer order received!', subHeader, message, buttons: ['Ok'] });
  await whileShown(board.heldInView, 'new order', alert);
  board.alarm.silence();
}
