// What the summary reads. Only the server answers: the device's copy of a period is never whole.
import { type Database, type Doc, environment } from '#platform';
import {
  bookingsPath,
  type Condition,
  deliveriesPath,
  docIn,
  gcLogPath,
  isDocumentId,
  type Order,
  type OrderRefund,
  orderRefundsPath,
  ordersPath,
  payoutEventsPath,
  payoutStatementsPath,
  type Query,
  type Shop,
  sumOf,
  toDate,
} from '#records';
import { eventsOfDay, isSuccessful, payTypeIdentifier, settle } from '#records/payouts';
import { dateText } from '#ui/date-text';
import { giftcardOrder, orderRecords, PAID_ONLINE, payableFor } from './rules/earnings';
import { beforeRefund, emptiesDelivery, refundRecord } from './rules/refunds';
import { statementOf } from './rules/payments';
import { momentsOf, type PayoutPeriod } from './rules/periods';

export const EVERYBODY = Symbol('everybody');
/** A shop's key or a driver's uid. Nothing is read for nobody. */
export type Whose = string | typeof EVERYBODY | undefined;

const STATEMENTS_SHOWN = 70;

const fetchData = <T>(db: Database, query: Query<T>) => db.list(query, { serverOnly: true });

function during<Field extends string>(field: Field, period: PayoutPeriod) {
  const [first, last] = momentsOf(period);
  return [[field, '>=', first] as const, [field, '<=', last] as const] as const;
}

const only = <Field extends string>(field: Field, whose: NonNullable<Whose>) =>
  whose === EVERYBODY ? [] : ([[field, '==', whose]] as const);

const ordersOf = (shop: NonNullable<Whose>, period: PayoutPeriod, condition: Condition<Order>): Query<Order> => ({
  collection: ordersPath,
  where: [...only('detail.shopkey', shop), condition, ...during('orderinfo.orderdate', period)],
  orderBy: ['orderinfo.orderdate'],
});

const createShopRef = (shop: NonNullable<Whose>, period: PayoutPeriod) => ordersOf(shop, period, ['orderinfo.paid', 'in', PAID_ONLINE]);

const MOST_UNPAID = 500;

/** The platform also looks at payments that have not gone through: at some of them, as any number of these must not stop the payouts. */
const unpaidOrders = (period: PayoutPeriod): Query<Order> => ({
  ...ordersOf(EVERYBODY, period, ['orderinfo.paid', 'in', ['payrequested', 'pay-failed']]),
  limit: MOST_UNPAID,
});

const createShopTipRef = (shop: NonNullable<Whose>, period: PayoutPeriod) => ordersOf(shop, period, ['orderinfo.shoptip.paid', '==', true]);

/** What the driver gets for a delivery of which all has been given back. */
async function driverFee(db: Database, refund: OrderRefund) {
  if (!emptiesDelivery(refund)) return 0;
  const { orderkey, order } = refund;
  const where = [['shop.shopkey', '==', order.detail.shopkey] as const, ['order.orderkey', '==', orderkey] as const];
  return sumOf(await fetchData(db, { collection: deliveriesPath, where }), ({ data }) => payableFor(data));
}

/**
 * Refunds that count on their own: of this period's orders, the earliest last, and those made in it. The period of their orders may be over.
 * One that leaves the driver's fee to the shop does so whatever the shop makes of the order.
 */
async function readRefunds(db: Database, period: PayoutPeriod, shop: Whose) {
  const read = (date: 'order.orderinfo.orderdate' | 'createdDate'): Promise<Doc<OrderRefund>[]> =>
    shop
      ? fetchData(db, {
          collection: orderRefundsPath,
          where: [...only('order.detail.shopkey', shop), ...during(date, period)],
          orderBy: [date],
        })
      : Promise.resolve([]);
  const [first, last] = momentsOf(period);
  const [ofOrders, made] = await Promise.all([read('order.orderinfo.orderdate'), read('createdDate')]);
  const madeAt = ({ createdDate }: OrderRefund) => toDate(createdDate).getTime();
  const isOfEarlier = ({ order }: OrderRefund) => toDate(order.orderinfo.orderdate) < first;
  const later = ofOrders.map(({ data }) => data).filter(refund => madeAt(refund) > last.getTime());
  const own = (await Promise.all(made.map(async ({ data }) => ({ refund: data, driverfee: await driverFee(db, data) })))).filter(
    ({ refund, driverfee }) => isOfEarlier(refund) || driverfee,
  );
  const ofPeriod = own.map(({ refund }) => refund).filter(refund => !isOfEarlier(refund));
  return {
    ofOrders: [...later, ...ofPeriod].sort((one, other) => madeAt(other) - madeAt(one)),
    made: own.map(({ refund, driverfee }) => refundRecord(refund, driverfee)),
  };
}

