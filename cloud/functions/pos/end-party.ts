import {
  type CollectionPath,
  docIn,
  flexGroupsPath,
  newTableCode,
  type Order,
  ordersPath,
  qrLinkPath,
  qrLinksPath,
  seatOf,
  shopPath,
  tableCallsPath,
  tableCodePath,
  tableTimersPath,
  withZone,
} from '#records';
import { runningDay } from '#records/waitlist';
import { deleteField, serverTime, type Transaction } from '../documents';
import type { Resources, Trigger } from '../function';

/**
 * Ends a table's party with its last order, so that the next guests inherit nothing. Here and not on the tills: an order may leave its
 * table by any device, and by one without a connection so late that others have ordered there meanwhile.
 */
export const endParty: Trigger<Order> = {
  collection: ordersPath,
  async changed({ before, after }, resources) {
    const [table, movedTo] = [seatOf(before), seatOf(after)];
    // What a guest's device has written by itself seats nobody until it is checked.
    if (table === null || table === movedTo || before.orderinfo?.unchecked) return;
    await endIfFree(before.detail.shopkey, table, movedTo, resources);
  },
};

async function endIfFree(shopkey: string, table: number, movedTo: number | null, { documents, now }: Resources) {
  const shop = withZone((await documents.get(shopPath(shopkey))) ?? {});
  await documents.transaction(async transaction => {
    const open = await transaction.list({
      collection: ordersPath,
      where: [
        ['detail.shopkey', '==', shopkey],
        ['detail.tableno', '==', table],
        ['detail.processdone', '==', null],
        ['orderinfo.orderdate', '>', runningDay(shop, now).start],
      ],
      orderBy: ['orderinfo.orderdate'],
    });
    if (open.some(({ data }) => seatOf(data) !== null)) return;

    const mergedLinks = await transaction.list({
      collection: qrLinksPath,
      where: [
        ['shopkey', '==', shopkey],
        ['mergeTableNo', '==', String(table)],
      ],
    });
    const taken = movedTo === null ? [] : await takenAlong(transaction, shopkey, table, movedTo);

    for (const { path, data } of taken) transaction.set(path, data);
    for (const { id } of mergedLinks) transaction.update(qrLinkPath(id), { mergeTableKey: deleteField(), mergeTableNo: deleteField() });
    if (shop.setTableorderPassword) transaction.merge(tableCodePath(shopkey, table), newTableCode(serverTime()));
    if (movedTo !== null || !shop.keepTableTimer) transaction.delete(docIn(tableTimersPath(shopkey), table));
    transaction.delete(docIn(flexGroupsPath(shopkey), table));
    transaction.delete(docIn(tableCallsPath(shopkey), table));
  });
}

/** Guests who move keep their number, their time and their buffet, unless others at that table have their own. */
async function takenAlong(transaction: Transaction, shopkey: string, from: number, to: number) {
  const kept = [tableTimersPath(shopkey), flexGroupsPath(shopkey)].map(async (collection: CollectionPath<object>) => {
    const [data, others] = await Promise.all([from, to].map(table => transaction.get(docIn(collection, table))));
    return data && !Object.values(others ?? {}).some(Boolean) ? [{ path: docIn(collection, to), data }] : [];
  });
  return (await Promise.all(kept)).flat();
}
