import type { OrderLine } from './cart';
import { HOUR_MS } from './durations';
import type { AmountUnit, PlateItem } from './menu-item';
import type { Order, OrderState } from './order';
import { collectionPath, docIn, docPath } from './paths';
import type { Stamp } from './stamp';

/** `bill/{uuid}`: one payment at the counter. Money is dollars. */
export interface Bill {
  /** "cc_" before the key when the bill is voided. */
  shopkey: string;
  /** One element, unless the bill was split. */
  data: SubBill[];
  /** Exactly one element: the docket as it stood when it was paid. */
  tbldata: BillDocket[];
  /**
   * The ids, numbers and states at the time, element for element, of the orders that were paid or that money on the bill was taken for.
   * The docket names only those whose lines are on it.
   */
  orderkeyArr: string[];
  ordernoArr: string[];
  stateArr: OrderState[];
  createdDate: Stamp;
  updatedDate?: Stamp;
  /** Names the latest change of the payments, and the one that it was made on. The access rules let no void skip another. */
  revision?: { id: string; after?: string | null };
  /** Completed without a connection, perhaps with the table cleared. The cloud has yet to see what has become of its orders meanwhile. */
  queued?: { clears: boolean };
  /** Paid online, so refunds go to the payment server. */
  onlinepay?: boolean;
}

export const billsPath = collectionPath<Bill>('bill');
export const billPath = (uuid: string) => docIn(billsPath, uuid);

/** `list/{shopkey}/tempbill/{tableno}`, or an entry of the device's "savedbill": a bill that is not completed yet. */
export interface TempBill {
  /** The device's clock, as a date and in milliseconds. */
  saveddate: { date: Stamp | Date; time: number };
  /** When staff last changed its prices or splits, in milliseconds. Older ones lack it. */
  priced?: number;
  tbldata: BillDocket[];
  /** Null on a device's entry that goes by its order, not by a table. */
  tableno: number | string | null;
  bill: SubBill[];
  plateCounting: boolean;
  plateitemList?: PlateItem[];
  location?: 'server';
  loaction?: 'storage';
  /** Of an order that is paid first: the ids that it and its bill will have. */
  unplaced?: { billKey: string; orderkey: string };
}

export const tempBillPath = (shopkey: string, tableno: number | string) => docPath<TempBill>('list', shopkey, 'tempbill', tableno);

/** A saved bill counts for twelve hours. */
export const isCurrentBill = (saved: Partial<TempBill> | null | undefined, now: number) =>
  now - (saved?.saveddate?.time ?? 0) <= 12 * HOUR_MS;

/** `list/{shopkey}/screen/customer`: what the screen that faces the customer shows. The last till to write it wins. */
export interface CustomerScreenFeed {
  /** The bill shows while this is "bill" and `showbill` is set. */
  mode?: string;
  showbill?: boolean;
  tbldata?: BillDocket[];
  splitbill?: SubBill[];
  /** Counted from 1. */
  splitselected?: number;
  updatedDate?: Stamp;
}

export const customerScreenPath = (shopkey: string) => docPath<CustomerScreenFeed>('list', shopkey, 'screen', 'customer');

/** A table's unpaid orders as one: a copy of the newest, holding the lines of all. */
export interface BillDocket extends Order {
  /** The orders' ids joined by ",". */
  orderkey?: string;
  /** The orders' ids, numbers, states and positions in the day, oldest first. */
  orderkeyArr?: string[];
  ordernoArr?: string[];
  stateArr?: OrderState[];
  indexArr?: number[];
  /** The newest order's position in the day, and how many of its lines are not cancelled. */
  index?: number;
  activeitem?: number;
  /** Both are the sum of the line totals. */
  totalamount?: number;
  calcedtotal?: number;
  /** When the docket was built. */
  timenow?: Stamp | Date;
  /** One of the orders has not reached the server yet. */
  pending?: boolean;
}

/** The part of a bill that one person pays. */
export interface SubBill {
  /** Names it for the tenders that are taken on it. */
  key?: string;
  item: OrderLine[];
  /** The lines with their own adjustments; after an even split, of the bill that was split. */
  subtotal: number;
  /** Subtotal less `carryout`, divided by `splitby`, with adjustments, less refunds. */
  total: number;
  adjusttotal?: BillAdjust[];
  /** The tenders in the order taken. */
  paid?: PaidEntry[];
  /** The number of shares of an even split. */
  splitby?: number;
  /** Settled on another sub-bill and deducted here. */
  carryout?: number;
  /** Made by moving lines out of the first sub-bill. */
  separated?: boolean;
  paydone?: boolean;
  /** The net amount paid. */
  paidonbill?: number;
  tiptotal?: number;
  /** Of the latest cash tender; at most two cents either way. */
  rounding?: number;
  /** What refunds have taken off the total: nothing when a tip goes back, or money beyond it. */
  refundedFromTotal?: number;
  /** The shop's plates, each with its `count` on this sub-bill. */
  plateitemList?: PlateItem[];
}