/** The paid orders and sold gift cards, then the orders with a paid tip, and refunds that count on their own. */
export async function getdata(db: Database, period: PayoutPeriod, paidAt: Whose, tippedAt: Whose) {
  const [paid, unpaid, giftcards, tipped, refunds] = await Promise.all([
    paidAt ? fetchData(db, createShopRef(paidAt, period)) : [],
    paidAt === EVERYBODY ? fetchData(db, unpaidOrders(period)) : [],
    readGiftcardSales(db, period, paidAt),
    tippedAt ? fetchData(db, createShopTipRef(tippedAt, period)) : [],
    readRefunds(db, period, paidAt),
  ]);
  const timeOf = ({ data }: Doc<Order>) => toDate(data.orderinfo.orderdate)?.getTime() ?? 0;
  const orders = [...[...unpaid, ...paid, ...giftcards].sort((one, other) => timeOf(one) - timeOf(other)), ...tipped];
  const stored = new Map(orders.map(({ id, data }) => [id, data]));
  const asPaidOut = refunds.ofOrders.map(refund => beforeRefund(refund, stored.get(refund.orderkey)));
  return [...orderRecords([...orders, ...asPaidOut]), ...refunds.made];
}

async function readGiftcardSales(db: Database, period: PayoutPeriod, shop: Whose) {
  if (!shop) return [];
  const where = [...only('data.shopkey', shop), ['isOwedToShop', '==', true] as const, ...during('createdDate', period)];
  return (await fetchData(db, { collection: gcLogPath, where, orderBy: ['createdDate'] })).map(giftcardOrder);
}

export async function getBookingdeposit(db: Database, period: PayoutPeriod, shop: Whose) {
  if (!shop) return [];
  const where = [...only('shopkey', shop), ...during('createdDate', period)];
  // Just those that have a deposit, as there may be any number of others.
  return (await fetchData(db, { collection: bookingsPath, where, orderBy: ['createdDate', 'depositamount'] })).map(({ data }) => data);
}

/** Oldest first. */
export async function getdriverdata(db: Database, period: PayoutPeriod, driver: Whose) {
  if (!driver) return [];
  const where = [...only('delivery.uid', driver), ...during('createdDate', period)];
  const jobs = await fetchData(db, { collection: deliveriesPath, where, orderBy: [['createdDate', 'desc']] });
  return jobs.reverse().map(({ data }) => data);
}

/** The shop's business day that begins on the date: its payments and refunds, newest first, and the pay types of all its events. */
export async function getServoraPayData(db: Database, shopkey: string, shop: Shop, date: Date) {
  const events = (await fetchData(db, eventsOfDay(shopkey, shop, dateText(date, 'yyyy-MM-dd')))).map(({ data }) => data).reverse();
  const terms = { ...shop, hasLowerRate: environment.payments.lowerFeeRateShops.includes(shopkey) };
  const find = async (id: string) => (isDocumentId(id) ? db.get(docIn(payoutEventsPath(shopkey), id), { serverOnly: true }) : undefined);
  return {
    settled: await settle(events, terms, find),
    payTypes: events.filter(isSuccessful).map(event => payTypeIdentifier(event, shopkey)),
  };
}

export async function readStatements(db: Database, shopkey: string) {
  const collection = payoutStatementsPath(shopkey);
  return (await fetchData(db, { collection, orderBy: [['data.creationDate', 'desc']], limit: STATEMENTS_SHOWN })).map(statementOf);
}
