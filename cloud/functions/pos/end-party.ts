import {
  type Brought,
  type CollectionPath,
  collectionPath,
  docIn,
  earlierCodes,
  flexGroupsPath,
  hasBuffet,
  HOUR_MS,
  isApproved,
  isSameTable,
  isVoided,
  MINUTE_MS,
  newCartKey,
  newTableCode,
  type Order,
  ordersPath,
  OrderState,
  type QrLink,
  qrLinkPath,
  qrLinksPath,
  randomDigits,
  seatOf,
  type Shop,
  shopPath,
  type Stamp,
  type TableOrderCode,
  type StoredTime,
  tableCallsPath,
  tableCodePath,
  tableMovesPath,
  tableNumber,
  tableTimersPath,
  toDate,
  withZone,
} from '#records';
import { runningDay } from '#records/waitlist';
import { deleteField, type Search, serverTime, type Transaction } from '../documents';
import type { Job, Resources, Trigger } from '../function';
import { oneByOne } from '../one-by-one';

const unmerged = { mergeTableKey: deleteField(), mergeTableNo: deleteField() };

/** A party has far fewer. The earliest come first, so they tell whether it is still there. */
const MOST_ORDERS = 20;

export const openAtTable = (shopkey: string, table: number, since: Date): Search<Order> => ({
  collection: ordersPath,
  where: [
    ['detail.shopkey', '==', shopkey],
    ['detail.tableno', '==', table],
    ['detail.processdone', '==', null],
    ['orderinfo.orderdate', '>', since],
  ],
  orderBy: ['orderinfo.orderdate'],
  limit: MOST_ORDERS,
});

/** Dockets of guests who have ordered nothing for so long were forgotten, as those of a buffet that cost nothing. */
const LONGEST_PARTY_MS = 6 * HOUR_MS;

/** A party may sit on when the next business day begins: in most shops at midnight, and in one without a time zone in the evening. */
export const partysStart = (shop: Shop, now: Date) =>
  new Date(Math.min(runningDay(shop, now).start.getTime(), now.getTime() - LONGEST_PARTY_MS));

/** What is paid and served no longer stands at its table, though its guests may still sit there. */
const gone = (shopkey: string, table: number, since: Date): Search<Order> => ({
  collection: ordersPath,
  where: [
    ['detail.shopkey', '==', shopkey],
    ['detail.tableno', '==', null],
    ['detail.tablenowas', '==', table],
    ['orderinfo.orderdate', '>', since],
  ],
  orderBy: [['orderinfo.orderdate', 'desc']],
  limit: MOST_ORDERS,
});

interface Departure {
  shopkey: string;
  table: number;
  /** What was begun at the table after that is not theirs. */
  at: Date;
  /** Whoever orders after that is another party. */
  nextFrom: Date;
  movedTo: number | null;
  /** Staff have moved the table, so its guests who have not ordered yet go along. */
  partyMoved?: boolean;
  /** Staff have undone an order's move. */
  isMoveUndone?: boolean;
  /** The guests had paid for the order as they placed it, and have just been served. */
  staysOn: boolean;
}

/**
 * Guests who pay for their buffet so soon after it was opened have yet to eat, as have those for whom it is opened so soon after they have
 * ordered it. Whoever pays later is leaving.
 */
const LONGEST_ENTRY_MS = HOUR_MS / 2;
/** Whoever has paid that long ago is leaving too: staff clear tables by marking the seats as served. */
const LONGEST_SEATING_MS = HOUR_MS;
/** Where orders are done as they are placed, the payment alone tells whether guests have come or are leaving. */
const SHORTEST_MEAL_MS = HOUR_MS / 6;

/** Far more tables than a party has put together, and few enough for one commit. */
const MOST_MERGED = 50;

/**
 * Ends a table's party with its last order, so that the next guests inherit nothing. Here and not on the tills: an order may leave its
 * table by any device, and by one without a connection so late that others have ordered there meanwhile.
 */
