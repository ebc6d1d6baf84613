import {
  type CollectionPath,
  docIn,
  flexGroupsPath,
  isApproved,
  isVoided,
  newCartKey,
  newTableCode,
  type Order,
  ordersPath,
  OrderState,
  qrLinkPath,
  qrLinksPath,
  randomDigits,
  seatOf,
  shopPath,
  type StoredTime,
  tableCallsPath,
  tableCodePath,
  tableTimersPath,
  toDate,
  withZone,
} from '#records';
import { runningDay } from '#records/waitlist';
import { deleteField, type Search, serverTime, type Transaction } from '../documents';
import type { Resources, Trigger } from '../function';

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

interface Departure {
  shopkey: string;
  table: number;
  /** What was begun at the table after that is not theirs. */
  at: Date;
  /** Whoever orders after that is another party. */
  nextFrom: Date;
  movedTo: number | null;
  /** The guests had paid for the order as they placed it, and have just been served. */
  staysOn: boolean;
}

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
    const [table, movedTo] = [seatOf(before), seatOf(after)];
    // What a guest's device has written by itself seats nobody until it is checked.
    if (table === null || table === movedTo || before.orderinfo?.unchecked) return;
    const hasBecome = (state: OrderState) =>
      after.detail?.state === state && before.detail.state !== state && !isVoided(after.detail.shopkey);
    const isServed = hasBecome(OrderState.done);
    // Orders that are paid as they are placed have no such date.
    const [paidBefore, paid] = [before, after].map(({ orderinfo }) => toDate(orderinfo?.paydate));
    // What was ordered by mistake is ordered anew.
    if (hasBecome(OrderState.cancelled) && !paid) return;
    const nextFrom = paid && Number(paid) !== Number(paidBefore) ? paid : resources.now;
    // Guests may have left long before their last dish is marked as served.
    const at = isServed && paid ? paid : nextFrom;
    await endIfGone({ shopkey: before.detail.shopkey, table, at, nextFrom, movedTo, staysOn: isServed && !paid }, resources);
  },
};

async function endIfGone({ shopkey, table, at, nextFrom, movedTo, staysOn }: Departure, { documents, now }: Resources) {
  const shop = withZone((await documents.get(shopPath(shopkey))) ?? {});
  const isLater = (time: StoredTime | null | undefined, than = at) => Number(toDate(time)) > Number(than);
  await documents.transaction(async transaction => {
    const open = await transaction.list(openAtTable(shopkey, table, runningDay(shop, now).start));
    const seated = open.filter(({ data }) => seatOf(data) !== null);
    if (!seated.every(({ data }) => isLater(data.orderinfo.orderdate, nextFrom))) return;
    const codePath = tableCodePath(shopkey, table);
    // The date stays: what these guests have put into their shared cart is still theirs.
    if (staysOn && shop.setTableorderPassword) transaction.merge(codePath, { pwd: randomDigits(4) });
    if (staysOn) return;

    const mergedLinks = !isApproved(shop)
      ? []
      : await transaction.list({
          collection: qrLinksPath,
          where: [
            ['shopkey', '==', shopkey],
            ['mergeTableNo', '==', String(table)],
          ],
          limit: MOST_MERGED,
        });
    const timerPath = docIn(tableTimersPath(shopkey), table);
    const callPath = docIn(tableCallsPath(shopkey), table);
    const buffetPath = docIn(flexGroupsPath(shopkey), table);
    const [timer, call] = [await transaction.get(timerPath), await transaction.get(callPath)];
    const [buffet, code] = [await transaction.get(buffetPath), await transaction.get(codePath)];
    const taken = movedTo === null ? [] : await takenAlong(transaction, shopkey, table, movedTo);

    for (const { path, data } of taken) transaction.set(path, data);
    for (const { id } of mergedLinks) transaction.update(qrLinkPath(id), { mergeTableKey: deleteField(), mergeTableNo: deleteField() });
    // Guests who have ordered by the present code keep it.
    if (shop.setTableorderPassword && !isLater(code?.renewedDate))
      transaction.merge(codePath, seated.length ? { renewedDate: at, cartKey: newCartKey() } : newTableCode(serverTime()));
    if ((movedTo !== null || !shop.keepTableTimer) && !isLater(timer?.timerstart)) {
      const { pax, paxstart } = timer ?? {};
      // Staff may have counted the next guests already.
      if (isLater(paxstart)) transaction.set(timerPath, { pax, paxstart });
      else transaction.delete(timerPath);
    }
    if (!isLater(call?.createdDate)) transaction.delete(callPath);
    if (!isLater(buffet?.openedDate)) transaction.delete(buffetPath);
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
