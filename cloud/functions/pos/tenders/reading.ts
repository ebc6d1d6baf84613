import {
  type Bill,
  type Condition,
  isPaid,
  type Order,
  orderPath,
  plainShopkey,
  type Stamp,
  type SubBill,
  sumOf,
  type Tender,
  tendersPath,
  toDate,
} from '#records';
import { billsOfOrders, keptOf, kindOf } from '#records/bills';
import { paymentsOf, type TakenTender } from '#records/tenders';
import type { Reader } from '../../documents';

/** Shares, payments and refunds of one bill: far more than any has, and few enough to be worked on in one go. */
const MOST = 200;
/** Each payment and refund has all lines added up again, and even ten shares of a hundred lines with as many payments need far less. */
const MOST_STEPS = 300_000;
/** Those of one table have one each at most. */
const MOST_BILLS = 50;

/** An old bill may have no sub-bills. */
export function isTooLarge(data: SubBill[] | undefined, tenders: TakenTender[] = []) {
  const bills = data ?? [];
  const changes = paymentsOf(bills).length + sumOf(tenders, ({ refunds = {} }) => Object.keys(refunds).length);
  const lines = sumOf(bills, ({ item, adjusttotal }) => (item?.length ?? 0) + (adjusttotal?.length ?? 0));
  const entries = [...paymentsOf(bills), ...tenders.flatMap(tender => tender.entries)];
  const feeKeys = sumOf(entries, ({ adjustkey }) => adjustkey?.length ?? 0);
  return bills.length + changes > MOST || (lines + feeKeys) * (changes + tenders.length) > MOST_STEPS;
}

/** Gift cards are charged with their bill, and get back by themselves what no bill has needed. */
export const takenOn = (part: SubBill) => sumOf(part.paid, entry => (kindOf(entry)?.isPrepaid ? 0 : keptOf(entry)));

/** The bill of a payment that is on no other. Another shop's payment may have the same name. */
export const leftKey = (shopkey: string, id: string) => `left-${shopkey}-${id}`;
export const isLeft = (billKey: string) => billKey.startsWith('left-');

/** When a till says that money was taken. One whose clock was set ahead would hide it from the reports of today. */
export const notAhead = (time: Stamp, now: Date) => (toDate(time) > now ? now : time);

export async function tendersOf(reader: Reader, shopkey: string, ...where: Condition<Tender>[]): Promise<TakenTender[]> {
  const found = await reader.list({ collection: tendersPath(shopkey), where, limit: MOST });
  return found.map(({ id, data }) => ({ ...data, id }));
}

export const billsOf = (reader: Reader, shopkey: string, orderkeys: string[]) =>
  reader.list({ ...billsOfOrders(shopkey, orderkeys), limit: MOST_BILLS });

/** One for each key. Whoever works for a shop can write any order's id on its payments and bills: another shop's count as deleted. */
export async function ordersOf(reader: Reader, shopkey: string, orderkeys: string[]): Promise<(Order | undefined)[]> {
  const orders: (Order | undefined)[] = [];
  // One by one, so that other requests go in between however large they are.
  for (const key of orderkeys.slice(0, MOST)) {
    const order = await reader.get(orderPath(key));
    orders.push(order && plainShopkey(order.detail.shopkey) === shopkey ? order : undefined);
  }
  return orders;
}

/** An older order does not name its bill, nor does one that was paid before it was placed, or online. */
export const isPaidBy = (order: Order, billKey: string, { onlinepay }: Bill) =>
  isPaid(order) && (order.orderinfo.billKey ? order.orderinfo.billKey === billKey : order.orderinfo.paid === 'paid' || !!onlinepay);