export const endParty: Trigger<Order> = {
  collection: ordersPath,
  inTurn: 'detail.shopkey',
  async changed({ before, after }, resources) {
    // What a guest's device has written by itself seats nobody until it is checked.
    if (!before.detail || before.orderinfo?.unchecked) return;
    const hasBecome = (state: OrderState) =>
      after.detail?.state === state && before.detail.state !== state && !isVoided(after.detail.shopkey);
    const isCancelled = hasBecome(OrderState.cancelled);
    const hasOtherBuffet = isCancelled && (await outlivesOrder(before, resources));
    const [table, movedTo] = [seatOf(before), seatOf(after)];
    if (table === null || table === movedTo) return;
    const isServed = hasBecome(OrderState.done);
    // Orders that are paid as they are placed have no such date.
    const [paidBefore, paid] = [before, after].map(({ orderinfo }) => toDate(orderinfo?.paydate));
    const { shopkey } = before.detail;
    const { documents, now } = resources;
    const buffet = await documents.get(docIn(flexGroupsPath(shopkey), table));
    const [opened, ordered] = [buffet?.openedDate, before.orderinfo?.orderdate].map(time => Number(toDate(time)));
    const wasServed = before.detail.state === OrderState.done && !paidBefore;
    const payment = Number(wasServed ? paid : paidBefore);
    const entry = payment < opened ? opened - ordered : payment - opened;
    const hasJustPaid = Number(now) - payment < LONGEST_SEATING_MS;
    const isPaidOnEntry = hasJustPaid && (wasServed ? entry < SHORTEST_MEAL_MS : isServed && entry < LONGEST_ENTRY_MS);
    // What was ordered by mistake is ordered anew.
    const isMistake = isCancelled && !paid;
    if (isMistake || hasOtherBuffet || (isPaidOnEntry && hasBuffet(buffet, now)))
      return documents.set(docIn(servedTablesPath, `${shopkey}_${table}`), { shopkey, table, servedAt: now });
    const nextFrom = paid && Number(paid) !== Number(paidBefore) ? paid : now;
    // Guests may have left long before their last dish is marked as served.
    const at = isServed && paid ? paid : nextFrom;
    const { partyMoved, tablenowas } = after.detail;
    const isMoveUndone = movedTo !== null && tablenowas === null && isSameTable(before.detail.tablenowas, movedTo);
    await endIfGone({ shopkey, table, at, nextFrom, movedTo, partyMoved, isMoveUndone, staysOn: isServed && !paid }, resources);
  },
};

/**
 * A table's buffet ends with the last order that pays for it, if that is cancelled: the next guests would eat from it for nothing. Tells
 * whether it goes on.
 */
async function outlivesOrder(cancelled: Order, { documents, now }: Resources): Promise<boolean> {
  const { shopkey, tablenowas } = cancelled.detail;
  const table = seatOf(cancelled) ?? tableNumber(tablenowas);
  if (table === null) return false;
  const path = docIn(flexGroupsPath(shopkey), table);
  const since = new Date(now.getTime() - LONGEST_MERGE_MS);
  return documents.transaction(async transaction => {
    const buffet = await transaction.get(path);
    if (!hasBuffet(buffet, now)) return false;
    // Some staff take the money first.
    const begin = Number(toDate(buffet?.openedDate) ?? 0) - LONGEST_ENTRY_MS;
    const paysForIt = (order: Order) => {
      const { paid, paydate, orderdate, ordertotal } = order.orderinfo;
      if (!paid) return seatOf(order) !== null;
      return order.detail.state !== OrderState.cancelled && ordertotal > 0 && Number(toDate(paydate ?? orderdate)) >= begin;
    };
    const others = [
      ...(await transaction.list(openAtTable(shopkey, table, since))),
      ...(await transaction.list(gone(shopkey, table, since))),
    ];
    const hasOther = others.some(({ data }) => paysForIt(data));
    const { customerorder, orderdate } = cancelled.orderinfo;
    // Its price is offered to guests only before. What they order later, such as a drink, comes on top.
    const isExtra = customerorder !== false && Number(toDate(orderdate)) > Number(toDate(buffet?.openedDate));
    if (!hasOther && !isExtra && paysForIt(cancelled)) transaction.delete(path);
    return hasOther || isExtra;
  });
}

const isLater = (time: StoredTime | null | undefined, than: Date) => Number(toDate(time)) > Number(than);

