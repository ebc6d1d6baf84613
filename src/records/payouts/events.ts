// What the payment platform's events come to for the shop. All amounts are cents.
import { inCents } from '../money';
import type { PayoutEvent } from '../payout';
import { appRates, customerFeeRaito, type FeeTerms, getFeeRate, isEftPos, isPaymentEvent } from './card-fees';

type PayType = 'eftpos' | 'manual' | 'appPay';

/** A payment, or with negative amounts a refund. */
export interface SettledEvent {
  event: PayoutEvent;
  txType: 'AUTHORISATION' | 'REFUND';
  /** What the customer paid, that without the customer's fee, and what the shop gets. */
  amount: number;
  base: number;
  payout: number;
}

const signs: Record<string, string> = { AUD: 'A$', SGD: 'S$', EUR: '€', GBP: '£', JPY: '¥', KRW: '₩' };

export const currencyFormat = (code: string | undefined) => signs[code ?? ''] ?? '$';

export const payTypeIdentifier = (event: PayoutEvent, shopkey: string): PayType =>
  !isEftPos(event) ? 'appPay' : event.merchantReference === shopkey ? 'manual' : 'eftpos';

export const isSuccessful = ({ success, amount }: PayoutEvent) => success === 'true' && Number.isFinite(amount?.value);

const isRefund = ({ eventCode, additionalData }: PayoutEvent) =>
  eventCode === 'REFUND' || (eventCode === 'CANCEL_OR_REFUND' && additionalData?.['modification.action'] === 'refund');

const wholeCents = (cents: number) => inCents(cents / 100);

/** The fee as a payout bears it. The steps of rounding are the platform's own. */
function payoutFee(event: PayoutEvent, terms: FeeTerms): number {
  const { app, customer } = appRates(event, terms);
  const base = inCents((event.amount.value * 100) / customerFeeRaito(event, terms)) / 100;
  const thousandths = Number((base * (isEftPos(event) ? getFeeRate(event, terms) : app - customer) * 10).toFixed(6));
  return Math.round(Math.round(thousandths) / 1000) + (isEftPos(event) && thousandths % 1000 === 496 ? 1 : 0);
}

function settledPayment(event: PayoutEvent, terms: FeeTerms): SettledEvent {
  const amount = event.amount.value;
  const { app, customer } = appRates(event, terms);
  const base = wholeCents((amount * 100) / customerFeeRaito(event, { customer_options: event.customer_options ?? terms.customer_options }));
  const payout = isEftPos(event) ? amount - payoutFee(event, terms) : wholeCents((amount * (100 - (app - customer))) / (100 + customer));
  return { event, txType: 'AUTHORISATION', amount, base, payout };
}

/** The fee comes back with a whole refund at the terminal, and with one whose payment is not on record. */
function settledRefund(event: PayoutEvent, terms: FeeTerms, payment: PayoutEvent | undefined): SettledEvent {
  const amount = -event.amount.value;
  const returnsFee = !payment || (isEftPos(event) && payment.amount?.value === event.amount.value);
  const base = (amount * 100) / customerFeeRaito(event, terms);
  return { event, txType: 'REFUND', amount, base, payout: amount + (returnsFee ? payoutFee(event, terms) : 0) };
}

/** The successful payments and refunds among the events. `find` reads a refund's payment when it is not one of them. */
export function settle(events: PayoutEvent[], terms: FeeTerms, find: (pspReference: string) => Promise<PayoutEvent | undefined>) {
  const known = new Map(events.map(event => [event.pspReference, event]));
  const paymentOf = ({ originalReference: reference }: PayoutEvent) => (reference ? (known.get(reference) ?? find(reference)) : undefined);
  return Promise.all(
    events
      .filter(event => isSuccessful(event) && (isPaymentEvent(event) || isRefund(event)))
      .map(async event => (isRefund(event) ? settledRefund(event, terms, await paymentOf(event)) : settledPayment(event, terms))),
  );
}

export const netPayout = (events: SettledEvent[]) => events.reduce((cents, { payout }) => cents + payout, 0);
