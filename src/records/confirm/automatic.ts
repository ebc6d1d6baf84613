import type { ServerTime } from '../changes';
import { isPaid, type Order, OrderState } from '../order';
import { isForLaterDay } from '../order-day';
import type { Shop } from '../shop';
import { confirmFields, finishFields, type OrderFields } from './order-fields';

/** What the device and its shop have chosen for automatic confirmation. */
export interface AutoConfirmSettings {
  /** The state that new orders are moved to. */
  target: OrderState;
  /** Minutes; null is as soon as possible. */
  cooktime: number | null;
  autoConfirmSkipUnpaid?: boolean;
  /** Takeaway orders are prepared although the target is "done". */
  exceptTakeawayDone?: boolean;
  skipStatusCategory?: string;
  /** A paid order that needs no kitchen stays on the board. */
  preventSkipStatus?: boolean;
  autoRemovePaidDocketWhenDone: boolean;
  /** When the running business day ends, and the shop whose day it is. */
  dayEnd: Date;
  shop: Shop;
}

/**
 * Whether a device may take an order without its staff. These decide about one whose guests have got their money back, or want it on
 * another day: the kitchen would cook it now.
 */
export function canConfirmUnseen(order: Order, dayEnd: Date, shop: Shop): boolean {
  const { paid, unchecked, refunded } = order.orderinfo;
  return order.detail.state === OrderState.new && paid !== 'payrequested' && !unchecked && !refunded && !isForLaterDay(order, shop, dayEnd);
}

/** Whether automatic confirmation may take the order as it stands. */
export const isDue = (order: Order, { autoConfirmSkipUnpaid, dayEnd, shop }: AutoConfirmSettings) =>
  canConfirmUnseen(order, dayEnd, shop) && (!autoConfirmSkipUnpaid || isPaid(order));

/** What a person would choose: the device's minutes, unless the guest has asked for a time. */
export const automaticTime = ({ orderinfo }: Order, { cooktime }: AutoConfirmSettings) => (orderinfo.wantedAt ? 'asrequest' : cooktime);

export function automaticFields(order: Order, settings: AutoConfirmSettings, time: ServerTime | Date): OrderFields {
  const { target, skipStatusCategory } = settings;
  const cooktime = automaticTime(order, settings);
  const finished = finishFields(order, settings.autoRemovePaidDocketWhenDone);
  const excepted = target === OrderState.done && settings.exceptTakeawayDone && order.orderinfo.pickup === 'pickup';
  if (target !== OrderState.preparing && !excepted)
    return target === OrderState.done && isPaid(order) ? finished : { 'detail.state': target };

  const confirmed = confirmFields(order, { by: { uid: null, name: 'Auto Confirm' }, cooktime, time, skipStatusCategory });
  const finishes = confirmed['detail.state'] === OrderState.done && !settings.preventSkipStatus && isPaid(order);
  return finishes ? { ...confirmed, ...finished } : confirmed;
}
