import { type CollectionPath, docIn, flexGroupsPath, tableMovesPath, type TableTimer, tableTimersPath } from '#records';
import { serverTime, type Transaction } from '../../documents';
import type { Departure } from './seating';
import { takeCodesBack } from './table-codes';

/** What two tables know of their guests: of those who go from one to the other, and of those who are there. */
async function readBoth(transaction: Transaction, shopkey: string, from: number, to: number) {
  const reading = [tableTimersPath(shopkey), flexGroupsPath(shopkey)].map(async (collection: CollectionPath<TableTimer>) => {
    const [was, path] = [from, to].map(table => docIn(collection, table));
    const [data, others] = await Promise.all([was, path].map(each => transaction.get(each)));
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

export async function moveParty(transaction: Transaction, { shopkey, table, partyMoved }: Departure, to: number, tables: number[]) {
  const known = await readBoth(transaction, shopkey, table, to);
  return () => {
    for (const { path, data, others } of known) {
      const taken = joined({ ...ownPart(data), cameFrom: table }, others);
      if (taken) transaction.set(path, taken);
    }
    const move = { from: table, to, movedDate: serverTime() };
    if (partyMoved) for (const each of tables) transaction.set(docIn(tableMovesPath(shopkey), each), move);
  };
}

/** A party has gone back from a table where others sit. So do its buffet, its time, its codes, and its guests who have not ordered yet. */
export async function leadBack(transaction: Transaction, { shopkey, table, partyMoved }: Departure, to: number) {
  const move = await transaction.get(docIn(tableMovesPath(shopkey), to));
  const known = await readBoth(transaction, shopkey, table, to);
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
