import type { PaymentResult, TestCard } from '#records/payment';
import type { Documents, Writer } from '../../../firestore/documents';
import type { AcceptedOrder } from '../orders/create-order';

const CHARGES = 'server/payments/charges';

/** All that is ever kept of a card. */
export interface Card {
  /** "scheme", "applepay" or "googlepay". */
  type: string;
  testCard: TestCard;
  lastFour: string;
  expiryMonth: string;
  expiryYear: string;
}

/** One attempt to pay for an order. Of all attempts under one reference, at most one is ever authorised. */
export interface Charge {
  attempt: string;
  /** The order's id. */
  reference: string;
  /** "challenged" waits for the customer, "pending" for the bank. Only "authorised" has moved money. */
  status: 'challenged' | 'pending' | 'authorised' | 'refused' | 'cancelled';
  /** What the payer is told, at first and at every repetition. */
  result?: PaymentResult;
  createdDate: Date;
  /** Missing when the attempt was called off before it arrived. */
  purchase?: Purchase;
  /** Kept until the charge is decided. */
  order?: AcceptedOrder;
  pspReference?: string;
  shopperRef?: string;
}

export interface Purchase {
  shopkey: string;
  orderno: string;
  cents: number;
  card: Card;
  uid?: string;
  email?: string;
  /** The shopper whose stored card pays. */
  storedUnder?: string;
  /** Where the payer reached the app; the invoice's pictures are there. */
  origin: string;
}

export type OpenCharge = Charge & Required<Pick<Charge, 'purchase' | 'order'>>;

export const isOpen = (charge: Charge | undefined): charge is OpenCharge => charge?.status === 'challenged' || charge?.status === 'pending';

export const chargeOf = (documents: Documents, attempt: string) => documents.get<Charge>(`${CHARGES}/${attempt}`);

export const chargesFor = (documents: Documents, reference: string) =>
  documents.list<Charge>({ collection: CHARGES, where: [['reference', '==', reference]] }).map(({ data }) => data);

export const latestCharges = (documents: Documents, limit: number) =>
  documents.list<Charge>({ collection: CHARGES, orderBy: [['createdDate', 'desc']], limit }).map(({ data }) => data);

export function book(writer: Writer, charge: Charge) {
  writer.set(`${CHARGES}/${charge.attempt}`, isOpen(charge) ? charge : { ...charge, order: undefined });
}

export const cancel = (writer: Writer, charge: Charge) => book(writer, { ...charge, status: 'cancelled', result: undefined });

export const refuse = (writer: Writer, charge: Charge, refusalReason?: string) =>
  book(writer, { ...charge, status: 'refused', result: { resultCode: 'Refused', refusalReason } });
