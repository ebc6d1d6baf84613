import type { Database, Doc } from '#platform';
import {
  type BusinessDay,
  type CashInOut,
  cashinoutPath,
  roundToCent,
  type SalesFigures,
  sumOf,
  type Tender,
  tendersPath,
  toDate,
} from '#records';
import { cashSales } from '#records/figures';

/** A business day's entries, oldest first, and behind them the cash that is on no bill yet: it lies in the drawer too. */
export async function getCashinout(db: Database, shopkey: string, day: BusinessDay, options?: { serverOnly: boolean }) {
  const [entries, unbilled] = await Promise.all([
    db.list(
      {
        collection: cashinoutPath(shopkey),
        where: [
          ['createdDate', '>=', day.start],
          ['createdDate', '<', day.end],
        ],
        orderBy: ['createdDate'],
      },
      options,
    ),
    unbilledCash(db, shopkey, day).catch(error => {
      console.warn('Cash on open bills is not counted.', error);
      return [];
    }),
  ]);
  return [...entries, ...unbilled];
}

/** What is forgotten has a bill of its own, and an order that was placed half paid has one that shows all its payments. */
async function unbilledCash(db: Database, shopkey: string, { start, end }: BusinessDay): Promise<Doc<CashInOut>[]> {
  const free = await db.list({ collection: tendersPath(shopkey), where: [['bill', '==', null]] });
  const ofDay = free.filter(
    ({ data: { takenAt, forgotten, off } }) => !forgotten && !off && toDate(takenAt) >= start && toDate(takenAt) < end,
  );
  if (!ofDay.length) return [];
  const { billsOfOrders } = await import('#records/bills');
  const entries = ofDay.map(async ({ id, data }) => {
    const cashin = cashOf(data);
    const bills = cashin ? await db.list(billsOfOrders(shopkey, data.orders)).catch(() => []) : [];
    const isOnBill = bills.some(bill => bill.data.data?.some(({ paid }) => paid?.some(({ tender }) => tender === id)));
    return cashin && !isOnBill ? [{ id, data: { createdDate: data.takenAt, cashin, reason: 'Paid, not completed', unbilled: true } }] : [];
  });
  return (await Promise.all(entries)).flat();
}

/** Less its change. Of a tip only what was given back, as on a bill: that is in the cash list. */
function cashOf({ entries, change = {}, refunds = {} }: Tender) {
  const takenAs = (isTip: boolean) =>
    sumOf(entries, ({ type, tip, received, change = 0 }) => (type === 'Cash' && !!tip === isTip ? received - change : 0));
  const own = takenAs(false) - sumOf(Object.values(change), Number);
  const back = sumOf(Object.values(refunds), ({ amount }) => amount);
  return roundToCent(Math.max(own, Math.min(own + takenAs(true), back)));
}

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
