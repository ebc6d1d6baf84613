import { CURRENCY } from '../payment';

// The nexo messages between a till and a terminal of the payment platform, as far as they are used. Amounts are dollars.

export const TERMINAL_PATH = '/live/payment/terminal/management';
export const refundPath = (reference: string) => `/live/payment/${encodeURIComponent(reference)}/refund`;

export interface MessageHeader {
  ProtocolVersion: '3.0';
  MessageClass: 'Service';
  MessageCategory: 'Payment' | 'Abort' | 'Reversal';
  MessageType: 'Request';
  /** The shop's store name. */
  SaleID: string | null;
  /** Names this request. */
  ServiceID: string;
  /** The terminal. */
  POIID: string | null;
}

interface TransactionId {
  TransactionID: string;
  TimeStamp: string;
}

export interface SaleData {
  SaleTransactionID: TransactionId;
  /** Pairs of key=value, joined by "&". */
  SaleToAcquirerData: string;
  SaleReferenceID?: string | null;
  OperatorID?: string;
  ShiftNumber?: string;
}

export interface TerminalRequest {
  SaleToPOIRequest: {
    MessageHeader: MessageHeader;
    PaymentRequest?: { SaleData: SaleData; PaymentTransaction: { AmountsReq: { Currency: string; RequestedAmount: number } } };
    AbortRequest?: { AbortReason: 'MerchantAbort'; MessageReference: Pick<MessageHeader, 'MessageCategory' | 'SaleID' | 'ServiceID'> };
    ReversalRequest?: {
      OriginalPOITransaction: { POITransactionID: Partial<TransactionId> };
      ReversalReason: 'MerchantCancel';
      /** Without it, the whole payment goes back. */
      ReversedAmount?: number;
      SaleData?: SaleData;
    };
  };
}

/** What a till tells of a purchase beside the message, so that its payment can be written down without the till. */
export interface Taking {
  /** The ids of its orders. */
  orders: string[];
  /** The `key` of the sub-bill. */
  part?: string;
  overamount?: number;
  surchargeAmount: number;
}

/** URL-encoded "key=…&name=…&value=…". */
export interface ReceiptLine {
  Text: string;
}

/** How a payment or a reversal ended. Any part may be missing. */
export interface TerminalOutcome {
  /** "Success" or "Failure"; the reason is URL-encoded. */
  Response?: { Result?: string; AdditionalResponse?: string };
  POIData?: { POITransactionID?: TransactionId };
  /** The merchant's copy, then the customer's. */
  PaymentReceipt?: { OutputContent?: { OutputText?: ReceiptLine[] } }[];
  SaleData?: { SaleReferenceID?: string | null };
  PaymentResult?: {
    AcquirerTransactionID?: string;
    AmountsResp?: { AuthorizedAmount?: number };
    PaymentInstrumentData?: { CardData?: { PaymentBrand?: string; MaskedPan?: string } };
    PaymentAcquirerData?: { AcquirerPOIID?: string };
  };
}

export interface TerminalAnswer {
  SaleToPOIResponse?: { PaymentResponse?: TerminalOutcome; ReversalResponse?: TerminalOutcome };
}

/** What the functions know of a request: nothing when it never reached them or failed there, no `answer` while the terminal has given none. */
export type RequestStatus = { answer?: TerminalAnswer } | null;

/** A refund in the functions' books, under the name that its till gave it. */
export interface MadeRefund {
  name: string;
  cents: number;
}

/** Gives back an online payment, or a part of it. Values are cents. */
export interface RefundRequest {
  merchantAccount: string;
  amount: { value: number; currency: string };
  /** Names this refund. */
  reference: string;
  splits: {
    amount: RefundRequest['amount'];
    type: 'BalanceAccount' | 'Commission';
    account?: string;
    reference: string;
    description: string;
  }[];
}

/** Which balance bears a refund. With `refundBlock`, a reversal names none. */
export interface Balance {
  account?: string;
  refundBlock?: boolean;
}

export const pairs = (values: Record<string, string | number | null | undefined>) =>
  Object.entries(values)
    .map(([key, value]) => `${key}=${value ?? null}`)
    .join('&');

/** Who bears a partial reversal. The functions pass on no other text than this. */
export const splitText = (cents: number, { account = '', refundBlock }: Balance, references = ['', '']) =>
  pairs({
    currency: CURRENCY,
    ...(!refundBlock && {
      'split.api': 1,
      'split.nrOfItems': 2,
      'split.totalAmount': cents,
      'split.currencyCode': CURRENCY,
      'split.item1.amount': cents,
      'split.item1.type': 'BalanceAccount',
      'split.item1.account': account,
      'split.item1.reference': references[0],
      'split.item1.description': 'POSRefund_balanceAcc',
      'split.item2.amount': 0,
      'split.item2.type': 'Commission',
      'split.item2.reference': references[1],
      'split.item2.description': 'POSRefund_commission',
    }),
  });

export const outcomeOf = (answer: TerminalAnswer | undefined) =>
  answer?.SaleToPOIResponse?.PaymentResponse ?? answer?.SaleToPOIResponse?.ReversalResponse;

export const isApproved = (outcome: TerminalOutcome | undefined) => outcome?.Response?.Result === 'Success';

export const declined = (reason: string): TerminalOutcome => ({
  Response: { Result: 'Failure', AdditionalResponse: encodeURIComponent(`refusalReason=${reason}&store=`) },
});
