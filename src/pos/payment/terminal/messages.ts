/*
 * Builds the bodies of terminal purchases, aborts and reversals and of online refunds, but sends
 * none of them. The terminal messages share `headerOf`, which gives each its own `ServiceID`.
 * `PaymentServer` uses that ID to fetch a lost answer, and an abort uses it to name the purchase
 * it means, so the request that was sent has to be kept.
 */
import { inCents, type PayResponse, uuid } from '#records';
import { CURRENCY } from '#records/payment';
import { type Balance, type MessageHeader, pairs, type RefundRequest, splitText, type TerminalRequest } from '#records/terminal';

/** The shop's store and this device's terminal at the payment platform. */
export type Terminal = Pick<MessageHeader, 'SaleID' | 'POIID'>;

export interface Purchase {
  /**
   * Goes into `RequestedAmount` as it is, without the conversion to cents that an online refund
   * gets.
   */
  amount: number;
  shopkey: string;
  /** The docket's, joined by ","; an order that is paid first has none. */
  orderkey?: string;
  billkey: string;
  /** The till prints the customer's receipt. */
  printsReceipt?: boolean;
  device: { appver?: string; OS_MODEL?: string; OS_VER?: string };
}

const SERVICE_ID_SIGNS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';

/**
 * Draws a new `ServiceID` at every call: six random numbers, each reduced to an index into the 62
 * signs, so 64 gives index 2, "C". Building a request again therefore makes a different one, for
 * which no earlier answer can be found.
 */
const headerOf = (MessageCategory: MessageHeader['MessageCategory'], { SaleID, POIID }: Terminal): MessageHeader => ({
  ProtocolVersion: '3.0',
  MessageClass: 'Service',
  MessageCategory,
  MessageType: 'Request',
  SaleID,
  ServiceID: Array.from(crypto.getRandomValues(new Uint32Array(6)), drawn => SERVICE_ID_SIGNS[drawn % SERVICE_ID_SIGNS.length]).join(''),
  POIID,
});

/**
 * Both values come from one instant: the start of 1970 in UTC would give "0" and
 * "1970-01-01T00:00:00.000Z".
 */
const transactionAt = (now: Date) => ({ TransactionID: String(now.getTime()), TimeStamp: now.toISOString() });

/**
 * With `orderkey` "k1,k2" the sale reference keeps the whole text, while the metadata gets just
 * "k1". Without one, the reference is null.
 */
export function purchaseRequest(terminal: Terminal, purchase: Purchase, now: Date): TerminalRequest {
  const { amount, shopkey, orderkey, billkey, printsReceipt, device } = purchase;
  const SaleToAcquirerData = pairs({
    'applicationInfo.externalPlatform.name': 'SERVORA_POS',
    'applicationInfo.externalPlatfom.version': '1.0.0',
    'applicationInfo.externalPlatform.integrator': 'KESTOVA',
    'applicationInfo.merchantApplication.name': 'SERVORA',
    'applicationInfo.merchantApplication.version': device.appver,
    'applicationInfo.merchantDevice.os': device.OS_MODEL,
    'applicationInfo.merchantDevice.osVersion': device.OS_VER,
    tenderOption: printsReceipt ? 'ReceiptHandler' : '',
    store: terminal.SaleID,
    'metadata.shopkey': shopkey,
    'metadata.firstorderkey': orderkey?.split(',')[0],
    'metadata.billkey': billkey,
    'metadata.eftPay': 'true',
  });
  const sale = { SaleTransactionID: transactionAt(now), SaleReferenceID: orderkey ?? null, SaleToAcquirerData };
  return {
    SaleToPOIRequest: {
      MessageHeader: headerOf('Payment', terminal),
      PaymentRequest: {
        SaleData: { ...sale, OperatorID: 'COUNTER_01', ShiftNumber: '1' },
        PaymentTransaction: { AmountsReq: { Currency: CURRENCY, RequestedAmount: amount } },
      },
    },
  };
}

/**
 * The running header doubles as the `Terminal`, so the abort goes to the same device. It has a
 * `ServiceID` of its own; the purchase's stands in `MessageReference`.
 */
export function abortRequest({ SaleToPOIRequest: { MessageHeader: running } }: TerminalRequest): TerminalRequest {
  const MessageReference = { MessageCategory: running.MessageCategory, SaleID: running.SaleID, ServiceID: running.ServiceID };
  return {
    SaleToPOIRequest: { AbortRequest: { AbortReason: 'MerchantAbort', MessageReference }, MessageHeader: headerOf('Abort', running) },
  };
}

export function reversalRequest(terminal: Terminal, paid: PayResponse, amount: number, balance: Balance, now: Date): TerminalRequest {
  // Compared as cents after `Number`, so "12.50" paid and 12.5 to return count as the full sum. A
  // full reversal names no amount and leaves `balance` and `now` unused; a partial one adds the
  // amount and its split.
  const isPartial = inCents(amount) !== inCents(Number(paid.transactionAmount));
  return {
    SaleToPOIRequest: {
      ReversalRequest: {
        OriginalPOITransaction: { POITransactionID: { TransactionID: paid.transactionId, TimeStamp: paid.TimeStamp } },
        ReversalReason: 'MerchantCancel',
        ...(isPartial && {
          ReversedAmount: amount,
          SaleData: { SaleToAcquirerData: splitText(inCents(amount), balance, [uuid(), uuid()]), SaleTransactionID: transactionAt(now) },
        }),
      },
      MessageHeader: headerOf('Reversal', terminal),
    },
  };
}

/**
 * The splits must add up to the amount: 12.5 dollars give 1250 for the account and 0 as
 * commission. Each call draws a new `reference`, so a repeat has to send the same request object,
 * or it counts as another refund.
 */
export function onlineRefundRequest(merchantAccount: string, dollars: number, { account }: Balance): RefundRequest {
  const amount = { value: inCents(dollars), currency: CURRENCY };
  return {
    merchantAccount,
    amount,
    reference: uuid(),
    splits: [
      { amount, type: 'BalanceAccount', account, reference: uuid(), description: 'POSRefund_balanceAcc' },
      { amount: { ...amount, value: 0 }, type: 'Commission', reference: uuid(), description: 'POSRefund_commission' },
    ],
  };
}
