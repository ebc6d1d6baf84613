import type { Changes, ServerTime } from '../changes';
import { lineKey, LineState, type Order, OrderState } from '../order';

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

/** The marketplace has to be told what becomes of such an order. */
export const isMarketplaceOrder = (order: Order) => order.detail.tableName === 'Uber';

/** The positions of the lines that need no kitchen. */
export function skippedLines(order: Order, skipStatusCategory = ''): number[] {
  const categories = skipStatusCategory.split(',').map(name => name.trim());
  return order.detail.item.flatMap(({ category }, index) => (category && categories.includes(category) ? [index] : []));
}

/** Takes an order: it is being prepared, or done when no line needs the kitchen. A cancelled line stays cancelled. */
export function confirmFields(order: Order, { by, cooktime, time, skipStatusCategory }: Confirmation): OrderFields {
  const skipped = skippedLines(order, skipStatusCategory).map(lineKey);
  const served = skipped.filter(key => order.itemstate?.[key] !== LineState.cancelled);
  return {
    'detail.state': skipped.length && skipped.length === order.detail.item.length ? OrderState.done : OrderState.preparing,
    'detail.cooktime': cooktime,
    'detail.confirmed': { ...by, time },
    'detail.takeorderdate': time,
    ...Object.fromEntries(served.map(key => [`itemstate.${key}`, LineState.served])),
  };
}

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
  // An order that has left already keeps the number of the table that it was at.
  const hasNoTable = !order.detail.tableno && !order.detail.processdone;
  return hasNoTable ? { ...finished, 'detail.tableno': null, 'detail.tablenowas': null } : finished;
}
