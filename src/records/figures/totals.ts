// What screen, paper and mail work out of the figures. None of it is stored.
import { type Payments, roundToCent, type SalesFigures, salesTakings, sumOf } from '..';

export const netSales = (payments: Partial<Payments>) => roundToCent(sumOf(salesTakings, name => payments[name] ?? 0));

export const discountsOf = ({ billdiscount, itemdiscount }: SalesFigures) => roundToCent(billdiscount + itemdiscount);

export const refundsOf = ({ billrefund, itemrefund }: SalesFigures) => roundToCent(billrefund + itemrefund);

/** At the counter; that of online orders is `docketsurcharge`. */
export const surchargesOf = ({ billsurcharge, itemsurcharge }: SalesFigures) => roundToCent(billsurcharge + itemsurcharge);

export const grossSales = (figures: SalesFigures) =>
  roundToCent(netSales(figures) + discountsOf(figures) + refundsOf(figures) - surchargesOf(figures) - figures.docketsurcharge);

/** Prices include a tenth on top, which is an eleventh of the whole. */
export const gstCollected = (figures: SalesFigures) => roundToCent((netSales(figures) - figures.gstfreeAmount) / 11);

export const averageBill = ({ billTotal, billCount }: SalesFigures) => (billCount ? roundToCent(billTotal / billCount) : 0);

/** Cash refunds are not taken off: they leave the drawer as cash out. */
export const cashSales = ({ todayreceived, todaychanges }: Pick<SalesFigures, 'todayreceived' | 'todaychanges'>) =>
  roundToCent(todayreceived - todaychanges);
