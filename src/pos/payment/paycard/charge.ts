import { inCents, type PayResponse, roundToCent } from '#records';
import type { Charge } from '#records/tenders';

export const MOST_AMOUNT = 999_999.99;

const getSurchargeAmount = (amount: number, rate: number | null | undefined) =>
  rate && rate > 0 ? Math.round((inCents(amount) * inCents(rate)) / 10_000) / 100 : 0;

/** The fee comes on top, until the amount entered more than covers it. `included` is staff's own choice. */
export function chargeFor(entered: number, due: number, rate: number | null | undefined, included?: boolean) {
  const surchargeAmount = getSurchargeAmount(entered, rate);
  const over = roundToCent(entered - due - surchargeAmount);
  const cardFeeIncluded = included ?? over > 0;
  const charge: Charge = {
    amount: roundToCent(entered + (cardFeeIncluded ? 0 : surchargeAmount)),
    overamount: over > 0 ? over : undefined,
    surchargeAmount,
  };
  return { charge, cardFeeIncluded, coversFee: over >= 0 };
}

/** The next multiple of ten, or from one five more. */
export const nextRoundAmount = (amount: number) => (inCents(amount) % 1000 ? Math.ceil(amount / 10) * 10 : amount + 5);

/** With the tip and the surcharge that the customer added on the terminal itself. */
export function withTerminalsExtras(charge: Charge, { tipAmount, surchargeAmount }: PayResponse): Charge {
  const [tip, surcharge] = [(Number(tipAmount) || 0) / 100, Number(surchargeAmount) || 0];
  return {
    amount: roundToCent(charge.amount + tip + surcharge),
    overamount: roundToCent((charge.overamount ?? 0) + tip) || undefined,
    surchargeAmount: roundToCent(charge.surchargeAmount + surcharge),
  };
}
