import { lineKey, LineState, type Order, OrderState } from '../order';
import { finishFields, needsNoPayment, type OrderFields } from './order-fields';

/** What a screen waits for before it moves an order on. */
export interface Goal {
  /** "cooked": no line is waiting or preparing. "bumped": that, and a station has bumped the docket. "served": none is ready either. */
  when: 'cooked' | 'bumped' | 'served';
  becomes: 'ready' | 'done';
  autoRemovePaidDocketWhenDone: boolean;
}

type Lines = Pick<Order, 'detail' | 'itemstate'>;

/** As kitchen and hall see it: a line without a state is waiting. */
export const lineStateOf = ({ detail, itemstate }: Lines, index: number): LineState =>
  detail.item[index]?.canceled ? LineState.cancelled : (itemstate?.[lineKey(index)] ?? LineState.waiting);

export const needsCooking = (state: LineState) => state === LineState.waiting || state === LineState.preparing;
const needsServing = (state: LineState) => state > LineState.served;

/** What moves an order on once its last open line is finished; nothing while one is open, or when it has moved on already. */
export function lastLineFields(order: Order, { when, becomes, autoRemovePaidDocketWhenDone }: Goal): OrderFields | undefined {
  const isOpen = when === 'served' ? needsServing : needsCooking;
  const { state, item } = order.detail;
  if (state <= OrderState.done || state === OrderState[becomes] || (when === 'bumped' && !order.nextstate)) return undefined;
  if (item.some((_, index) => isOpen(lineStateOf(order, index)))) return undefined;

  const releases = becomes === 'done' && needsNoPayment(order);
  return {
    ...(when === 'cooked' && { nextstate: true }),
    ...(releases ? finishFields(order, autoRemovePaidDocketWhenDone) : { 'detail.state': OrderState[becomes] }),
  };
}
