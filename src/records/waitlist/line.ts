import type { Query } from '../query';
import { toDate } from '../stamp';
import { twoDigits } from '../time-words';
import { type PlaceInLine, type WaitingEntry, waitingListPath } from '../waiting-list';
import { isWithin, type Period } from './days';

export const entriesOf = (shopkey: string, { start, end }: Period): Query<WaitingEntry> => ({
  collection: waitingListPath,
  where: [
    ['shopkey', '==', shopkey],
    ['createdate', '>=', start],
    ['createdate', '<', end],
  ],
  orderBy: [['createdate', 'desc']],
});

/** A party that is being called still counts. */
export const isInLine = ({ status }: Pick<PlaceInLine, 'status'>) => status === 'wait' || status === 'call' || status === 'recall';

export const registeredIn = (period: Period | undefined, parties: readonly PlaceInLine[]) =>
  period ? parties.filter(party => isWithin(period, toDate(party.createdate))) : [];

/** Seated and cancelled parties keep their numbers. */
export const lastNumber = (parties: readonly PlaceInLine[]) => Math.max(0, ...parties.map(party => party.number || 0));

/** Numbers begin anew with the business day, but none goes to two who wait at the same time: one of them may have come before it. */
export function numberAfter(last: number, line: readonly PlaceInLine[]): number {
  const next = last + 1;
  return line.some(party => party.number === next && isInLine(party)) ? numberAfter(next, line) : next;
}

/** "07": of the seated parties, the one that registered last. `parties` are newest first. */
export const nowServing = (parties: readonly PlaceInLine[]) => twoDigits(parties.find(party => party.status === 'confirm')?.number ?? 0);
