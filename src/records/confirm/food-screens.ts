import { DAY_MS } from '../durations';
import type { HallScreen } from '../hall';
import { lineKey, LineState, type Order, OrderState } from '../order';
import type { Shop } from '../shop';
import { toDate } from '../stamp';
import { hallMenuWork, type HallScope, hallScopeOf, type ListedOrder } from './hall-work';
import { lineStateOf } from './last-line';

/** The shop's screens that see to its food. Without them, nobody takes a paid docket off the board. */
export interface FoodScreens {
  kitchen: boolean;
  halls: HallScope[];
}

/** A shop may be closed for a day. */
const HALL_SCREEN_LASTS_MS = 2 * DAY_MS;

export const isInUse = ({ at }: HallScreen, now: Date) => Number(now) - Number(toDate(at) ?? 0) < HALL_SCREEN_LASTS_MS;

export const foodScreensOf = (shop: Shop, now: Date): FoodScreens => ({
  kitchen: !!shop.KDS,
  halls: (shop.hallScreens ?? []).filter(screen => isInUse(screen, now)).map(({ choice }) => hallScopeOf(choice, shop)),
});

type Cleared = Pick<Order, 'detail' | 'itemstate'> & { orderinfo: Omit<Order['orderinfo'], 'orderdate'> };

/** The kitchen is done with it, or goes by paper. It knows nothing of a guest's order that nobody has confirmed. */
function isPastKitchen({ orderinfo, detail: { state } }: Cleared, { kitchen }: FoodScreens) {
  const isTaken = state === OrderState.preparing || (state === OrderState.new && orderinfo.customerorder === false);
  return state === OrderState.ready || (isTaken && !kitchen);
}

/** The lines that a hall screen lists, or will once the order is confirmed. */
function linesInHall({ orderinfo, detail, itemstate }: Cleared, { halls }: FoodScreens) {
  const state = detail.state === OrderState.new ? OrderState.preparing : detail.state;
  const order = { orderkey: '', orderinfo, itemstate, detail: { ...detail, item: detail.item ?? [], state } } as ListedOrder;
  return halls.flatMap(hall => Object.values(hallMenuWork(order, hall)).flat()).map(({ itemindex }) => itemindex);
}

/**
 * Whether an order is done with its payment, when that clears the table. What a screen has yet to cook or carry stays there: paid food must
 * reach its guests.
 */
export const isDoneWhenCleared = (order: Cleared, screens: FoodScreens) =>
  isPastKitchen(order, screens) && !linesInHall(order, screens).length;

/** Of an order that stays for the hall alone, the other lines are served with the payment. So it is done with the last that the hall carries. */
export function servedWhenCleared(order: Cleared, screens: FoodScreens) {
  const { state, item } = order.detail;
  if (state === OrderState.new || !isPastKitchen(order, screens)) return {};
  const inHall = linesInHall(order, screens);
  const served = item.flatMap((_, at) => (inHall.includes(at) || lineStateOf(order, at) <= LineState.served ? [] : [lineKey(at)]));
  return Object.fromEntries(served.map(key => [`itemstate.${key}`, LineState.served]));
}
