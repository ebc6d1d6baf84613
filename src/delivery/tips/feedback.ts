import { type DeliveryJob, type Order, type StoredTip, typedAmount } from '#records';
import { noTip, type TipRecord, TipType } from '#records/review';

export type Party = 'shop' | 'driver';

export type RatedOrder = Pick<Order, 'orderinfo' | 'detail'> & { orderkey: string; deliveryinfo?: DeliveryJob };

/** What the customer says of the shop, or of the driver. */
export class Feedback {
  rating = 5;
  review = '';
  tip: TipRecord = noTip;
  /** The customer's own amount, as typed. */
  typed = '';
  /** It is stored, and can only be looked at. */
  rated = false;
  loading = true;
  /** It is stored, but could not be read. */
  unreadable = false;

  /** A second tap on a share takes it back. */
  selectTip(type: number, amount: number | null = null) {
    if (this.rated) return;
    const isNone = type === TipType.none || (type === this.tip.type && type !== TipType.typed);
    this.tip = isNone ? noTip : { type, amount, paid: null };
  }

  tipBlur() {
    this.typed = this.typed.replace(/[^\d.]/g, '');
  }

  get typedAmount() {
    return typedAmount(this.typed.replace(/[^\d.]/g, '').replace(/^(\.\d\d)\d$/, '$1'));
  }

  /** Undefined when the customer's own amount is chosen, and what is typed is no amount. */
  chosenTip(): TipRecord | undefined {
    if (this.tip.type !== TipType.typed) return this.tip;
    return this.typedAmount === undefined ? undefined : { ...this.tip, amount: this.typedAmount };
  }
}

export const storedTipOf = ({ amount, type }: TipRecord): StoredTip => ({ amount: amount ?? 0, type, paid: null });

/** Also one whose charge was never asked for, or never answered. */
export const isUnpaid = (tip: StoredTip | undefined) => !!tip?.amount && !tip.paid;
