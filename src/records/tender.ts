import type { BillAdjust, PaidEntry, RefundRecord } from './bill';
import type { CounterPrice } from './cart';
import { collectionPath, docIn } from './paths';
import type { Stamp } from './stamp';

/** `list/{shopkey}/tenders/{id}`: money that was taken at the counter. Facts about it are only added. */
export interface Tender {
  /** The ids of the orders that it was taken for. */
  orders: string[];
  /** The payment, and the tip that came with it. */
  entries: PaidEntry[];
  /** The card fee that it caused. */
  fees?: BillAdjust[];
  /** The `key` of the sub-bill that it was taken on. */
  part?: string;
  /** What staff had entered by then for dishes without a price. Other tills would count these as free, and the money as too much. */
  prices?: CounterPrice[];
  takenAt: Stamp;
  /** Who took it. */
  till: string;
  refunds?: Record<string, TenderRefund>;
  /** Cash that was given back when a discount came later. */
  change?: Record<string, number>;
  /** Change that its guest left. Each is a tender of its own, too. What a gift card was not charged after all stands here and in `change`. */
  tips?: Record<string, number>;
  /** It was taken off by a till that `knew` of these refunds, and of the bill that it was on. */
  off?: { why: string; knew: string[]; at: Stamp | null };
  /** Since when a bill of its own shows it while it is free, as its order was never placed or completed. */
  forgotten?: Stamp;
  /** Its bill has yet to follow what has become of it. */
  news?: true;
  /** The bill that it is on; null while it is free, and empty once it counts for none. */
  bill: string | null;
}

export interface TenderRefund {
  amount: number;
  /** What of it had been paid too much by then. More may be ordered later, and is still to be paid. */
  surplus?: number;
  record: RefundRecord;
  /** The one that the payment was on. */
  bill?: string;
  /** By the server's clock; null until it has answered. */
  at: Stamp | null;
}

export const tendersPath = (shopkey: string) => collectionPath<Tender>('list', shopkey, 'tenders');
export const tenderPath = (shopkey: string, id: string) => docIn(tendersPath(shopkey), id);

/**
 * `list/{shopkey}/asked/{id}`: money that a terminal is asked to move which tells the outcome to nobody but its till. It goes with the answer, or
 * once the refund is on its payment under the same id.
 */
export interface AskedMoney {
  amount: number;
  /** The ids of the orders that it is for. */
  orders: string[];
  /** The payment that is given back. Without it, one is taken. */
  refundOf?: string;
  /** By the clock of its till, which may tell of it much later. */
  at?: Stamp;
}

export const askedPath = (shopkey: string) => collectionPath<AskedMoney>('list', shopkey, 'asked');

/** `list/{shopkey}/checks/{id}`: what staff must look after, most of it money. It is shown on the board until somebody has tapped "OK". */
export interface PaymentCheck {
  message: string;
  createdDate: Stamp;
  /** A customer waits for money: the "OK" of staff who may not refund only closes it. */
  isRefund?: boolean;
  /** The dollars of refunds that the bank has sent back. */
  sentBack?: number;
}

export const checksPath = (shopkey: string) => collectionPath<PaymentCheck>('list', shopkey, 'checks');
/** `id` is the order's, or that of a question to a terminal or the bank without an answer. */
export const refundCheckPath = (shopkey: string, id: string) => docIn(checksPath(shopkey), `refund-${id}`);
