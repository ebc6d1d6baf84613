/** The buttons by which staff move an order from new to done. */
import { serverTime } from '#platform';
import type { DayOrders, Docket } from '#pos/orders';
import { lineIdsOf, withLineIds } from '#records/line-changes';
import { type Order, OrderState } from '#records';
import { isMarketplaceOrder, kitchenWaysOf } from '#records/confirm';
import { askOnce, tellFailure } from '#ui';
import type { Board } from '../../board';
import { preparingtimeModal } from '../../preparingtime/opening';
import * as rules from './move-rules';
import { confirmedAsDoneNotice, confirmedNotice, delayNotice, type OrderNotice, preparedNotice } from './notices';
import { type Moved, storeMove } from './store-move';

const BLINK_AFTER_MS = 500;
const BLINK_MS = 2150;
const TAKEN: OrderState[] = [OrderState.preparing, OrderState.ready, OrderState.done];

export async function confirm(board: Board, order: Docket, time?: rules.PreparingTime) {
  const { user, skipStatusCategory } = board.gv;
  const by = { uid: user?.uid ?? null, name: user?.name ?? null };
  take(board, order, time);
  const moved = await move(board, order, rules.confirming({ by, cooktime: time ?? null, time: serverTime(), skipStatusCategory }));
  if (!moved) return;
  void board.newOrderPrints.printJoined(order, moved.order);
  blink(board, OrderState.preparing);
  notify(board, order, confirmedNotice(time));
}

export async function askToConfirmAsDone(board: Board, order: Docket) {
  const ask = () => board.messages.confirm({ message: 'Are you sure you want to complete this order immediately?', ok: 'Done' });
  if (await askOnce(board.heldInView, 'confirm as done', ask)) await board.instantConfirm(order, 'done');
}

export async function confirmAsDone(board: Board, order: Docket) {
  const cooktime = rules.AT_ONCE.confirmedAsDone;
  take(board, order, cooktime);
  const finishing = rules.finishingAtOnce(board.gv.autoRemovePaidDocketWhenDone, cooktime, serverTime());
  if (await finish(board, order, finishing)) notify(board, order, confirmedAsDoneNotice);
}

export async function complete(board: Board, order: Docket) {
  await finish(board, order, rules.finishingAtOnce(board.gv.autoRemovePaidDocketWhenDone, rules.AT_ONCE.completed, serverTime()));
}

export async function enterPreparingTime(board: Board, order: Docket, type: 'delay') {
  const { data } = await board.dialogs.open(board.heldInView, preparingtimeModal, { type });
  if (!data) return;
  if ('setdone' in data) await complete(board, order);
  else if (await move(board, order, rules.delaying(newest(board, order), data.time), 'delaying'))
    notify(board, order, delayNotice(data.time));
}

export async function cookdone(board: Board, order: Docket) {
  tellMarketplace(board, order, '/uberReadyOrder');
  const skipsReady = board.gv.autoorderconfirm === '0' && board.POS_options?.exceptTakeawayDone;
  if (!(await (skipsReady ? serve(board, order) : move(board, order, rules.preparing)))) return;
  if (!skipsReady) blink(board, OrderState.ready);
  notify(board, order, preparedNotice);
}

export const serve = (board: Board, order: Docket) => finish(board, order, rules.finishing(board.gv.autoRemovePaidDocketWhenDone));

/** Marks the selected lines, wherever they stand in the order by now. */
export async function serveCheckedLines(board: Board, order: Docket) {
  const ids = lineIdsOf(order.detail.item, line => line.checked);
  const positionsIn = ({ detail }: Order) =>
    withLineIds(detail.item).flatMap(({ lineId }, position) => (ids.includes(lineId) ? [position] : []));
  const moved = await move(board, order, rules.servingLines(positionsIn, kitchenWaysOf(board.shopdata ?? {})));
  if (!moved) return;
  board.clearCheckItem(order);
  if (rules.servesLastLine(moved.order, moved.fields)) await offerToFinish(board, order);
}