async function endIfGone(departure: Departure, { documents, now }: Resources) {
  const { shopkey, table, nextFrom, staysOn } = departure;
  const shop = withZone((await documents.get(shopPath(shopkey))) ?? {});
  await documents.transaction(async transaction => {
    const open = await transaction.list(openAtTable(shopkey, table, partysStart(shop, now)));
    const seated = open.filter(({ data }) => seatOf(data) !== null);
    if (!seated.every(({ data }) => isLater(data.orderinfo.orderdate, nextFrom))) {
      const hasMore = seated.some(({ data }) => isSameTable(data.detail.tablenowas, departure.movedTo));
      return departure.isMoveUndone && !hasMore ? leadBack(transaction, departure) : undefined;
    }
    const merged = isApproved(shop) ? await transaction.list(mergedInto(shopkey, table)) : [];
    if (!staysOn) return clearTable(transaction, shop, departure, merged, seated.length > 0);
    if (shop.setTableorderPassword) {
      const codes = await codesOf(transaction, shopkey, withMerged(table, merged));
      const earlier = earlierCodes(codes);
      // `renewedDate` stays: what guests who sit on have put into their shared cart is still theirs.
      for (const { path } of codes)
        transaction.merge(path, { pwd: randomDigits(4), movedHere: [], cartKey: newCartKey(), servedDate: now, earlier });
    }
    transaction.set(docIn(servedTablesPath, `${shopkey}_${table}`), { shopkey, table, servedAt: now });
  });
}

/** Guests who have been served what they had paid for may sit on, as may those of an open buffet, and nobody notices when they leave. */
interface ServedTable {
  shopkey: string;
  table: number;
  servedAt: Stamp;
}

const servedTablesPath = collectionPath<ServedTable>('server/tables/served');

/** Whoever orders nothing for so long has gone. */
const LONGEST_REST_MS = 3 * HOUR_MS;

/** A party for which tables were put together has come by then, or never does. */
const LONGEST_MERGE_MS = 12 * HOUR_MS;

/** Of all shops' tables, in ten minutes of a Friday evening. */
const MOST_AT_ONCE = 5000;

/** Whoever sits there by now ends what is left when they leave. */
export const endUnseenParties: Job = {
  schedule: { everyMinutes: 10 },
  async run(resources) {
    await endUnusedMerges(resources);
    const { documents, now } = resources;
    const where = [['servedAt', '<=', new Date(now.getTime() - LONGEST_REST_MS)] as const];
    await oneByOne(await documents.list({ collection: servedTablesPath, where, limit: MOST_AT_ONCE }), async ({ id, data }) => {
      const { shopkey, table, servedAt } = data;
      // Before that, as thousands which fail would keep the job from all others.
      await documents.delete(docIn(servedTablesPath, id));
      await endIfGone({ shopkey, table, at: toDate(servedAt)!, nextFrom: now, movedTo: null, staysOn: false }, resources);
    });
  },
};

/** Looks at each merge once: guests who sit there by now end it when they leave. */
async function endUnusedMerges({ documents, now }: Resources) {
  const where = [['mergedDate', '<=', new Date(now.getTime() - LONGEST_MERGE_MS)] as const];
  await oneByOne(await documents.list({ collection: qrLinksPath, where, limit: MOST_AT_ONCE }), async ({ id, data }) => {
    const { shopkey, mergeTableNo } = data;
    await documents.update(qrLinkPath(id), { mergedDate: deleteField() });
    if (!mergeTableNo) return;
    const open = await documents.list(openAtTable(shopkey, Number(mergeTableNo), new Date(now.getTime() - LONGEST_PARTY_MS)));
    if (!open.some(order => seatOf(order.data) !== null)) await documents.update(qrLinkPath(id), unmerged);
  });
}

interface StoredLink {
  id: string;
  data: QrLink;
}

/** The party's table, and those that staff have put to it: the code of each opens it. */
const withMerged = (table: number, merged: StoredLink[]) => [
  ...new Set([table, ...merged.flatMap(({ data }) => tableNumber(data.do) ?? [])]),
];

const codesOf = (transaction: Transaction, shopkey: string, tables: number[]) =>
  Promise.all(
    tables.map(async table => {
      const path = tableCodePath(shopkey, table);
      return { path, ...(await transaction.get(path)) };
    }),
  );

