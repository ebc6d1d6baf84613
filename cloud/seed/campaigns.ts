/*
 * Makes up subscribers with their visits and orders, and then campaigns that are addressed to
 * them. All of it is worked out from a subscriber's place in the list, so apart from the dates a
 * new run gives the same people. The subscribers come first, because the campaigns take their
 * recipients from the numbers that seedSubscribers returns.
 */
import { type AppCounters, dateAfter, dateIn, DAY_MS, momentOf, type Shop, sumOf, withZone } from '#records';
import { ALL_SUBSCRIBERS, FIRST_SMS_SETTING, optOutLine, recipientsAndCost } from '#records/campaign';
import type { Documents, Writer } from '../firestore/documents';
import { restaurant } from './seeding';

/**
 * Counts subscribers, not writes. Each makes one to three writes, so a batch has about 200.
 */
const AT_ONCE = 100;
const AMOUNTS = [18.5, 30, 42, 64.9, 27, 100, 12, 155];

const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS);
/**
 * Adding to 70,000,000 keeps eight digits after the prefix: place 7 gives +61470000007.
 */
const contactOf = (at: number) => `+614${String(70_000_000 + at)}`;
/**
 * Places 24, 49, 74 and so on have opted out. Of 1000 that is 40, which leaves 960 numbers.
 */
const hasOptedOut = (at: number) => at % 25 === 24;

/** Of those with visits in the last 120 days, two in three have ordered and one in two has queued. Gives the subscribed numbers. */
export function seedSubscribers(documents: Documents, shopkey: string, count: number): string[] {
  // Subscriber numbers go on from the stored counter, or start at 1 if there is none. The new
  // count is stored after the batches.
  const counter = documents.get<AppCounters>('app/common')?.subscribeNo ?? 0;
  const places = Array.from({ length: count }, (_, at) => at);
  for (let first = 0; first < count; first += AT_ONCE) {
    documents.batch(batch => places.slice(first, first + AT_ONCE).forEach(at => addSubscriber(batch, shopkey, at, counter + 1 + at)));
  }
  documents.merge('app/common', { subscribeNo: counter + count });
  return places.filter(at => !hasOptedOut(at)).map(contactOf);
}

function addSubscriber(batch: Writer, shopkey: string, at: number, subscribeNo: number) {
  const path = `list/${shopkey}/subscriber/guest${at}`;
  // Spreads the last visits over 120 days: for place 20, 140.26 leaves 20.26 days.
  const days = (at * 7.013) % 120;
  const lastVisitDate = daysAgo(days);
  // None, one or two orders, the newest first and 12 days apart. Place 20 has two, of 27 and 100,
  // so its total is 127 and its average 63.5.
  const orders = Array.from({ length: at % 3 }, (_, back) => ({
    orderDate: daysAgo(days + back * 12),
    amount: AMOUNTS[(at + back) % AMOUNTS.length],
  }));
  const totalAmount = sumOf(orders, ({ amount }) => amount);
  // The last order in the list is the oldest, so a subscriber dates from it. Without orders, the
  // visit counts.
  const createdDate = orders.at(-1)?.orderDate ?? lastVisitDate;
  // The number is written in base 32, so 33 becomes "11". Without orders, tableOrder is left out,
  // which also avoids a division by zero.
  batch.set(path, {
    shopkey,
    contact: contactOf(at),
    sbid: subscribeNo.toString(32),
    subscribeStatus: !hasOptedOut(at),
    createdDate,
    lastVisitDate,
    ...(orders.length && {
      tableOrder: {
        tableOrderCount: orders.length,
        totalAmount,
        averageAmount: totalAmount / orders.length,
        tableOrderCreatedDate: createdDate,
        tableOrderLastVisitDate: lastVisitDate,
      },
    }),
    ...(at % 2 === 0 && {
      waitingList: { adults: 2, childs: 0, infants: 0, infantchair: false, waitinglistCount: 1, waitinglistLastVisitDate: lastVisitDate },
    }),
  });
  orders.forEach((order, back) => batch.set(`${path}/orderRecord/${back}`, { ...order, type: 'dinein' }));
}

/** The example restaurant's thousand subscribers, and a campaign in each state. Too much for every test, so only a first start has them. */
export function seedCampaigns(documents: Documents, webOrigin: string) {
  const { key, name } = restaurant;
  const contacts = seedSubscribers(documents, key, 1000);
  const shop = withZone(documents.get<Shop>(`list/${key}`) ?? {});
  const campaign = (text: string, recipients: number, days: number) => {
    // The opt-out line is added before the cost is worked out, so that the cost is for the whole
    // text.
    const message = text + optOutLine(webOrigin);
    return {
      ...recipientsAndCost({ [ALL_SUBSCRIBERS]: { contacts: contacts.slice(0, recipients) } }, message),
      from: name,
      message,
      timeToSendType: 'sendNow',
      show: true,
      createdDate: daysAgo(days),
      lastModifiedDate: daysAgo(days),
    };
  };
  const sent = campaign(`${name}: the courtyard is open again. Show this message for a free coffee with lunch.`, 400, 6);
  // Five days from today at 11:00, both by the shop's own time zone.
  const reservedDate = momentOf(shop, `${dateAfter(dateIn(shop, new Date()), 5)}T11:00`);

  documents.batch(batch => {
    batch.update(`list/${key}`, { 'testfeature.smsMarketing': true });
    batch.set(`list/${key}/smslist/courtyard`, { ...sent, state: 'confirmed', confirmedDate: sent.createdDate });
    batch.set(`list/${key}/smslist/new-menu`, { ...campaign(`${name}: our new menu is here.`, 960, 2), state: 'saved' });
    // The later fields replace those of the draft, so sendLater wins over sendNow.
    batch.set(`list/${key}/smslist/desserts`, {
      ...campaign(`${name}: two desserts for the price of one, tonight only.`, 120, 1),
      state: 'reserved',
      timeToSendType: 'sendLater',
      confirmedDate: daysAgo(1),
      reservedDate,
    });
    // Only the confirmed campaign counts here; the saved and the reserved one have spent nothing
    // yet.
    const totals = { totalSent: sent.totalRecipient, expenseUntilNow: Number(sent.estimatedSMSExpense) };
    batch.set(`list/${key}/info/smsSetting`, { ...FIRST_SMS_SETTING, ...totals });
  });
}
