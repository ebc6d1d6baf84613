import { DAY_MS } from '../durations';
import { type Order, OrderState } from '../order';
import type { Shop } from '../shop';
import { toDate } from '../stamp';

/** The shop's screens that see to its food. Without them, nobody takes a paid docket off the board. */
export interface FoodScreens {
  kitchen: boolean;
  hall: boolean;
}

/** A shop may be closed for a day. */
const HALL_SCREEN_LASTS_MS = 2 * DAY_MS;

export const foodScreensOf = ({ KDS, hallScreenAt }: Pick<Shop, 'KDS' | 'hallScreenAt'>, now: Date): FoodScreens => ({
  kitchen: !!KDS,
  hall: Number(now) - Number(toDate(hallScreenAt) ?? 0) < HALL_SCREEN_LASTS_MS,
});

interface Cleared {
  orderinfo: Pick<Order['orderinfo'], 'customerorder'>;
  detail: Pick<Order['detail'], 'state'>;
}

/**
 * Whether an order is done with its payment, when that clears the table. What a screen has yet to cook or carry stays there: paid food must
 * reach its guests. So does a guest's order that nobody has confirmed, as the kitchen knows nothing of it.
 */
export function isDoneWhenCleared({ orderinfo, detail }: Cleared, { kitchen, hall }: FoodScreens): boolean {
  if (hall) return false;
  if (detail.state === OrderState.ready) return true;
  const isTaken = detail.state === OrderState.preparing || (detail.state === OrderState.new && orderinfo.customerorder === false);
  return isTaken && !kitchen;
}
