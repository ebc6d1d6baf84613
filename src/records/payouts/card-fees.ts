// What the platform keeps of a card payment that it has taken for a shop.
import type { PayoutEvent } from '../payout';
import type { Shop } from '../shop';

/** Percent, unless the event or the shop has its own. */
const USUAL = { app: 4.5, customer: 3, terminal: 1.4, lowerTerminal: 1.2 };

export interface FeeTerms extends Pick<Shop, 'customer_options'> {
  /** The shop is one of those that pay less at the terminal. */
  hasLowerRate?: boolean;
}

export const isPaymentEvent = ({ eventCode }: PayoutEvent) => eventCode === 'AUTHORISATION';

export const isEftPos = ({ additionalData }: PayoutEvent) => (additionalData?.['metadata.eftPay'] || 'true') === 'true';

/** Percent: what the app takes, and how much of that the customer pays on top of the price. */
export function appRates({ additionalData }: PayoutEvent, { customer_options }: FeeTerms) {
  const pair = additionalData?.['metadata.rate']?.split('@').map(parseFloat);
  if (pair?.length === 2 && pair.every(Number.isFinite)) return { app: pair[0], customer: pair[1] };
  return { app: customer_options?.appFeeRate || USUAL.app, customer: customer_options?.customerFeeRate || USUAL.customer };
}

/** The terminal's fee in percent. */
export const getFeeRate = ({ feeRate }: PayoutEvent, { hasLowerRate }: FeeTerms) =>
  feeRate || (hasLowerRate ? USUAL.lowerTerminal : USUAL.terminal);

/** What the customer was charged, in percent of the price. */
export const customerFeeRaito = (event: PayoutEvent, terms: FeeTerms) => 100 + (isEftPos(event) ? 0 : appRates(event, terms).customer);

/** Dollars; `fee` includes its `gst`. The steps are the platform's own, so that the cents agree with its payouts. */
export function calcFeeX100(event: PayoutEvent, terms: FeeTerms) {
  const { app, customer } = appRates(event, terms);
  const price = event.amount.value / customerFeeRaito(event, terms);
  const mills = Math.floor((price * (isEftPos(event) ? getFeeRate(event, terms) : app - customer) * 1000) / 100);
  const rounded = Math.round(mills / 10) * 10;
  return { price, fee: rounded / 1000, gst: Math.floor(rounded / 11 / 10) / 100 };
}
