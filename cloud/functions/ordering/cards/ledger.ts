import { collectionPath, docIn } from '#records';
import type { PaymentResult } from '#records/payment';
import type { Reader, Writer } from '../../documents';
import type { CardPayment, EndedPayment } from '../../outside';
import type { Remembered } from '../../reminders';
import type { GiftcardOrder } from '../../rewards/giftcard-sales';
import type { AcceptedOrder } from '../orders/create-order';

export const chargesPath = collectionPath<Charge>('server/payments/charges');
export const chargePath = (attempt: string) => docIn(chargesPath, attempt);

/** One attempt to pay for an order or a gift card. Of all attempts under one reference, at most one is ever authorised. */
export interface Charge extends Remembered {
  attempt: string;
  /** The order's id, or the gift card's `uuid`. */
  reference: string;
  /**
   * "presented" is on its way to the bank, "challenged" waits for the customer, "pending" for the bank. Only "authorised" has moved money, and
   * "owed", which has paid for nothing: the bank has yet to give that back.
   */
  status: 'presented' | 'challenged' | 'pending' | 'authorised' | 'owed' | 'refused' | 'cancelled';
  /** What the payer is told, at first and at every repetition. */
  result?: PaymentResult;
  createdDate: Date;
  /** Missing when the attempt was called off before it arrived. */
  purchase?: Purchase;
  /** What is paid for: one of the two, kept until the charge is decided. */
  order?: AcceptedOrder;
  giftcard?: GiftcardOrder;
  pspReference?: string;
  shopperRef?: string;
  /** Returns of money that was "owed" which have failed later, by their `pspReference`. */
  failedReturns?: string[];
}

/** With `payee`, the money goes into the shop's own account. `entry` is kept only until the bank has answered. */
export interface Purchase extends Pick<CardPayment, 'cents' | 'card' | 'entry' | 'payee'> {
  shopkey: string;
  orderno: string;
  uid?: string;
  /** Staff of the shop have paid: with the card of a guest on the phone. It stays with nobody, and gives no tips. */
  byStaff?: boolean;
  email?: string;
  /** The shopper whose stored card pays. */
  storedUnder?: string;
  /** Where the payer reached the app; the invoice's pictures are there. Missing where none is sent. */
  origin?: string;
}

export type Goods = { order: AcceptedOrder; giftcard?: undefined } | { giftcard: GiftcardOrder; order?: undefined };
export type OpenCharge = Charge & { purchase: Purchase & { origin: string } } & Goods;

export const isOpen = (charge: Charge | undefined): charge is OpenCharge =>
  !!charge && ['presented', 'challenged', 'pending'].includes(charge.status);

export const chargeOf = (reader: Reader, attempt: string) => reader.get(chargePath(attempt));

export const chargesFor = async (reader: Reader, reference: string) =>
  (await reader.list({ collection: chargesPath, where: [['reference', '==', reference]] })).map(({ data }) => data);

export function book(writer: Writer, charge: Charge) {
  const { purchase, status } = charge;
  const asked = purchase && { ...purchase, entry: status === 'presented' ? purchase.entry : undefined };
  writer.set(chargePath(charge.attempt), { ...charge, purchase: asked, ...(!isOpen(charge) && { order: undefined, giftcard: undefined }) });
}

/** Whether the platform tells of what was asked for. What somebody else has paid under the same name is not ours to give back. */
export function isOfSum(asked: number | undefined, { attempt, cents }: EndedPayment) {
  const isSame = cents !== undefined && cents === asked;
  if (!isSame) console.error(`A payment of ${cents} cents has the name ${attempt}, which asks for ${asked}. It pays for nothing here.`);
  return isSame;
}

export const cancel = (writer: Writer, charge: Charge) => book(writer, { ...charge, status: 'cancelled', result: undefined });
