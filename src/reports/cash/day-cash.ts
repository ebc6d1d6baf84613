import type { Database, Doc } from '#platform';
import { type BusinessDay, type CashInOut, cashinoutPath, roundToCent, type SalesFigures, sumOf } from '#records';
import { cashSales } from '#records/figures';

/** A business day's entries, oldest first. */
export const getCashinout = (db: Database, shopkey: string, { start, end }: BusinessDay, options?: { serverOnly: boolean }) =>
  db.list(
    {
      collection: cashinoutPath(shopkey),
      where: [
        ['createdDate', '>=', start],
        ['createdDate', '<', end],
      ],
      orderBy: ['createdDate'],
    },
    options,
  );

export type DayCash = ReturnType<typeof dayCashOf>;

/** What was put into the drawer and taken out of it, apart from sales. Of several starting cashes the latest counts. */
export function dayCashOf(entries: Doc<CashInOut>[]) {
  const startmoney = entries.findLast(({ data }) => data.startingcash && Number(data.cashin));
  const cashinOf = ({ data }: Doc<CashInOut>) => (data.startingcash ? 0 : Number(data.cashin));
  const cashoutOf = ({ data }: Doc<CashInOut>) => Number(data.cashout);
  return {
    startmoney,
    startingcash: Number(startmoney?.data.cashin ?? 0),
    cashinoutList: entries.filter(entry => cashinOf(entry) || cashoutOf(entry)),
    totalCashin: sumOf(entries, cashinOf),
    totalCashout: sumOf(entries, cashoutOf),
  };
}

/** What the drawer should hold. */
export const cashExpected = (cash: DayCash, figures: Pick<SalesFigures, 'todayreceived' | 'todaychanges'>) =>
  roundToCent(cash.startingcash + cash.totalCashin - cash.totalCashout + cashSales(figures));
