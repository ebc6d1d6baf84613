import type { Doc } from '#platform';
import { HOUR_MS, isSameDay, isSameTable, type Order, OrderState, type PosOptions, seatOf, type TableOrderSession } from '#records';

/**
 * "incomplete": no visit to a table at all. "expired": the guest is thanked and cannot order.
 * "restored": so long ago that the device may begin a new visit.
 */
export type VisitState = 'incomplete' | 'active' | 'expired' | 'restored';

export type VisitLimits = Pick<PosOptions, 'tableOrderAutoExpire' | 'autoExpireTime' | 'autoRestoreTime'>;

const USUAL_HOURS = { expire: 3, restore: 6 };

/** The menu and the thanks page both go by this, so neither sends the guest to the other only to get them back. */
export function visitStateOf(
  { lastordertime, directorderTable }: TableOrderSession,
  limits: VisitLimits | undefined,
  now: Date,
): VisitState {
  if (!lastordertime || !directorderTable) return 'incomplete';
  const hours = hoursSince(lastordertime, now);
  if (hours > restoreHours(limits)) return 'restored';
  return limits?.tableOrderAutoExpire && hours > (Number(limits.autoExpireTime) || USUAL_HOURS.expire) ? 'expired' : 'active';
}

/** The session after one more order. A new visit starts new lists: the orders of an earlier one would never settle. */
export function withOrder(
  earlier: TableOrderSession | undefined,
  { id, data: order }: Doc<Order>,
  table: TableOrderSession['directorderTable'],
  limits: VisitLimits | undefined,
  now: Date,
): TableOrderSession {
  const last = earlier?.lastordertime ?? 0;
  const sameVisit = isSameDay(new Date(last), now) && hoursSince(last, now) <= restoreHours(limits);
  const visit = sameVisit ? earlier : undefined;
  return {
    shopkey: order.detail.shopkey,
    lastordertime: now.getTime(),
    orderkeyArr: [...(visit?.orderkeyArr ?? []), id],
    ordernoArr: [...(visit?.ordernoArr ?? []), order.orderinfo.orderno],
    orderdatas: [...(visit?.orderdatas ?? []), order],
    directorderTable: table || (visit?.directorderTable ?? null),
  };
}

/**
 * Each order is paid at the counter and has left its table, though it may still be cooking, or is cancelled; one that is not known
 * (undefined) is neither. Guests whose orders were all cancelled have not had their meal yet.
 */
export function isAllSettled(orders: readonly (Order | undefined)[]): boolean {
  const isFinished = (order?: Order) =>
    order?.orderinfo.paid === 'paid' && order.detail.state !== OrderState.cancelled && seatOf(order) === null;
  return orders.some(isFinished) && orders.every(order => isFinished(order) || order?.detail.state === OrderState.cancelled);
}

/**
 * The table to which staff have moved the guests, where all their open orders stand. Nothing while one is not known. Orders that nobody
 * has moved tell nothing: a merge may have led them there, which has been undone.
 */
export function movedTo(orders: readonly (Order | undefined)[]): number | null {
  const tables = new Set(orders.map(order => order && seatOf(order)).filter(table => table !== null));
  const [table = null] = tables;
  return tables.size === 1 && orders.some(order => order?.detail.tableMoveCount) ? table : null;
}

/**
 * Whether guests who came by this code, or to this table, have ordered there before staff moved them. Those who have scanned another
 * table's code since then sit there now. `placed` are the orders as they were then.
 */
export function hasOrderedFrom(
  { qrkey, linkedTable }: { qrkey: string | null; linkedTable: string },
  orders: readonly (Order | undefined)[],
  placed: readonly Order[] = [],
): boolean {
  const isOfCode = (order?: Order) => !!qrkey && !!order?.detail.item.some(line => line.qrkey === qrkey);
  const tables = [...orders, ...placed].flatMap(order => [order?.detail.tableno, order?.detail.tablenowas]);
  return orders.some(isOfCode) || tables.some(tableno => isSameTable(tableno, linkedTable));
}

const hoursSince = (time: number, now: Date) => Math.abs(now.getTime() - time) / HOUR_MS;
const restoreHours = (limits: VisitLimits | undefined) => Number(limits?.autoRestoreTime) || USUAL_HOURS.restore;
