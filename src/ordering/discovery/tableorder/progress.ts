import { type Order, OrderState, type PosOptions } from '#records';

export type DisplayProcess = PosOptions['displayProcess'];

export interface Stage {
  state: OrderState;
  word: string;
  icon: string;
}

const DONE: Stage = { state: OrderState.done, word: 'Done', icon: 'checkmark-done' };
const ORDERED: Stage = { state: OrderState.new, word: 'Ordered', icon: 'receipt' };

export const stages: Stage[] = [
  { state: OrderState.new, word: 'New', icon: 'notifications' },
  { state: OrderState.preparing, word: 'Preparing', icon: 'flame' },
  { state: OrderState.ready, word: 'Ready', icon: 'bag-check' },
  DONE,
];

/** As much of an order's state as the shop lets its guests see: all of it (4), ordered or done (2), or nothing. */
export function shownStage(state: OrderState, displayProcess: DisplayProcess): Stage {
  if (displayProcess === 4) return stages.find(stage => stage.state === state) ?? ORDERED;
  if ((displayProcess ?? 2) === 2) return state === OrderState.done ? DONE : ORDERED;
  return { ...ORDERED, state: OrderState.done };
}

/** Any payment mark, even of a failed one, takes an order off the table's list. */
export const isOpen = ({ orderinfo, detail }: Order) => detail.state > OrderState.cancelled && !orderinfo.paid;
