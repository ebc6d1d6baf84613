// Every member of a shop is told the ids of its gift cards. So a card pays only as often as tills there have read it by its number and CVV.
import { collectionPath, DAY_MS, docIn } from '#records';
import type { Reader, Writer } from '../documents';
import type { Resources } from '../function';

/** A card is charged with its bill, and that may be completed the day after. */
const READ_FOR_MS = 3 * DAY_MS;
/** Staff look at balances too. */
const MOST = 50;

interface Readings {
  /** Milliseconds. */
  at: number[];
}

interface Place {
  id: string;
  shopkey: string;
}

const readingsPath = ({ id, shopkey }: Place) => docIn(collectionPath<Readings>('server/rewards/readings'), `${id} ${shopkey}`);

export const readingsOf = async (reader: Reader, place: Place, now: Date) =>
  ((await reader.get(readingsPath(place)))?.at ?? []).filter(at => now.getTime() - at < READ_FOR_MS);

export const noteReading = (place: Place, { documents, now }: Resources) =>
  documents.transaction(async transaction => {
    const at = await readingsOf(transaction, place, now);
    transaction.set(readingsPath(place), { at: [...at, now.getTime()].slice(-MOST) });
  });

/** Gives what uses one up; nothing when there is none. */
export async function takeReading(transaction: Reader & Writer, place: Place, now: Date): Promise<(() => void) | undefined> {
  const [first, ...at] = await readingsOf(transaction, place, now);
  return first === undefined ? undefined : () => transaction.set(readingsPath(place), { at });
}