/** A discount or charge on a sub-bill or on one line. */
export interface BillAdjust {
  /** Only a line has a "tip". */
  title: 'discount' | 'addlcharge' | 'tip';
  name: string;
  /** As entered; its sign means nothing. */
  rate: number | string;
  type: AmountUnit;
  /** The effect on the total: negative for a discount. */
  amount: number;
  /** "yes" when it came from before an even split, and so counts `amount` / `splitby`. */
  inherit?: '' | 'yes';
  key?: string;
  /** The order's own surcharge. */
  auto?: boolean;
  /** Of such a surcharge: only the lines that were ordered at this rate bear it, and nothing that the counter adds. */
  ownLines?: boolean;
}

/** The name of the charge that a customer pays the platform for paying online. */
export const PROCESSING_FEE = 'Processing fee';

/** The ways to pay. `tenderTypes` in `#records/bills` says what each of them is. */
export type TenderType = 'Cash' | 'Card' | 'GiftCard' | 'Voucher' | 'AppPaid';

/** One tender. */
export interface PaidEntry {
  /** The tender's document, which tells what has become of it. Older bills have none. */
  tender?: string;
  /** The last stands only on the receipt of a single order, and is never stored. */
  type: TenderType | 'APP-PAID(Card)';
  /** The cash handed over, or the amount charged without its tip. */
  received: number;
  change?: number;
  /** The entry is a tip and does not count towards the bill. */
  tip?: boolean;
  rounding?: number;
  payResponse?: PayResponse;
  /** Keys of the card fees it caused, which go when it is cancelled. */
  adjustkey?: string[];
  /** Older bills only: the card fee in percent. */
  cardSurcharge?: number;

  /** The amount refunded so far. */
  refunded?: number;
  /** The part of it that had been paid beyond the total, and so takes nothing off. */
  refundedSurplus?: number;
  fullRefunded?: boolean;
  /** Newest first. */
  refundRecord?: RefundRecord[];
  refundResponse?: RefundRecord;
  /** Joined by ",". */
  refundReason?: string;
  /** The cash-out record of a cash refund. */
  cashinoutRef?: string;

  /** The gift card's or voucher's document id. */
  id?: string;
  barcodeNumber?: string;
  /** "unpaid" until the bill is completed, then "paid". */
  status?: string;
  /** The gift card's balance before and after. */
  originAmount?: number | string;
  calcPrice?: number | string;
  /** The payment's entry in the gift card's log. It is chosen with the tender, so that no till charges it twice. */
  paidLogId?: string;
  /** The bill that the gift card was refunded from. */
  billid?: string;
  refund?: boolean;
  /** A voucher's code and rate. */
  code?: string;
  percentage?: number | null;
  /** Marks the voucher as used by this tender. */
  usageKey?: string;
}

export interface PayResponse {
  /** "APPROVED" */
  result: string;
  baseAmount?: number | string;
  transactionReference?: string;
  /** The card terminal's slip for the customer. */
  customerReceipt?: string;
  refundAmount?: number | string;

  /** The kind of terminal that took the payment; the fields below are its own. */
  eftPOSType?: 'tyro' | 'servora';
  /** Dollars, with the tip. */
  transactionAmount?: number | string;
  /** Cents. */
  tipAmount?: number | string;
  /** Dollars that a Tyro terminal added by itself. */
  surchargeAmount?: number | string;
  cardType?: string | null;
  elidedPan?: string | null;
  authorisationCode?: string | null;
  issuerActionCode?: string;
  rrn?: string | null;
  /** Tells payments apart that share a `transactionReference`. */
  transactionId?: string;
  TimeStamp?: string;
}

/** Tells a payment from all others. Those on the platform's terminals share the docket's key as their `transactionReference`. */
export const referenceOf = ({ payResponse }: { payResponse?: PayResponse | null }) =>
  payResponse?.transactionId ?? payResponse?.transactionReference;

/** One refund: a terminal's answer, or the till's own record. `transactionAmount` is what went back. */
export interface RefundRecord extends PayResponse {
  /** It is booked on the bill. */
  appliedrefund?: boolean;
  /** Tells the refund from all others. Of one through the payment server, its name in the functions' books. */
  refundKey?: string;
  reason?: string;
  payType?: string;
  tip?: boolean;
  /** The cash-out record of a cash refund. */
  cashinoutRef?: string;
}
