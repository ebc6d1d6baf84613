/** Between these two lie the shares of `tipChoices`. */
export const TipType = { none: 0, typed: 6 } as const;

/** A tip as it was chosen. A share's `amount` is dollars, not rounded. */
export interface TipRecord {
  type: number;
  amount: number | null;
  paid: boolean | null;
}

export const noTip: TipRecord = { type: TipType.none, amount: null, paid: null };

/** The shares of an order's total that are offered. */
export const tipChoices = (ordertotal: number) =>
  [5, 10, 15, 20, 30].map((percent, at) => ({ type: at + 1, percent, amount: Number(((ordertotal * percent) / 100).toFixed(6)) }));

/** What reaches the driver: the tip less the card's 2.3 per cent and 30 cents. */
export const netTip = (amount: number) => Math.max(amount * 0.977 - 0.3, 0);
