import { type DeliveryJob, type Order, type StoredTip, typedAmount } from '#records';
import { noTip, type TipRecord, TipType } from '#records/review';

export type Tipped = 'shop' | 'driver';

export type RatedOrder = Pick<Order, 'orderinfo' | 'detail'> & { orderkey: string; deliveryinfo?: DeliveryJob };

/** A second tap on a share takes it back. */
export function tipAfterTap(tip: TipRecord, type: number, amount: number | null): TipRecord {
  const isNone = type === TipType.none || (type === tip.type && type !== TipType.typed);
  return isNone ? noTip : { type, amount, paid: null };
}

/** Some phones' number pads have a comma and no point. */
export const digitsAndDots = (typed: string) => typed.replace(/,(?=\d{0,2}$)/, '.').replace(/[^\d.]/g, '');

export const ownAmount = (typed: string) => typedAmount(digitsAndDots(typed).replace(/^(\.\d\d)\d$/, '$1'));

/** Undefined when the customer's own amount is chosen, and what is typed is no amount. */
export function chosenTip(tip: TipRecord, typed: string): TipRecord | undefined {
  if (tip.type !== TipType.typed) return tip;
  const amount = ownAmount(typed);
  return amount === undefined ? undefined : { ...tip, amount };
}

export const storedTipOf = ({ amount, type }: TipRecord): StoredTip => ({ amount: amount ?? 0, type, paid: null });

/** Also one whose charge was never asked for, or never answered. */
export const isUnpaid = (tip: StoredTip | undefined) => !!tip?.amount && !tip.paid;
