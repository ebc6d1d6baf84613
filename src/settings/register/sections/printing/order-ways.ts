import { OrderState } from '#records';

interface Badge {
  label: string;
  /** Gives it its colour. */
  state?: OrderState;
}

export interface Switches {
  KDS: boolean;
  skipprocess?: boolean;
  autoPrint: boolean;
  /** This device's automatic confirmation; older devices hold a number. */
  mode: string | number | false | null;
}

const NEW: Badge = { label: 'New', state: OrderState.new };
const PREPARING: Badge = { label: 'Preparing', state: OrderState.preparing };
const DONE: Badge = { label: 'Done', state: OrderState.done };
const TARGETS = [PREPARING, { label: 'Ready', state: OrderState.ready }, DONE];

export const targetOf = (mode: Switches['mode']) => TARGETS.find(({ state }) => String(state) === String(mode));

/** For each source of orders: the state that it starts in, the one that this device moves it to, and how its docket is printed. */
export function orderWays({ KDS, skipprocess, autoPrint, mode }: Switches) {
  const way = (source: string, skipsTo?: Badge) => ({
    source,
    starts: skipsTo ?? (mode ? undefined : NEW),
    movesTo: mode && !skipsTo ? (targetOf(mode) ?? { label: 'None' }) : undefined,
    printing: autoPrint ? (mode || skipsTo ? 'Auto Print' : 'Confirm & Print') : 'Manual print',
  });
  const inKitchen = KDS ? PREPARING : undefined;
  return [way('Staff Order', inKitchen ?? (skipprocess ? DONE : undefined)), way('Table Order', inKitchen), way('Online Order')];
}
