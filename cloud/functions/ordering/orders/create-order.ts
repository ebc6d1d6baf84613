import {
  billPath,
  businessDay,
  dayMoment,
  type DeliveryJob,
  deliveryPath,
  docIn,
  docPath,
  type Order,
  type OrderInfo,
  orderPath,
  shopDate,
  shopPath,
  withZone,
} from '#records';
import { unitCount } from '#records/lines';
import { type BillDraft, billOfNewOrder, numbered, type OrderDraft, orderedPath, type PlacedOrder, sharedCartPath } from '#records/sale';
import { deleteField, type Reader, serverTime, type Transaction } from '../../documents';
import type { Context } from '../../function';
import { OrderRefused } from './refusal';

/** Numbers from 300 on mark orders that a device had to write itself. */
export const LAST_SHORT_NUMBER = 299;

/** An order that may be written as it stands. Plain data, so it can be kept while a card takes a further step. */
export interface AcceptedOrder {
  id: string;
  orderdata: OrderDraft;
  useshortno: boolean;
  job?: Omit<DeliveryJob, 'createdDate'>;
  handovers?: string[];
  /** The order was paid at the counter before it was placed. */
  bill?: BillDraft;
}

/** The answer that the first request under this id got. */
export async function placedBefore(reader: Reader, id: string): Promise<PlacedOrder | undefined> {
  const stored = await reader.get(orderPath(id));
  return stored && { id, shortno: stored.orderinfo.shortno };
}

/** Places the order, unless its id is taken: then it only gets the number that it may be waiting for. */
export const createOrder = (accepted: AcceptedOrder, context: Context): Promise<PlacedOrder> =>
  context.documents.transaction(async transaction => {
    const first = await transaction.get(orderPath(accepted.id));
    if (first) return { id: accepted.id, shortno: await numberOf(accepted.id, first, transaction, context.now) };
    const shares = await sharesIn(transaction, accepted);
    const { orderinfo, detail } = await writeOrder(transaction, accepted, context.now);
    for (const { id, lines } of shares) {
      transaction.delete(docIn(sharedCartPath(detail.shopkey, detail.tableno!), id));
      transaction.set(docIn(orderedPath(detail.shopkey, detail.tableno!), id), {
        orderkey: accepted.id,
        lines: lines.map(({ num }) => num ?? 0),
      });
    }
    return { id: accepted.id, shortno: orderinfo.shortno };
  });

async function numberOf(id: string, { orderinfo, detail }: Order, transaction: Transaction, now: Date) {
  if (!orderinfo.awaitsNumber) return orderinfo.shortno;
  const shortno = await drawShortNumber(transaction, detail.shopkey, orderinfo, now);
  transaction.update(orderPath(id), { 'orderinfo.shortno': shortno, 'orderinfo.awaitsNumber': deleteField() });
  return shortno;
}

/** Since a guest saw the table's shared cart, another may have taken lines out of it, or ordered them. */
async function sharesIn(transaction: Transaction, { orderdata: { detail }, handovers = [] }: AcceptedOrder) {
  if (!handovers.length || detail.tableno == null) return [];
  const path = sharedCartPath(detail.shopkey, detail.tableno);
  const shares = await Promise.all(handovers.map(async id => ({ id, lines: (await transaction.get(docIn(path, id)))?.orderitem ?? [] })));
  const item = numbered(shares.flatMap(({ lines }) => lines));
  if (unitCount(item) !== unitCount(detail.item)) throw new OrderRefused({ reason: 'changed', entry: { ...detail, item }, gone: [] });
  return shares;
}

/**
 * Writes a new order with its date, short number, driver's job, bill and the payment's `marks`.
 * It both reads and writes, so it stands between the transaction's other reads and its other writes.
 */
export async function writeOrder(
  transaction: Transaction,
  accepted: AcceptedOrder,
  now: Date,
  marks?: Partial<OrderInfo>,
): Promise<OrderDraft> {
  const { id, orderdata, job, bill, handovers = [] } = accepted;
  const { shopkey } = orderdata.detail;
  const orderinfo = { ...orderdata.orderinfo, ...marks };
  if (accepted.useshortno || orderinfo.autoshortno) orderinfo.shortno = await drawShortNumber(transaction, shopkey, orderinfo, now);
  const shares = handovers.length ? { handovers } : undefined;
  transaction.create(orderPath(id), { ...orderdata, ...shares, orderinfo: { ...orderinfo, orderdate: serverTime() } });
  if (job) transaction.set(deliveryPath(id), { ...job, paid: orderinfo.paid ?? null, createdDate: serverTime() });
  if (bill) transaction.create(billPath(bill.id), { ...billOfNewOrder(bill, id, orderdata), createdDate: serverTime() });
  return { ...orderdata, orderinfo };
}

interface ShortNumbers {
  day: string;
  last: number;
  /** The last numbers that orders have drawn for later days. */
  ahead?: Partial<Record<string, number>>;
}

/** Each shop counts from 1 on each of its business days. An order gets a number of the day for which it is wanted. */
async function drawShortNumber(transaction: Transaction, shopkey: string, orderinfo: OrderDraft['orderinfo'], now: Date): Promise<number> {
  const path = docPath<ShortNumbers>('server/shortNumbers/shops', shopkey);
  const [shop = {}, counter] = await Promise.all([transaction.get(shopPath(shopkey)), transaction.get(path)]);
  const wanted = dayMoment({ orderinfo: { ...orderinfo, orderdate: now } }, withZone(shop)) ?? now;
  const [today, day] = [now, wanted].map(moment => businessDay(shopDate(shop, moment), shop.resettime).start.toDateString());
  const drawn = { ...counter?.ahead, ...(counter && { [counter.day]: counter.last }) };
  const next = ((drawn[day] ?? 0) % LAST_SHORT_NUMBER) + 1;
  const numbers = Object.entries({ ...drawn, [day]: next });
  const ahead = Object.fromEntries(numbers.filter(([date]) => Date.parse(date) > Date.parse(today)));
  transaction.set(path, { day: today, last: day === today ? next : (drawn[today] ?? 0), ahead });
  return next;
}
