// What of an order is still to be cooked. Whoever changes its lines moves the order by these rules.
import type { OrderLine } from '../cart';
import { lineKey, LineState, type Order, OrderState } from '../order';
import { isNewsToKitchen } from '../paper-news';
import type { Shop } from '../shop';
import { type Goal, lastLineFields, lineStateOf, needsCooking } from './last-line';
import { needsNoKitchen, type OrderFields } from './order-fields';

/** How the shop's kitchen works. */
export interface KitchenWays {
  /** Nobody carries the food from a hall screen: what is cooked is done. */
  instantlyDone: boolean;
  /** The displays show dockets, which stay until somebody bumps them. In item control a cooked line has gone at once. */
  bumpsDockets: boolean;
  /** The orders of staff begin as done, and go by paper alone. */
  skipsKitchen: boolean;
  /** Comma list of the categories whose lines need no kitchen. */
  skipStatusCategory?: string;
  autoRemovePaidDocketWhenDone: boolean;
}

export const kitchenWaysOf = ({ KDS, KDS_options, POS_options, skipStatusCategory, autoRemovePaidDocketWhenDone }: Shop): KitchenWays => ({
  instantlyDone: !!KDS_options?.instantlyDone,
  bumpsDockets: !KDS_options?.itemcontrol,
  skipsKitchen: !KDS && !!POS_options?.skipprocess,
  skipStatusCategory,
  autoRemovePaidDocketWhenDone: autoRemovePaidDocketWhenDone !== false,
});

const FINISHED: OrderState[] = [OrderState.ready, OrderState.done];

/** A line is at least as far as its order: the board's buttons move an order on without its lines. */
export function reachedState(order: Pick<Order, 'detail' | 'itemstate'>, index: number): LineState {
  const state = lineStateOf(order, index);
  if (order.detail.state === OrderState.done) return Math.min(state, LineState.served) as LineState;
  return order.detail.state === OrderState.ready && needsCooking(state) ? LineState.ready : state;
}

/** Whether the kitchen has finished a line, and has work with it again: it is now wanted "Well done", or with an extra egg. */
export function isCookedAgain(order: Order, index: number, line: OrderLine, { skipsKitchen, skipStatusCategory }: KitchenWays) {
  const was = order.detail.item[index];
  if (skipsKitchen || was.canceled || line.canceled || needsNoKitchen(line, skipStatusCategory)) return false;
  return !needsCooking(reachedState(order, index)) && isNewsToKitchen(was, line);
}

/** What an order gets with something new to cook. One that was ready or done is prepared again, and its other lines stay as far as they were. */
export function reopening(order: Order, { skipsKitchen }: KitchenWays) {
  if (skipsKitchen || !FINISHED.includes(order.detail.state)) return undefined;
  const itemstate: Order['itemstate'] = Object.fromEntries(order.detail.item.map((_, at) => [lineKey(at), reachedState(order, at)]));
  // Only a station that has something left to cook gets it back.
  return { itemstate, fields: { 'detail.state': OrderState.preparing, nextstate: true } satisfies OrderFields };
}

const hasWork = (order: Order) => order.detail.item.some((_, index) => needsCooking(lineStateOf(order, index)));

/** Moves an order on whose last dish to be cooked was cancelled or removed, when no display shows it any more. */
export const withoutDishFields = (before: Order, after: Order, kitchen: KitchenWays) =>
  movingOnFields(before, after, kitchen, kitchen.bumpsDockets ? 'bumped' : 'cooked');

/** Moves an order on whose last dish to be cooked was served past the kitchen. */
export const servedFields = (before: Order, after: Order, kitchen: KitchenWays) => movingOnFields(before, after, kitchen, 'cooked');

function movingOnFields(before: Order, after: Order, { instantlyDone, autoRemovePaidDocketWhenDone }: KitchenWays, when: Goal['when']) {
  const isLeft = after.detail.item.some(line => !line.canceled);
  if (!isLeft || !hasWork(before)) return undefined;
  return lastLineFields(after, { when, becomes: instantlyDone ? 'done' : 'ready', autoRemovePaidDocketWhenDone });
}
