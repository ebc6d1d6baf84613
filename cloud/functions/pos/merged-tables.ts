// Guests at merged tables get one bill. Screens that know of a merge order for the table that it leads to. What was ordered before, or on a
// device that had not heard of it, follows from here, and goes back when the merge is undone.
import {
  type Changes,
  findTable,
  isApproved,
  isSameTable,
  type Order,
  orderPath,
  ordersPath,
  type QrLink,
  qrLinksPath,
  seatOf,
  shopPath,
  tableNickname,
  tableNumber,
  withZone,
} from '#records';
import type { Documents } from '../documents';
import type { Trigger } from '../function';
import { openAtTable, partysStart } from './end-party';
import { tendersOf } from './tenders/reading';

/** A table has one, or a few from before its code was renewed. */
const MOST_LINKS = 5;
/** Of guests who order each refill by their phones. */
const MOST_ORDERS = 100;

async function mergedInto(shopkey: string, table: number, documents: Documents): Promise<number | null> {
  const links = await documents.list({
    collection: qrLinksPath,
    where: [
      ['shopkey', '==', shopkey],
      ['do', '==', String(table)],
    ],
    limit: MOST_LINKS,
  });
  return links.map(({ data }) => tableNumber(data.mergeTableNo)).find(target => target !== null) ?? null;
}

/** Unless it has left its table meanwhile. */
async function reseat(id: string, { detail: { shopkey } }: Order, from: number, to: number, how: Changes<Order>, documents: Documents) {
  const tableName = tableNickname(findTable((await documents.get(shopPath(shopkey)))?.gridSet, to)?.name) ?? '';
  await documents.transaction(async transaction => {
    const stored = await transaction.get(orderPath(id));
    if (!stored || seatOf(stored) !== from) return;
    transaction.update(orderPath(id), { 'detail.tableno': to, 'detail.tableName': tableName, ...how });
  });
}

async function joinParty(id: string, order: Order, documents: Documents) {
  // What a guest's device has written by itself is not judged yet.
  const table = order.orderinfo?.unchecked ? null : seatOf(order);
  if (table === null) return;
  const { shopkey } = order.detail;
  const target = await mergedInto(shopkey, table, documents);
  // One step only, like a guest's page. Two tables that are merged into each other would pass an order on for ever.
  if (target === null || target === table || (await mergedInto(shopkey, target, documents)) !== null) return;
  await reseat(id, order, table, target, { 'detail.tablenowas': table, 'detail.partyMoved': false }, documents);
}

/**
 * Takes off the party's bill what guests have ordered by the other table's code, or staff for that table. What has been paid together stays
 * together.
 */
async function leaveParty(id: string, order: Order, code: string, table: number, documents: Documents) {
  const { shopkey, tablenowas, tableMoveCount, item } = order.detail;
  const target = seatOf(order);
  const isItsOrder = isSameTable(tablenowas, table) || [item].flat().some(line => line?.qrkey === code);
  if (target === null || tableMoveCount || !isItsOrder || (await mergedInto(shopkey, table, documents)) !== null) return;
  if ((await tendersOf(documents, shopkey, ['bill', '==', null], ['orders', 'array-contains', id])).length) return;
  await reseat(id, order, target, table, { 'detail.tablenowas': null }, documents);
}

export const joinMergedOrder: Trigger<Order> = {
  collection: ordersPath,
  inTurn: 'detail.shopkey',
  created: ({ id, after }, { documents }) => joinParty(id, after, documents),
  async changed({ id, before, after }, { documents }) {
    if (before.orderinfo?.unchecked || seatOf(before) !== seatOf(after)) await joinParty(id, after, documents);
  },
};

export const followMerge: Trigger<QrLink> = {
  collection: qrLinksPath,
  inTurn: 'shopkey',
  async changed({ id: code, before, after }, { documents, now }) {
    const [table, left, joined] = [after.do, before.mergeTableNo, after.mergeTableNo].map(tableNumber);
    const from = joined === null ? left : table;
    if (table === null || from === null || left === joined) return;
    const shop = withZone((await documents.get(shopPath(after.shopkey))) ?? {});
    const open = openAtTable(after.shopkey, from, partysStart(shop, now));
    for (const { id, data } of await documents.list(isApproved(shop) ? { ...open, limit: MOST_ORDERS } : open))
      await (joined === null ? leaveParty(id, data, code, table, documents) : joinParty(id, data, documents));
  },
};
