/** The figures of the sales report that add up what was taken, in its order. */
export const takings = {
  todayCredit: { label: 'Card', isSale: true },
  todayCash: { label: 'Cash', isSale: true },
  todayOnline: { label: 'App Paid', isSale: true },
  /** Online payments that have no bill, less their refunds. */
  todayapppay: { label: 'App Paid*', isSale: true },
  /** The money came in when the card was sold. */
  todayGiftCard: { label: 'Gift Card', isSale: false },
};

export type Takings = keyof typeof takings;
export type Payments = Record<Takings, number>;

export const allTakings = Object.keys(takings) as Takings[];
/** They make up the net sales. */
export const salesTakings = allTakings.filter(name => takings[name].isSale);
