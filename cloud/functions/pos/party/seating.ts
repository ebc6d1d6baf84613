// Its orders tell whether a party sits at a table, and when it has left.
import { type Condition, HOUR_MS, isVoided, type Order, ordersPath, OrderState, type Shop, type StoredTime, toDate } from '#records';
import { runningDay } from '#records/waitlist';
import type { Search } from '../../documents';

/** A party has far fewer. */
const MOST_ORDERS = 20;

const ordersSince = (since: Date, direction: 'asc' | 'desc', shopkey: string, ...seat: Condition<Order>[]): Search<Order> => ({
  collection: ordersPath,
  where: [['detail.shopkey', '==', shopkey], ...seat, ['orderinfo.orderdate', '>', since]],
  orderBy: [['orderinfo.orderdate', direction]],
  limit: MOST_ORDERS,
});

/** The earliest come first, so they tell whether a party is still there. */
export const openAtTable = (shopkey: string, table: number, since: Date) =>
  ordersSince(since, 'asc', shopkey, ['detail.tableno', '==', table], ['detail.processdone', '==', null]);

/** What is paid and served no longer stands at its table, though its guests may still sit there. */
export const goneFromTable = (shopkey: string, table: number, since: Date) =>
  ordersSince(since, 'desc', shopkey, ['detail.tableno', '==', null], ['detail.tablenowas', '==', table]);

/** Dockets of guests who have ordered nothing for so long were forgotten, as those of a buffet that cost nothing. */
export const LONGEST_PARTY_MS = 6 * HOUR_MS;

/** A party may sit on when the next business day begins: in most shops at midnight, and in one without a time zone in the evening. */
export const partysStart = (shop: Shop, now: Date) =>
  new Date(Math.min(runningDay(shop, now).start.getTime(), now.getTime() - LONGEST_PARTY_MS));

/** An order has left its table, and perhaps its guests with it. */
export interface Departure {
  shopkey: string;
  table: number;
  /** The guests left between these two times. What was begun at the table after the first is not theirs. */
  leftAfter: Date;
  /** Whoever has ordered after the second is another party. */
  leftBefore: Date;
  /** When the cloud sees to it. */
  now: Date;
  movedTo: number | null;
  /** Staff have moved the table, so its guests who have not ordered yet go along. */
  partyMoved?: boolean;
  /** Staff have undone the order's move. */
  isMoveUndone?: boolean;
}

export const isLater = (time: StoredTime | null | undefined, than: Date) => Number(toDate(time)) > Number(than);

/**
 * Whether a table's number, timer or buffet is that of guests who came after the party. Tablets write the first two by their own clocks: what
 * lies ahead of the cloud's time was written by a fast one, and is the party's if that has only just moved.
 */
export const isOfNextGuests = (time: StoredTime | null | undefined, { leftAfter, now, movedTo }: Departure) =>
  isLater(time, leftAfter) && (movedTo === null || !isLater(time, now));

export const hasBecome = (state: OrderState, before: Order, after: Order) =>
  after.detail?.state === state && before.detail.state !== state && !isVoided(after.detail.shopkey);
