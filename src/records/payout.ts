import { collectionPath } from './paths';
import type { Shop } from './shop';

/** The payment platform writes its times by its own clock. */
export const PAYOUT_ZONE = 'Europe/Amsterdam';

/** The weeks that the platform pays out, for all shops: by each one's own clock, an order would be paid out twice, or never. */
export const PAYOUT_CLOCK = { timeZoneId: 'Australia/Brisbane' };

/** `list/{shopkey}/payout/{pspReference}`: a card payment or a refund, as the payment platform reported it. Devices only read it. */
export interface PayoutEvent {
  /** "AUTHORISATION" is a payment; "REFUND", "CANCEL_OR_REFUND" and the platform's other codes are not. */
  eventCode: string;
  /** "true" as text. */
  success?: string;
  /** "2026-03-04T18:05:09.000+01:00" in `PAYOUT_ZONE`; the offset may be missing. Events are found and ordered by this text. */
  eventDate: string;
  /** In cents. */
  amount: { value: number; currency: string };
  pspReference: string;
  /** Of a refund: the `pspReference` of its payment. */
  originalReference?: string;
  /** The shop's key when the payment was keyed in by hand. */
  merchantReference?: string;
  /** The id of the payment's `Tender`. Not on older events, nor on a payment in the app. */
  tender?: string;
  /** The card's brand; with "apple" or "google" in it, a wallet. */
  paymentMethod?: string;
  /** Percent: the terminal's fee for this event. */
  feeRate?: number;
  /** The shop's rates at the time, on some older events. */
  customer_options?: Shop['customer_options'];
  /** The dots are part of the names. */
  additionalData?: {
    /** Absent, empty or "true" at a terminal. */
    'metadata.eftPay'?: string;
    /** The app's fee and the customer's, in percent: "4.5@3". */
    'metadata.rate'?: string;
    /** "refund" marks the refunds among "CANCEL_OR_REFUND". */
    'modification.action'?: string;
    /** Shared by a payment and its refunds. */
    merchantOrderReference?: string;
    issuerCountry?: string;
    /** The card's last four digits. */
    cardSummary?: string;
  };
}

export const payoutEventsPath = (shopkey: string) => collectionPath<PayoutEvent>('list', shopkey, 'payout');

/** `list/{shopkey}/payoutStatement/{id}`: a transfer from the payment platform to the shop's bank. Devices only read it. */
export interface PayoutStatement {
  data: {
    /** Date and time as text. */
    creationDate: string;
    transactionId?: string;
    /** In cents. */
    amount?: { value: number };
    /** Of three parts joined by "##", the last is the end of the account's number. */
    accountHolder?: { description?: string };
  };
}

export const payoutStatementsPath = (shopkey: string) => collectionPath<PayoutStatement>('list', shopkey, 'payoutStatement');

/** What the payment platform holds for a shop, in cents. `reserved` is on its way to the bank. */
export interface AccountBalance {
  balance: number;
  pending: number;
  reserved: number;
}
