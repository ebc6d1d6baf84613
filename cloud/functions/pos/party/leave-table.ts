import { docIn, isSameTable, seatOf, type Shop, shopPath, tableCallsPath, tableTimersPath, withZone } from '#records';
import type { Transaction } from '../../documents';
import type { Resources } from '../../function';
import { endBuffet } from './buffets';
import { tablesOf } from './merged-tables';
import { leadBack, moveParty } from './moved-parties';
import { type Departure, isLater, isOfNextGuests, openAtTable, partysStart } from './seating';
import { endCodes } from './table-codes';

/** What follows when a party has no more orders at its table, which the next one may have taken by then. */
export type Ending = (transaction: Transaction, departure: Departure, shop: Shop, isTaken: boolean) => Promise<void>;

export async function afterLastOrder(departure: Departure, { documents, now }: Resources, end: Ending) {
  const { shopkey, table, leftBefore, movedTo, isMoveUndone } = departure;
  const shop = withZone((await documents.get(shopPath(shopkey))) ?? {});
  await documents.transaction(async transaction => {
    const open = await transaction.list(openAtTable(shopkey, table, partysStart(shop, now)));
    const seated = open.filter(({ data }) => seatOf(data) !== null);
    if (seated.every(({ data }) => isLater(data.orderinfo.orderdate, leftBefore)))
      return end(transaction, departure, shop, seated.length > 0);
    const areAllBack = !seated.some(({ data }) => isSameTable(data.detail.tablenowas, movedTo));
    if (isMoveUndone && areAllBack) await leadBack(transaction, departure, movedTo!);
  });
}

/** Ends what the guests have left behind, and nothing that was begun at the table after them. */
export const clearTable: Ending = async (transaction, departure, shop, isTaken) => {
  const { movedTo } = departure;
  const { tables, part } = await tablesOf(transaction, shop, departure);
  // All is read before the first write: each of these reads, and gives back its writes.
  const endings = await Promise.all([
    movedTo !== null && moveParty(transaction, departure, movedTo, tables),
    shop.setTableorderPassword && endCodes(transaction, departure, tables, isTaken),
    (movedTo !== null || !shop.keepTableTimer) && endTimer(transaction, departure),
    endBuffet(transaction, departure),
    ...tables.map(table => endCall(transaction, departure, table)),
  ]);
  for (const write of endings) if (write) write();
  part();
};

async function endTimer(transaction: Transaction, departure: Departure) {
  const { shopkey, table, movedTo } = departure;
  const path = docIn(tableTimersPath(shopkey), table);
  const { timerstart, pax, paxstart, isPaxOfOthers } = (await transaction.get(path)) ?? {};
  return () => {
    if (isOfNextGuests(timerstart, departure)) return;
    // Staff may have counted the next guests already, or before this party came.
    if (isOfNextGuests(paxstart, departure) || (isPaxOfOthers && movedTo !== null)) transaction.set(path, { pax, paxstart });
    else transaction.delete(path);
  };
}

/** The tablets of merged tables call staff to where they stand. */
async function endCall(transaction: Transaction, { shopkey, leftAfter }: Departure, table: number) {
  const path = docIn(tableCallsPath(shopkey), table);
  const call = await transaction.get(path);
  return () => isLater(call?.createdDate, leftAfter) || transaction.delete(path);
}
