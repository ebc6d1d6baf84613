import {
  type CollectionPath,
  docIn,
  flexGroupsPath,
  MINUTE_MS,
  type TableFlexGroup,
  type TableMove,
  tableMovesPath,
  type TableTimer,
  tableTimersPath,
  toDate,
} from '#records';
import { serverTime, type Transaction } from '../../documents';
import { type Departure, isLater, isOfNextGuests } from './seating';
import { takeCodesBack } from './table-codes';

/** Whoever has sat down since the party left may be counted by now, or have a time or a buffet of their own. */
function leftBy(data: TableTimer & TableFlexGroup, departure: Departure): TableTimer | undefined {
  const { paxstart, timerstart, openedDate } = data;
  if (isOfNextGuests(timerstart ?? openedDate ?? paxstart, departure)) return undefined;
  return isOfNextGuests(paxstart, departure) ? { ...data, isPaxOfOthers: true } : data;
}

/** What two tables know of their guests: of those who go from one to the other, and of those who are there. */
async function readBoth(transaction: Transaction, departure: Departure, to: number) {
  const { shopkey, table: from } = departure;
  const reading = [tableTimersPath(shopkey), flexGroupsPath(shopkey)].map(async (collection: CollectionPath<TableTimer>) => {
    const [was, path] = [from, to].map(table => docIn(collection, table));
    const [known, others] = await Promise.all([was, path].map(each => transaction.get(each)));
    const data = known && leftBy(known, departure);
    return data ? [{ was, path, data, others }] : [];
  });
  return (await Promise.all(reading)).flat();
}

/**
 * Guests who move keep their number, their time and their buffet, unless others at that table have their own. Where those were only counted,
 * their number stays, and the time comes to it.
 */
function joined(data: TableTimer, others: TableTimer = {}): TableTimer | undefined {
  if (!Object.values(others).some(Boolean)) return data;
  const { timerstart, pax, paxstart } = others;
  return data.timerstart && !timerstart ? { ...data, pax, paxstart, isPaxOfOthers: true } : undefined;
}

/** What the party takes along. The number of those who were counted there before it stays. */
function ownPart({ isPaxOfOthers, pax, paxstart, ...time }: TableTimer): TableTimer {
  return isPaxOfOthers ? time : { ...time, pax, paxstart };
}

export async function moveParty(transaction: Transaction, departure: Departure, to: number, tables: number[]) {
  const { shopkey, table, leftAfter, partyMoved, isMoveUndone } = departure;
  const known = await readBoth(transaction, departure, to);
  const [last, back] = await Promise.all([table, to].map(each => transaction.get(docIn(tableMovesPath(shopkey), each))));
  return () => {
    for (const { path, data, others } of known) {
      const taken = joined({ ...ownPart(data), cameFrom: table }, others);
      if (taken) transaction.set(path, taken);
    }
    if (!partyMoved || isSameMove(last, to, back, leftAfter)) return;
    // Whoever has scanned the code of the table that the party leaves sits there.
    const undoes = isMoveUndone && back?.to === table ? back.movedDate : undefined;
    const move = { from: table, to, movedDate: serverTime(), undoes };
    for (const each of tables) transaction.set(docIn(tableMovesPath(shopkey), each), move);
  };
}

/** Each of a party's dockets comes by here. All its guests must know one date of the move, by which an undoing names it. */
function isSameMove(last: TableMove | undefined, to: number, back: TableMove | undefined, leftAfter: Date) {
  const isRecent = last?.to === to && isLater(last.movedDate, new Date(leftAfter.getTime() - MINUTE_MS));
  return isRecent && !isLater(back?.movedDate, toDate(last.movedDate));
}

/** A party has gone back from a table where others sit. So do its buffet, its time, its codes, and its guests who have not ordered yet. */
export async function leadBack(transaction: Transaction, departure: Departure, to: number) {
  const { shopkey, table, partyMoved } = departure;
  const move = await transaction.get(docIn(tableMovesPath(shopkey), to));
  const known = await readBoth(transaction, departure, to);
  // Reads and writes, so it stands between the two.
  await takeCodesBack(transaction, shopkey, table, to);
  for (const { path, was, data, others } of known.filter(({ data }) => data.cameFrom === to)) {
    const { cameFrom: _, ...own } = ownPart(data);
    const taken = joined(own, others);
    if (!taken) continue;
    transaction.set(path, { ...taken, isPaxOfOthers: undefined });
    if (data.isPaxOfOthers) transaction.set(was, { pax: data.pax, paxstart: data.paxstart });
    else transaction.delete(was);
  }
  if (partyMoved && move?.to === table)
    transaction.set(docIn(tableMovesPath(shopkey), table), { from: table, to, movedDate: serverTime(), undoes: move.movedDate });
}
