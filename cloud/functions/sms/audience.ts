// Whom a shop can write to. Thousands of subscribers with their orders are read here, and only numbers and times travel.
import { DAY_MS, nameOfShop, orderRecordsPath, shopPath, type Subscriber, subscribersPath, toDate } from '#records';
import { type RecentVisits, type Spending, type SubscriberList, VISIT_DAYS, type Visitor } from '#records/campaign';
import { isApprovedShop, requireTill } from '../access';
import type { Reader } from '../documents';
import type { CloudFunction } from '../function';
import { webOriginOf } from '../web-origin';
import { headingBy } from './send-campaign';

const MOST_IN_ALL_SUBSCRIBERS = 1000;
/** Subscribers who are read at once; other requests get their turn in between. */
const PAGE = 200;

export const smsSubscribers: CloudFunction = {
  async call(input, context): Promise<SubscriberList> {
    const shopkey = input.id('shopkey');
    await requireTill(context, shopkey);
    const collection = subscribersPath(shopkey);
    const isOn = ['subscribeStatus', '==', true] as const;
    // Anybody can sign up made-up numbers at a table. Whoever has ordered or queued here comes first, or those would take their places.
    const visited = Object.keys(lastVisits).map(field => {
      const visit = field as keyof typeof lastVisits;
      return context.documents.list({
        collection,
        where: [isOn, [visit, '>=', new Date(0)]],
        orderBy: [[visit, 'desc']],
        limit: MOST_IN_ALL_SUBSCRIBERS,
      });
    });
    const found = await Promise.all([...visited, context.documents.list({ collection, where: [isOn], limit: MOST_IN_ALL_SUBSCRIBERS })]);
    const contacts = [...new Set(found.flat().flatMap(({ data }) => data.contact || []))].slice(0, MOST_IN_ALL_SUBSCRIBERS);
    const shop = await context.documents.get(shopPath(shopkey));
    return { contacts, webOrigin: webOriginOf(context), heading: headingBy(context.sms, nameOfShop(shop ?? {})) };
  },
};

export const smsVisits: CloudFunction = {
  async call(input, context): Promise<RecentVisits> {
    const shopkey = input.id('shopkey');
    await requireTill(context, shopkey);
    const { documents, now } = context;
    // A day more, since the earliest date that can be chosen counts from its midnight.
    const since = new Date(now.getTime() - (VISIT_DAYS + 1) * DAY_MS);
    const visits: RecentVisits = { extractOrderSubscriberData: [], extractOrderRecordData: [], extractWaitingSubscriberData: [] };
    // It sends no campaigns yet, and anybody could have filled the records of a shop of his own.
    if (!(await isApprovedShop(documents, shopkey))) return visits;

    for await (const page of visitorsSince(documents, shopkey, 'waitingList.waitinglistLastVisitDate', since)) {
      visits.extractWaitingSubscriberData.push(...page.map(({ visitor }) => visitor));
    }
    for await (const page of visitorsSince(documents, shopkey, 'tableOrder.tableOrderLastVisitDate', since)) {
      const spendings = await Promise.all(page.map(({ id, visitor }) => spendingSince(documents, shopkey, id, visitor, since)));
      visits.extractOrderSubscriberData.push(...page.map(({ visitor }) => visitor));
      visits.extractOrderRecordData.push(...spendings.flat());
    }
    return visits;
  },
};

const lastVisits = {
  'waitingList.waitinglistLastVisitDate': ({ waitingList }: Subscriber) => waitingList?.waitinglistLastVisitDate,
  'tableOrder.tableOrderLastVisitDate': ({ tableOrder }: Subscriber) => tableOrder?.tableOrderLastVisitDate,
};

/** Page by page, the latest first. A cursor's date has lost its microseconds, so a page takes in the whole of its last millisecond. */
async function* visitorsSince(
  reader: Reader,
  shopkey: string,
  field: keyof typeof lastVisits,
  since: Date,
): AsyncGenerator<{ id: string; visitor: Visitor }[], void, void> {
  const read = async (from: Date, before: Date | undefined, limit?: number) => {
    const found = await reader.list({
      collection: subscribersPath(shopkey),
      where: [['subscribeStatus', '==', true], [field, '>=', from], ...(before ? [[field, '<', before] as const] : [])],
      orderBy: [[field, 'desc']],
      limit,
    });
    return found.map(({ id, data }) => ({ id, visitor: { contact: data.contact, lastVisit: Number(toDate(lastVisits[field](data))) } }));
  };
  for (let before: Date | undefined; ;) {
    const page = await read(since, before, PAGE);
    if (page.length < PAGE) return yield page;
    const last = page[PAGE - 1].visitor.lastVisit;
    before = new Date(last);
    yield [...page.filter(({ visitor }) => visitor.lastVisit > last), ...(await read(before, new Date(last + 1)))];
  }
}

async function spendingSince(reader: Reader, shopkey: string, id: string, { contact }: Visitor, since: Date): Promise<Spending[]> {
  const records = await reader.list({
    collection: orderRecordsPath(shopkey, id),
    where: [['orderDate', '>=', since]],
    orderBy: [['orderDate', 'desc']],
  });
  return records.map(({ data }) => ({ contact, orderDate: toDate(data.orderDate).getTime(), amount: Number(data.amount) || 0 }));
}