/** Ends what the guests have left behind, and nothing that was begun at the table after them. */
async function clearTable(transaction: Transaction, shop: Shop, departure: Departure, merged: StoredLink[], isTakenAgain: boolean) {
  const { shopkey, table, at, movedTo, partyMoved } = departure;
  const paths = {
    timer: docIn(tableTimersPath(shopkey), table),
    buffet: docIn(flexGroupsPath(shopkey), table),
  };
  const left = merged.filter(({ data }) => !isLater(data.mergedDate, at));
  const tables = withMerged(table, left);
  // The tablets of merged tables call staff to where they stand.
  const calls = tables.map(each => docIn(tableCallsPath(shopkey), each));
  const called = await Promise.all(calls.map(path => transaction.get(path)));
  const [timer, buffet] = [await transaction.get(paths.timer), await transaction.get(paths.buffet)];
  const known = shop.setTableorderPassword ? await codesOf(transaction, shopkey, tables) : [];
  const taken = movedTo === null ? [] : await takenAlong(transaction, shopkey, table, movedTo);
  const codes = movedTo === null || !shop.setTableorderPassword ? undefined : await codesAlong(transaction, departure, known, movedTo);

  for (const { path, data } of taken) transaction.set(path, { ...data, cameFrom: table });
  if (movedTo !== null && partyMoved)
    for (const each of tables) transaction.set(docIn(tableMovesPath(shopkey), each), { from: table, to: movedTo, movedDate: serverTime() });
  for (const { id } of left) transaction.update(qrLinkPath(id), unmerged);
  if (codes) transaction.merge(tableCodePath(shopkey, movedTo!), { movedHere: codes });
  // Guests who have ordered by the present code keep it.
  const earlier = earlierCodes(known);
  for (const { path } of known.filter(({ renewedDate }) => !isLater(renewedDate, at)))
    transaction.merge(path, isTakenAgain ? { renewedDate: at, cartKey: newCartKey() } : { ...newTableCode(serverTime()), earlier });
  if ((movedTo !== null || !shop.keepTableTimer) && !isLater(timer?.timerstart, at)) {
    const { pax, paxstart } = timer ?? {};
    // Staff may have counted the next guests already.
    if (isLater(paxstart, at)) transaction.set(paths.timer, { pax, paxstart });
    else transaction.delete(paths.timer);
  }
  for (const [index, path] of calls.entries()) if (!isLater(called[index]?.createdDate, at)) transaction.delete(path);
  if (!isLater(buffet?.openedDate, at)) transaction.delete(paths.buffet);
}

/** Guests who move go on ordering by the code that they know. */
async function codesAlong(transaction: Transaction, { shopkey, at }: Departure, left: TableOrderCode[], to: number) {
  const target = await transaction.get(tableCodePath(shopkey, to));
  // Each of their dockets comes by here, and the first has renewed the code: nobody knows the new one.
  const isTold = ({ renewedDate }: TableOrderCode) => !isLater(renewedDate, new Date(at.getTime() - MINUTE_MS));
  const known = left.flatMap(code => [...(isTold(code) ? [code.pwd] : []), ...(code.movedHere ?? [])]);
  return [...new Set([...known, ...(target?.movedHere ?? [])])].flatMap(code => code ?? []).slice(0, MOST_MERGED);
}

/** A party has gone back from a table where others sit. So do its buffet, its time, its codes, and its guests who have not ordered yet. */
async function leadBack(transaction: Transaction, { shopkey, table, movedTo, partyMoved }: Departure) {
  const move = await transaction.get(docIn(tableMovesPath(shopkey), movedTo!));
  const [present, own] = await codesOf(transaction, shopkey, [table, movedTo!]);
  const [brought, others] = [true, false].map(isOwn => present.movedHere?.filter(code => earlierCodes([own]).includes(code) === isOwn));
  const taken = await takenAlong(transaction, shopkey, table, movedTo!);
  if (brought?.length) {
    transaction.merge(own.path, { movedHere: brought });
    transaction.merge(present.path, { movedHere: others });
  }
  for (const { path, was, data } of taken.filter(({ data }) => data.cameFrom === movedTo)) {
    transaction.set(path, { ...data, cameFrom: undefined });
    transaction.delete(was);
  }
  if (partyMoved && move?.to === table)
    transaction.set(docIn(tableMovesPath(shopkey), table), { from: table, to: movedTo!, movedDate: serverTime(), undoes: move.movedDate });
}

export const mergedInto = (shopkey: string, table: number): Search<QrLink> => ({
  collection: qrLinksPath,
  where: [
    ['shopkey', '==', shopkey],
    ['mergeTableNo', '==', String(table)],
  ],
  limit: MOST_MERGED,
});

/** Guests who move keep their number, their time and their buffet, unless others at that table have their own. */
async function takenAlong(transaction: Transaction, shopkey: string, from: number, to: number) {
  const kept = [tableTimersPath(shopkey), flexGroupsPath(shopkey)].map(async (collection: CollectionPath<Brought>) => {
    const [data, others] = await Promise.all([from, to].map(table => transaction.get(docIn(collection, table))));
    return data && !Object.values(others ?? {}).some(Boolean) ? [{ was: docIn(collection, from), path: docIn(collection, to), data }] : [];
  });
  return (await Promise.all(kept)).flat();
}
