// Guests at merged tables get one bill. Screens that know of a merge order for the table that it leads to. What was ordered before, or on a
// device that had not heard of it, follows from here.
import {
  findTable,
  isSameTable,
  newCartKey,
  type Order,
  orderPath,
  ordersPath,
  type QrLink,
  qrLinksPath,
  seatOf,
  shopPath,
  tableCodePath,
  tableNickname,
  tableNumber,
  withZone,
} from '#records';
import type { Documents } from '../documents';
import type { Trigger } from '../function';
import { openAtTable, partysStart } from './end-party';

/** A table has one, or a few from before its code was renewed. */
const MOST_LINKS = 5;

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

async function joinParty(id: string, order: Order, documents: Documents) {
  // What a guest's device has written by itself is not judged yet.
  const table = order.orderinfo?.unchecked ? null : seatOf(order);
  if (table === null) return;
  const { shopkey } = order.detail;
  const target = await mergedInto(shopkey, table, documents);
  // One step only, like a guest's page. Two tables that are merged into each other would pass an order on for ever.
  if (target === null || target === table || (await mergedInto(shopkey, target, documents)) !== null) return;
  const tableName = tableNickname(findTable((await documents.get(shopPath(shopkey)))?.gridSet, target)?.name) ?? '';
  await documents.transaction(async transaction => {
    const stored = await transaction.get(orderPath(id));
    if (!stored || seatOf(stored) !== table) return;
    const seat = { 'detail.tableno': target, 'detail.tablenowas': table, 'detail.tableName': tableName, 'detail.partyMoved': false };
    transaction.update(orderPath(id), seat);
  });
}

export const joinMergedOrder: Trigger<Order> = {
  collection: ordersPath,
  inTurn: 'detail.shopkey',
  created: ({ id, after }, { documents }) => joinParty(id, after, documents),
  async changed({ id, before, after }, { documents }) {
    if (before.orderinfo?.unchecked || seatOf(before) !== seatOf(after)) await joinParty(id, after, documents);
  },
};

export const joinMergedTable: Trigger<QrLink> = {
  collection: qrLinksPath,
  inTurn: 'shopkey',
  async changed({ before, after }, { documents, now }) {
    const table = tableNumber(after.do);
    if (table === null || !after.mergeTableNo || isSameTable(before.mergeTableNo, after.mergeTableNo)) return;
    const shop = withZone((await documents.get(shopPath(after.shopkey))) ?? {});
    // Its guests order with the others now. What waited in this table's cart is back on their phones.
    if (shop.setTableorderPassword) await documents.merge(tableCodePath(after.shopkey, table), { cartKey: newCartKey() });
    const open = await documents.list(openAtTable(after.shopkey, table, partysStart(shop, now)));
    for (const { id, data } of open) await joinParty(id, data, documents);
  },
};
