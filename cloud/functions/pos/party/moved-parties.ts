import { type Brought, type CollectionPath, docIn, flexGroupsPath, tableMovesPath, tableTimersPath } from '#records';
import { serverTime, type Transaction } from '../../documents';
import type { Departure } from './seating';
import { takeCodesBack } from './table-codes';

/** Guests who move keep their number, their time and their buffet, unless others at that table have their own. */
async function takenAlong(transaction: Transaction, shopkey: string, from: number, to: number) {
  const kept = [tableTimersPath(shopkey), flexGroupsPath(shopkey)].map(async (collection: CollectionPath<Brought>) => {
    const [data, others] = await Promise.all([from, to].map(table => transaction.get(docIn(collection, table))));
    return data && !Object.values(others ?? {}).some(Boolean) ? [{ was: docIn(collection, from), path: docIn(collection, to), data }] : [];
  });
  return (await Promise.all(kept)).flat();
}

export async function moveParty(transaction: Transaction, { shopkey, table, partyMoved }: Departure, to: number, tables: number[]) {
  const taken = await takenAlong(transaction, shopkey, table, to);
  return () => {
    for (const { path, data } of taken) transaction.set(path, { ...data, cameFrom: table });
    const move = { from: table, to, movedDate: serverTime() };
    if (partyMoved) for (const each of tables) transaction.set(docIn(tableMovesPath(shopkey), each), move);
  };
}

/** A party has gone back from a table where others sit. So do its buffet, its time, its codes, and its guests who have not ordered yet. */
export async function leadBack(transaction: Transaction, { shopkey, table, partyMoved }: Departure, to: number) {
  const move = await transaction.get(docIn(tableMovesPath(shopkey), to));
  const taken = await takenAlong(transaction, shopkey, table, to);
  // Reads and writes, so it stands between the two.
  await takeCodesBack(transaction, shopkey, table, to);
  for (const { path, was, data } of taken.filter(({ data }) => data.cameFrom === to)) {
    transaction.set(path, { ...data, cameFrom: undefined });
    transaction.delete(was);
  }
  if (partyMoved && move?.to === table)
    transaction.set(docIn(tableMovesPath(shopkey), table), { from: table, to, movedDate: serverTime(), undoes: move.movedDate });
}
