// Guests at merged tables get one bill. Screens that know of a merge order for the table that it leads to. What was ordered before, or on a
// device that had not heard of it, follows from here.
import {
  findTable,
  HOUR_MS,
  isApproved,
  isSameTable,
  newCartKey,
  type Order,
  orderPath,
  ordersPath,
  type QrLink,
  qrLinkPath,
  qrLinksPath,
  seatOf,
  type Shop,
  shopPath,
  tableCodePath,
  tableNickname,
  tableNumber,
  withZone,
} from '#records';
import { deleteField, type Documents, type Search, type Transaction } from '../../documents';
import type { Resources, Trigger } from '../../function';
import { oneByOne } from '../../one-by-one';
import { type Departure, isLater, LONGEST_PARTY_MS, openAtTable, partysStart } from './seating';

const linksBy = (field: 'do' | 'mergeTableNo', shopkey: string, table: number, limit: number): Search<QrLink> => ({
  collection: qrLinksPath,
  where: [
    ['shopkey', '==', shopkey],
    [field, '==', String(table)],
  ],
  limit,
});

/** A table has one, or a few from before its code was renewed. */
const MOST_LINKS = 5;

/** The table to which staff have put this one. */
async function targetOf(shopkey: string, table: number, documents: Documents): Promise<number | null> {
  const links = await documents.list(linksBy('do', shopkey, table, MOST_LINKS));
  return links.map(({ data }) => tableNumber(data.mergeTableNo)).find(target => target !== null) ?? null;
}

/** Far more tables than a party has put together, and few enough for one commit. */
export const MOST_MERGED = 50;

/** The links of the tables that staff have put to this one. */
export const mergedInto = (shopkey: string, table: number) => linksBy('mergeTableNo', shopkey, table, MOST_MERGED);

const unmerged = { mergeTableKey: deleteField(), mergeTableNo: deleteField() };

/** A party's table with those that staff had put to it. What they have put there since it left is for the next one. */
export async function tablesOf(transaction: Transaction, shop: Shop, { shopkey, table, leftAfter }: Departure) {
  const links = isApproved(shop) ? await transaction.list(mergedInto(shopkey, table)) : [];
  const merged = links.filter(({ data }) => !isLater(data.mergedDate, leftAfter));
  const part = () => merged.forEach(({ id }) => transaction.update(qrLinkPath(id), unmerged));
  return { tables: [...new Set([table, ...merged.flatMap(({ data }) => tableNumber(data.do) ?? [])])], part };
}

async function joinParty(id: string, order: Order, documents: Documents) {
  // What a guest's device has written by itself is not judged yet.
  const table = order.orderinfo?.unchecked ? null : seatOf(order);
  if (table === null) return;
  const { shopkey } = order.detail;
  const target = await targetOf(shopkey, table, documents);
  // One step only, like a guest's page. Two tables that are merged into each other would pass an order on for ever.
  if (target === null || target === table || (await targetOf(shopkey, target, documents)) !== null) return;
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

/** A party for which tables were put together has come by then, or never does. */
const LONGEST_MERGE_MS = 12 * HOUR_MS;

/** Looks at each merge once: guests who sit there by now end it when they leave. */
export async function endUnusedMerges({ documents, now }: Resources, limit: number) {
  const where = [['mergedDate', '<=', new Date(now.getTime() - LONGEST_MERGE_MS)] as const];
  await oneByOne(await documents.list({ collection: qrLinksPath, where, limit }), async ({ id, data }) => {
    const { shopkey, mergeTableNo } = data;
    await documents.update(qrLinkPath(id), { mergedDate: deleteField() });
    if (!mergeTableNo) return;
    const open = await documents.list(openAtTable(shopkey, Number(mergeTableNo), new Date(now.getTime() - LONGEST_PARTY_MS)));
    if (!open.some(order => seatOf(order.data) !== null)) await documents.update(qrLinkPath(id), unmerged);
  });
}
