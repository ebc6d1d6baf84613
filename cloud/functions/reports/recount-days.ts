// A day's report is stored once and then read for good. What changes one of its sales later has the day counted anew: a void,
// a refund, or an order that is paid the day after. Here and not on the tills, as those may be offline or switched off.
import { isDeepStrictEqual } from 'node:util';
import {
  type Bill,
  billsPath,
  type CollectionPath,
  computedFields,
  dailyReportsPath,
  docIn,
  holdsCashup,
  HOUR_MS,
  monthkeyOf,
  monthlyReportsPath,
  type Order,
  ordersPath,
  plainShopkey,
  sumOf,
  toDate,
} from '#records';
import { figuresOfBill, isSale, saleOf } from '#records/figures';
import { isId } from '../../input';
import { isApprovedShop } from '../access';
import { deleteField } from '../documents';
import type { Resources, Trigger } from '../function';
import { isLeft } from '../pos/tenders/reading';

/** Older days may have several. Each change of a sale has them read, while everybody waits. */
const MOST_REPORTS = 10;
const MOST_ADJUSTS = 2000;

const hoursLater = (moment: Date, hours: number) => new Date(moment.getTime() + hours * HOUR_MS);

/** What the reports tell of an order or a bill, and by which moment they find its day. */
interface Counted {
  shopkey: string;
  at: Date;
  figures: unknown;
}

function counted(shopkey: string | undefined, at: Date | undefined, read: () => unknown): Counted | undefined {
  if (!isId(shopkey) || shopkey !== plainShopkey(shopkey) || !at) return undefined;
  try {
    const figures = read();
    return figures ? { shopkey, at, figures } : undefined;
  } catch {
    return { shopkey, at, figures: 'unreadable' };
  }
}

const recounting = <T>(collection: CollectionPath<T>, countedIn: (id: string, data: T) => Counted | undefined): Trigger<T> => ({
  collection,
  async changed({ id, before, after }, resources) {
    const [was, is] = [countedIn(id, before), countedIn(id, after)];
    if (isDeepStrictEqual(was, is)) return;
    await forgetFigures(resources, was);
    if (is && Number(is.at) !== Number(was?.at)) await forgetFigures(resources, is);
  },
  deleted: ({ id, before }, resources) => forgetFigures(resources, countedIn(id, before)),
});

export const recountOrders = recounting<Order>(ordersPath, (id, data) =>
  counted(data.detail?.shopkey, toDate(data.orderinfo?.orderdate), () => isSale(data) && saleOf({ id, data })),
);

const countedBill = (id: string, data: Bill) => {
  // Each discount is listed with the bill's orders, so these are compared by themselves: a waiter may store thousands of both.
  const { orderkeyArr, ordernoArr, ...rest } = data;
  const figures = () => {
    if (data.queued) return undefined;
    const adjusts = sumOf(data.data, part => sumOf(part.item ?? [], line => line.adjust?.length ?? 0));
    // No real bill has so many. It counts as changed each time, which is sooner done than to work it out.
    if (adjusts > MOST_ADJUSTS) return Symbol('too many');
    return [orderkeyArr, ordernoArr, figuresOfBill({ id, data: { ...rest, orderkeyArr: [], ordernoArr: [] } })];
  };
  return counted(data.shopkey, toDate(data.createdDate), figures);
};

export const recountBills: Trigger<Bill> = {
  ...recounting(billsPath, countedBill),
  /** Money that was forgotten gets its bill in the day on which it was taken. */
  created: async ({ id, after }, resources) => isLeft(id) && forgetFigures(resources, countedBill(id, after)),
};

/** Of every report that may hold the sale, and of their months. The cash-ups stay. */
async function forgetFigures({ documents }: Resources, sale: Counted | undefined) {
  if (!sale || !(await isApprovedShop(documents, sale.shopkey))) return;
  const { shopkey, at } = sale;
  const [daily, monthly] = [dailyReportsPath(shopkey), monthlyReportsPath(shopkey)];
  const near = await documents.list({
    collection: daily,
    where: [
      ['startdate', '>', hoursLater(at, -48)],
      ['startdate', '<=', hoursLater(at, 24)],
    ],
    limit: MOST_REPORTS,
  });
  // When the clocks are put back, a day has 25 hours. One that was counted in another time zone may hold its neighbours' sales.
  const isOwnDay = (start: Date) => start > hoursLater(at, -25) && start <= at;
  const days = near.filter(({ data }) => computedFields(data).length && (data.otherHours || isOwnDay(toDate(data.startdate))));
  if (!days.length) return;

  // One by one, as each may be large.
  for (const { id, data } of days) {
    // The shop's date may be that of the day before or after in the zone of this machine.
    const monthkeys = [...new Set([-24, 0, 24].map(hours => monthkeyOf(hoursLater(toDate(data.startdate), hours))))];
    await documents.transaction(async transaction => {
      const months = await transaction.list({ collection: monthly, where: [['monthkey', 'in', monthkeys]], limit: MOST_REPORTS });
      const path = docIn(daily, id);
      // A drawer may have been counted meanwhile.
      const report = await transaction.get(path);
      for (const { id } of months) transaction.delete(docIn(monthly, id));
      if (report && holdsCashup(report))
        transaction.update(path, Object.fromEntries(computedFields(report).map(field => [field, deleteField()])));
      else transaction.delete(path);
    });
  }
}
