import { fieldChange, type HallRow, lineKey, LineState, type Order, type OrderLine, OrderState, type ServeHistoryEntry } from '#records';
import { lineStateOf, type OrderFields } from '#records/confirm';
import { withLineIds } from '#records/line-changes';

/** Puts an entry at the front of a history, which forgets its oldest. */
export function remember<Entry>(history: Entry[], entry: Entry, limit: number) {
  history.unshift(entry);
  history.splice(limit);
}

export function forget<Entry>(history: Entry[], entry: Entry) {
  if (history.includes(entry)) history.splice(history.indexOf(entry), 1);
}

const quantityOf = ({ quantity }: OrderLine) => Number(quantity) || 1;

/** The units that were carried out one by one. The last goes with its line, also when the quantity was lowered meanwhile. */
export const unitsServed = ({ item, itemindex, itemsplit }: HallRow) =>
  Math.max(0, Math.min(Number(itemsplit?.[lineKey(itemindex)]) || 0, Math.ceil(quantityOf(item)) - 1));

export const unitsLeft = (row: HallRow) => quantityOf(row.item) - unitsServed(row);

export const optionsText = ({ extra }: OrderLine) =>
  (extra ?? [])
    .map(({ priority, title, name }) => (priority ? `(${title || 'Priority Option'})` : name))
    .filter(Boolean)
    .join(', ');

/**
 * Makes a served line ready again, wherever it stands by now, and its order with it if that is finished: the line would show nowhere.
 * The order gets its table back only if one of these `serves` took it away, as new guests may sit at a table that has checked out.
 */
export function undoFields(order: Order, { lineId }: OrderLine, serves: ServeHistoryEntry[]): OrderFields | undefined {
  const { item, state, processdone, tableno, tablenowas } = order.detail;
  const index = withLineIds(item).findIndex(line => line.lineId === lineId);
  if (index < 0 || state === OrderState.cancelled || lineStateOf(order, index) !== LineState.served) return undefined;

  const leftByServe = !tableno && tablenowas && serves.some(({ updatedata }) => updatedata['detail.tablenowas'] === tablenowas);
  return {
    ...fieldChange<Order>(`itemstate.${lineKey(index)}`, LineState.ready),
    ...(state === OrderState.done && { 'detail.state': OrderState.ready }),
    ...(processdone && { 'detail.processdone': null }),
    ...(leftByServe && { 'detail.tableno': tablenowas, 'detail.tablenowas': null }),
  };
}
