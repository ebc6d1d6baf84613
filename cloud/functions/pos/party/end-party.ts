// When guests leave their table, what was theirs there ends, or the next ones would inherit it. Here it is decided when they have left.
import { collectionPath, docIn, HOUR_MS, isSameTable, type Order, ordersPath, OrderState, seatOf, type Stamp, toDate } from '#records';
import type { Writer } from '../../documents';
import type { Job, Trigger } from '../../function';
import { oneByOne } from '../../one-by-one';
import { hasYetToEat, keepPaidBuffet } from './buffets';
import { afterLastOrder, clearTable, type Ending } from './leave-table';
import { endUnusedMerges, tablesOf } from './merged-tables';
import { type Departure, hasBecome } from './seating';
import { renewServedCodes } from './table-codes';

/**
 * Ends a table's party with its last order. Here and not on the tills: an order may leave its table by any device, and by one without a
 * connection so late that others have ordered there meanwhile.
 */
export const endParty: Trigger<Order> = {
  collection: ordersPath,
  inTurn: 'detail.shopkey',
  async changed({ before, after, at }, resources) {
    // What a guest's device has written by itself seats nobody until it is checked.
    if (!before.detail || before.orderinfo?.unchecked) return;
    const isCancelled = hasBecome(OrderState.cancelled, before, after);
    // Also for an order that has left its table before: it may have paid for the buffet.
    const eatOn = isCancelled && (await keepPaidBuffet(before, resources));
    const departure = departureOf(before, after, at, resources.now);
    if (!departure) return;
    // Orders that are paid as they are placed have none.
    const paydate = toDate(after.orderinfo?.paydate);
    // What was ordered by mistake is ordered anew.
    const orderAnew = isCancelled && !paydate;
    if (orderAnew || eatOn || (await hasYetToEat(departure, before, after, resources)))
      return sitOn(departure, resources.documents, resources.now);
    const hadPaidInAdvance = hasBecome(OrderState.done, before, after) && !paydate;
    return afterLastOrder(departure, resources, hadPaidInAdvance ? sitOnServed : clearTable);
  },
};

function departureOf(before: Order, after: Order, at: Date, now: Date): Departure | undefined {
  const [table, movedTo] = [seatOf(before), seatOf(after)];
  if (table === null || table === movedTo) return undefined;
  const [paidBefore, paid] = [before, after].map(({ orderinfo }) => toDate(orderinfo?.paydate));
  const leftBefore = paid && Number(paid) !== Number(paidBefore) ? paid : at;
  // Guests may have left long before their last dish is marked as served.
  const leftAfter = paid && hasBecome(OrderState.done, before, after) ? paid : leftBefore;
  const { partyMoved, tablenowas } = after.detail;
  const isMoveUndone = movedTo !== null && tablenowas === null && isSameTable(before.detail.tablenowas, movedTo);
  return { shopkey: before.detail.shopkey, table, leftAfter, leftBefore, now, movedTo, partyMoved, isMoveUndone };
}

/** Guests who have been served what they had paid for may sit on, as may those of an open buffet, and nobody notices when they leave. */
const unseenPartiesPath = collectionPath<{ shopkey: string; table: number; servedAt: Stamp }>('server/tables/served');

const sitOn = ({ shopkey, table }: Departure, writer: Writer<unknown>, now: Date) =>
  writer.set(docIn(unseenPartiesPath, `${shopkey}_${table}`), { shopkey, table, servedAt: now });

const sitOnServed: Ending = async (transaction, departure, shop) => {
  const { tables } = await tablesOf(transaction, shop, departure);
  if (shop.setTableorderPassword) await renewServedCodes(transaction, departure, tables);
  sitOn(departure, transaction, departure.leftAfter);
};

/** Whoever orders nothing for so long has gone. */
const LONGEST_REST_MS = 3 * HOUR_MS;

/** Of all shops' tables, in ten minutes of a Friday evening. */
const MOST_AT_ONCE = 5000;

/** Whoever sits there by now ends what is left when they leave. */
export const endUnseenParties: Job = {
  schedule: { everyMinutes: 10 },
  async run(resources) {
    await endUnusedMerges(resources, MOST_AT_ONCE);
    const { documents, now } = resources;
    const where = [['servedAt', '<=', new Date(now.getTime() - LONGEST_REST_MS)] as const];
    await oneByOne(await documents.list({ collection: unseenPartiesPath, where, limit: MOST_AT_ONCE }), async ({ id, data }) => {
      const { shopkey, table, servedAt } = data;
      // Before that, as thousands which fail would keep the job from all others.
      await documents.delete(docIn(unseenPartiesPath, id));
      await afterLastOrder({ shopkey, table, leftAfter: toDate(servedAt), leftBefore: now, now, movedTo: null }, resources, clearTable);
    });
  },
};
