import type { Database } from '#platform';
import { type Changes, type WaitingEntry, waitingEntryPath, type WaitingStatus } from '#records';

/**
 * Changes an entry only while it has one of these statuses, and gives it as it was; nothing if another device came first.
 * The SDK asks again when only the answer was lost: a change with a `moveId` is then not taken for another device's.
 * Needs the server: a call or a cancellation that arrived an hour later would be wrong.
 */
export async function changeEntry(db: Database, id: string, from: WaitingStatus[], changes: Changes<WaitingEntry>) {
  if (db.offline) throw Object.assign(new Error('There is no connection.'), { code: 'unavailable' });
  let before: WaitingEntry | undefined;
  return db.transaction(async transaction => {
    const stored = await transaction.get(waitingEntryPath(id));
    if (before && changes.moveId && stored?.moveId === changes.moveId) return before;
    if (!stored || !from.includes(stored.status)) return undefined;
    transaction.update(waitingEntryPath(id), changes);
    return (before = stored);
  });
}
