import type { OrderLine } from '../cart';
import type { Changes, ServerTime } from '../changes';
import { type ByLine, lineKey, LineState, type Order, OrderState } from '../order';

/** Changes to an order, by field path. */
export type OrderFields = Changes<Order>;

export interface Confirmation {
  by: { uid: string | null; name: string | null };
  cooktime: number | 'asrequest' | null;
  /** Stored as the time of the confirmation: the database's mark for its own time. */
  time: ServerTime | Date;
  /** Comma list of the categories whose lines need no kitchen. */
  skipStatusCategory?: string;
}

/** The marketplace has to be told what becomes of such an order, also once it was moved to another table. */
export const isMarketplaceOrder = ({ orderinfo, detail }: Order) => !!orderinfo?.uberOrderId || detail.tableName === 'Uber';

export const needsNoKitchen = ({ category }: Pick<OrderLine, 'category'>, skipStatusCategory: string | null | undefined) =>
  !!category && (skipStatusCategory ?? '').split(',').some(name => name.trim() === category);

/** Where an order begins that the shop takes: its lines that need no kitchen are served, and it is done when no other is left. */
export function kitchenStart(item: readonly OrderLine[], skipStatusCategory?: string | null, itemstate: Order['itemstate'] = {}) {
  const isCancelled = (index: number) => !!item[index].canceled || itemstate[lineKey(index)] === LineState.cancelled;
  const needsNone = item.flatMap((line, index) => (needsNoKitchen(line, skipStatusCategory) && !isCancelled(index) ? [index] : []));
  const isOver = (index: number) => needsNone.includes(index) || isCancelled(index) || itemstate[lineKey(index)] === LineState.served;
  const served: ByLine<LineState> = Object.fromEntries(needsNone.map(index => [lineKey(index), LineState.served]));
  return { state: needsNone.length && item.every((_, index) => isOver(index)) ? OrderState.done : OrderState.preparing, served };
}

/** Takes an order into the kitchen. */
export function confirmFields(order: Order, { by, cooktime, time, skipStatusCategory }: Confirmation): OrderFields {
  const { state, served } = kitchenStart(order.detail.item, skipStatusCategory, order.itemstate);
  return {
    'detail.state': state,
    'detail.cooktime': cooktime,
    'detail.confirmed': { ...by, time },
    'detail.takeorderdate': time,
    ...Object.fromEntries(Object.entries(served).map(([key, value]) => [`itemstate.${key}`, value])),
  };
}

/** Ends an order of which nothing is left. */
export const cancelledFields = ({ detail: { state, tableno } }: Order, by: Confirmation['by'] & { time: ServerTime }): OrderFields => ({
  'detail.state': OrderState.cancelled,
  'detail.processdone': true,
  'orderinfo.ongoingorder': false,
  'detail.canceled': { ...by, stateWas: state },
  ...(tableno != null && { 'detail.tableno': null, 'detail.tablenowas': tableno }),
});

/** Finishes a paid order. It leaves the board and its table, unless the shop keeps paid dockets on their tables. */
export function finishFields({ detail: { tableno } }: Order, autoRemovePaidDocketWhenDone: boolean): OrderFields {
  const done = { 'detail.state': OrderState.done };
  if (!tableno) return { ...done, 'detail.processdone': true };
  return autoRemovePaidDocketWhenDone
    ? { ...done, 'detail.processdone': true, 'detail.tablenowas': tableno, 'detail.tableno': null }
    : done;
}

/** Whether nobody has to collect money for it once it is done. A card that was refused keeps it in sight until it is marked as paid. */
export const needsNoPayment = ({ orderinfo: { paid } }: Pick<Order, 'orderinfo'>) => !!paid && paid !== 'pay-failed';

/** Makes any order done. One that is yet to be paid stays on the board and on its table. */
export function doneFields(order: Order, autoRemovePaidDocketWhenDone: boolean): OrderFields {
  if (!needsNoPayment(order)) return { 'detail.state': OrderState.done };
  const finished = finishFields(order, autoRemovePaidDocketWhenDone);
  const { tableno, tablenowas = null } = order.detail;
  // One whose guests have paid before it was cooked keeps the number of their table.
  return tableno ? finished : { ...finished, 'detail.tableno': null, 'detail.tablenowas': tablenowas };
}
