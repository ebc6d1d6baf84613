// What the summary reads. Only the server answers: the device's copy of a period is never whole.
import { type Database, type Doc, environment } from '#platform';
import {
  bookingsPath,
  deliveriesPath,
  docIn,
  gcLogPath,
  isDocumentId,
  type Order,
  ordersPath,
  type PaidMark,
  payoutEventsPath,
  payoutStatementsPath,
  type Query,
  type Shop,
  toDate,
} from '#records';
import { eventsOfDay, isSuccessful, payTypeIdentifier, settle } from '#records/payouts';
import { giftcardOrder, orderRecords } from './rules/earnings';
import { statementOf } from './rules/payments';
import { dateText, type Period } from './rules/periods';

export const EVERYBODY = Symbol('everybody');
/** A shop's key or a driver's uid. Nothing is read for nobody. */
export type Whose = string | typeof EVERYBODY | undefined;

const STATEMENTS_SHOWN = 70;
/** Older orders have true. */
const PAID_ONLINE = ['app-paid', true as never] as PaidMark[];

const read = <T>(db: Database, query: Query<T>) => db.list(query, { serverOnly: true });

const during = <Field extends string>(field: Field, { firstDate, lastDate }: Period) =>
  [
    [field, '>=', firstDate],
    [field, '<=', lastDate],
  ] as const;

const only = <Field extends string>(field: Field, whose: NonNullable<Whose>) =>
  whose === EVERYBODY ? [] : ([[field, '==', whose]] as const);

/** The paid orders and sold gift cards, then the orders with a paid tip. The platform also looks at payments that have not gone through. */
export async function readOrders(db: Database, period: Period, paidAt: Whose, tippedAt: Whose) {
  const orders = (shop: Whose, condition: ['orderinfo.paid', 'in', PaidMark[]] | ['orderinfo.shoptip.paid', '==', true]) =>
    shop
      ? read(db, {
          collection: ordersPath,
          where: [...only('detail.shopkey', shop), condition, ...during('orderinfo.orderdate', period)],
          orderBy: ['orderinfo.orderdate'],
        })
      : [];
  const marks: PaidMark[] = paidAt === EVERYBODY ? [...PAID_ONLINE, 'payrequested', 'pay-failed'] : PAID_ONLINE;
  const [paid, giftcards, tipped] = await Promise.all([
    orders(paidAt, ['orderinfo.paid', 'in', marks]),
    readGiftcardSales(db, period, paidAt),
    orders(tippedAt, ['orderinfo.shoptip.paid', '==', true]),
  ]);
  const timeOf = ({ data }: Doc<Order>) => toDate(data.orderinfo.orderdate)?.getTime() ?? 0;
  return orderRecords([...[...paid, ...giftcards].sort((one, other) => timeOf(one) - timeOf(other)), ...tipped]);
}

async function readGiftcardSales(db: Database, period: Period, shop: Whose) {
  if (!shop) return [];
  const where = [...only('data.shopkey', shop), ['isOwedToShop', '==', true] as const, ...during('createdDate', period)];
  return (await read(db, { collection: gcLogPath, where, orderBy: ['createdDate'] })).map(giftcardOrder);
}

export async function getBookingdeposit(db: Database, period: Period, shop: Whose) {
  if (!shop) return [];
  const where = [...only('shopkey', shop), ...during('createdDate', period)];
  return (await read(db, { collection: bookingsPath, where, orderBy: ['createdDate'] })).map(({ data }) => data);
}

/** Oldest first. */
export async function getdriverdata(db: Database, period: Period, driver: Whose) {
  if (!driver) return [];
  const where = [...only('delivery.uid', driver), ...during('createdDate', period)];
  return (await read(db, { collection: deliveriesPath, where, orderBy: [['createdDate', 'desc']] })).map(({ data }) => data).reverse();
}

/** The shop's business day that begins on the date: its payments and refunds, newest first, and the pay types of all its events. */
export async function getServoraPayData(db: Database, shopkey: string, shop: Shop, date: Date) {
  const events = (await read(db, eventsOfDay(shopkey, shop, dateText(date, 'yyyy-MM-dd')))).map(({ data }) => data).reverse();
  const terms = { ...shop, hasLowerRate: environment.payments.lowerFeeRateShops.includes(shopkey) };
  const find = async (id: string) => (isDocumentId(id) ? db.get(docIn(payoutEventsPath(shopkey), id), { serverOnly: true }) : undefined);
  return {
    settled: await settle(events, terms, find),
    payTypes: events.filter(isSuccessful).map(event => payTypeIdentifier(event, shopkey)),
  };
}

export async function readStatements(db: Database, shopkey: string) {
  const collection = payoutStatementsPath(shopkey);
  return (await read(db, { collection, orderBy: [['data.creationDate', 'desc']], limit: STATEMENTS_SHOWN })).map(statementOf);
}