export async function offerToFinish(board: Board, order: Docket) {
  const ask = () =>
    board.messages.confirm({
      header: 'Order State Change',
      message: 'All menus have been served, \nMake this order complete?',
      cancel: 'Close',
      ok: 'Make Done',
    });
  // Here a paid order frees its table even in a shop that otherwise keeps it there.
  if (await askOnce(board.heldInView, 'make done', ask)) await finish(board, order, rules.finishing(true));
}

export async function statechange(board: Board, uid: string, title: string, body: string) {
  if (uid === board.gv.user?.uid) return;
  await board.affunction
    .get('/stateChange', { uid, title, body }, { relay: true })
    .catch(error => console.warn('The notice was not sent.', error));
}

/** What goes with taking an order. Each happens once, however many devices take it. */
function take(board: Board, order: Docket, cooktime: rules.PreparingTime | undefined) {
  tellMarketplace(board, order, '/uberAcceptOrder');
  void board.payconfirm(order);
  const detail = { ...order.detail, cooktime: cooktime ?? order.detail.cooktime };
  board.newOrderPrints.printConfirmed(board.shopkey, order.orderkey, { ...order, detail });
}

/** A till that was closed before the bank had answered has left a taken order uncharged. The next board that opens asks again. */
export function chargeLeftovers(board: Board, { dockets, fromCache }: DayOrders) {
  if (fromCache || !board.isToday || board.hasChargedLeftovers) return;
  board.hasChargedLeftovers = true;
  for (const order of dockets)
    if (order.detail.shopkey === board.shopkey && TAKEN.includes(order.detail.state)) void board.payconfirm(order);
}

async function finish(board: Board, docket: Docket, finishing: rules.Move) {
  // An order must not leave the board with its card still uncharged.
  void board.payconfirm(newest(board, docket));
  const moved = await move(board, docket, finishing);
  if (!moved) return false;
  blink(board, OrderState.done);
  return true;
}

/** Nothing unless this very tap has moved the order. A second tap of a kind while the first is under way does not count. */
async function move(
  board: Board,
  docket: Docket,
  rule: rules.Move,
  kind: 'moving' | 'delaying' = 'moving',
): Promise<Required<Moved> | undefined> {
  const tap = `${kind} ${docket.orderkey} from ${docket.detail.state}`;
  if (board.held.has(tap)) return undefined;
  board.held.open(tap, () => () => undefined);
  try {
    const { order, fields } = await storeMove(board.db, newest(board, docket), rule);
    if (order && fields) return { order, fields };
    if (!order || order.detail.state === OrderState.cancelled) board.presentToast('This order has been cancelled.');
  } catch (error) {
    tellFailure(board.messages, 'The order was not changed.', error);
  } finally {
    board.held.release(tap);
  }
  return undefined;
}

const newest = (board: Board, docket: Docket) => board.dockets.get(docket.orderkey) ?? docket;

function blink(board: Board, state: OrderState) {
  board.held.after('blink', BLINK_AFTER_MS, () => {
    board.blinkingTab = state;
    board.held.after('end of blink', BLINK_MS, () => (board.blinkingTab = null));
  });
}

function notify(board: Board, { orderinfo, detail, deliverydata }: Docket, { customer, driver }: OrderNotice) {
  if (!orderinfo.uid) return;
  const title = detail.shopname ?? '';
  void board.statechange(orderinfo.uid, title, customer);
  if (driver && orderinfo.pickup === 'delivery' && deliverydata?.uid)
    void board.statechange(deliverydata.uid, title, driver(`Order ＃${orderinfo.orderno}`));
}

function tellMarketplace(board: Board, docket: Docket, path: string) {
  if (!isMarketplaceOrder(docket)) return;
  const { orderkey, orderinfo, detail, itemstate } = docket;
  board.affunction
    .post(path, { orderkey, orderinfo, detail, itemstate })
    .catch(error => console.warn('The marketplace was not told.', error));
}
