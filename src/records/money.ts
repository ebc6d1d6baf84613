/** Dollars as whole cents, halves away from zero, so that a refund mirrors its charge. */
export function inCents(dollars: number): number {
  // 1.005 × 100 is 100.49999999999999; six decimals leave that noise behind.
  const cents = Math.round(Number(Math.abs(dollars * 100).toFixed(6)));
  return dollars < 0 && cents ? -cents : cents;
}

/** Dollars rounded to the cent; still dollars. */
export const roundToCent = (dollars: number) => inCents(dollars) / 100;

/** "4.50", "-2.00" */
export const amountText = (dollars: number | string | null | undefined) => roundToCent(Number(dollars) || 0).toFixed(2);

/** "$4.50", "-$2.00" */
export const moneyText = (dollars: number | string | null | undefined) => amountText(dollars).replace(/^-?/, sign => `${sign}$`);

/** Dollars added up in whole cents. */
export const sumOf = <T>(list: readonly T[] | null | undefined, dollars: (element: T) => number) =>
  (list ?? []).reduce((cents, element) => cents + inCents(Number(dollars(element)) || 0), 0) / 100;

/** What somebody typed, as dollars: 0 or more, with at most two decimals. Undefined for anything else. */
export function typedAmount(typed: string | number | null | undefined): number | undefined {
  const text = String(typed ?? '').trim();
  return /^(\d{1,9}(\.\d{0,2})?|\.\d{1,2})$/.test(text) ? Number(text) : undefined;
}
