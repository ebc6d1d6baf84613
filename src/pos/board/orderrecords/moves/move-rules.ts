/** What each of the board's buttons makes of an order. A move gives nothing when it no longer applies. */
import { fieldChange, lineKey, LineState, type Order, OrderState, type ServerTime } from '#records';
import { type Confirmation, confirmFields, doneFields, type KitchenWays, servedFields, type OrderFields } from '#records/confirm';

export type Move = (order: Order) => OrderFields | undefined;

/** Minutes, or "asrequest" for the time that the customer has asked for. */
export type PreparingTime = number | 'asrequest';

/** The preparing times that are stored for an order that was never in preparation. */
export const AT_ONCE = { confirmedAsDone: 0.1, completed: 0.00001 };

const isNew = ({ detail }: Order) => (detail.state ?? OrderState.new) === OrderState.new;
const isOpen = (order: Order) => isNew(order) || order.detail.state > OrderState.done;

export const confirming =
  ({ cooktime, ...confirmation }: Confirmation): Move =>
  order =>
    isNew(order) ? confirmFields(order, { ...confirmation, cooktime: cooktime ?? order.detail.cooktime ?? null }) : undefined;

/** Adds to the time that staff have `seen`, and only to that: a write that is repeated must not add twice. */
export const delaying =
  (seen: Order, delay: PreparingTime): Move =>
  ({ detail: { state, cooktime } }) => {
    if (state !== OrderState.preparing || cooktime !== seen.detail.cooktime) return undefined;
    return { 'detail.cooktime': delay === 'asrequest' ? delay : (Number(cooktime) || 0) + delay };
  };

export const preparing: Move = ({ detail, itemstate }) => {
  if (detail.state !== OrderState.preparing) return undefined;
  const unserved = Object.entries(itemstate ?? {}).filter(([, state]) => Number(state) > LineState.served);
  return { 'detail.state': OrderState.ready, ...Object.fromEntries(unserved.map(([key]) => [`itemstate.${key}`, LineState.ready])) };
};

export const finishing =
  (freesTable: boolean): Move =>
  order =>
    isOpen(order) ? doneFields(order, freesTable) : undefined;

export const finishingAtOnce =
  (freesTable: boolean, cooktime: number, time: ServerTime): Move =>
  order =>
    isOpen(order) ? { ...doneFields(order, freesTable), 'detail.cooktime': cooktime, 'detail.takeorderdate': time } : undefined;

export const servingLines =
  (positionsIn: (order: Order) => number[], kitchen: KitchenWays): Move =>
  order => {
    const positions = positionsIn(order).filter(position => !order.detail.item[position].canceled);
    if (!positions.length || order.detail.state === OrderState.cancelled) return undefined;
    const served = Object.fromEntries(positions.map(position => [lineKey(position), LineState.served]));
    const moves = servedFields(order, { ...order, itemstate: { ...order.itemstate, ...served } }, kitchen);
    return Object.assign({}, moves, ...positions.map(position => fieldChange<Order>(`itemstate.${lineKey(position)}`, LineState.served)));
  };

/** Whether no line of an open order is left once `served` is stored. */
export const servesLastLine = (order: Order, served: OrderFields) =>
  isOpen(order) &&
  served['detail.state'] !== OrderState.done &&
  order.detail.item.every(
    (line, position) =>
      line.canceled || `itemstate.${lineKey(position)}` in served || order.itemstate?.[lineKey(position)] === LineState.served,
  );
