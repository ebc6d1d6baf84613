import { type Changes, isSameDay, toDate } from '#records';
import { dayIn, dayRecordId, type RosterRecord, rosterRecordPath, timeOn } from '#records/roster';
import { tellFailure } from '#ui';
import { isoDate } from '#ui/datepicker';
import type { RosterPage } from './roster.page';
import type { RosterMember } from './rules/members';
import type { Fields } from './rules/shift-changes';
import { recordOfDay } from './rules/week';

/** False, after a word to the person, when it was not stored. */
async function stored(page: RosterPage, whatFailed: string, write: Promise<unknown>): Promise<boolean> {
  try {
    await write;
    return true;
  } catch (error) {
    tellFailure(page.messages, whatFailed, error);
    return false;
  }
}

/** Changes a member's record of a day as it is stored now, or begins it. */
export function writeDay(page: RosterPage, member: RosterMember, day: Date, whatFailed: string, change: (stored?: RosterRecord) => Fields) {
  const { db, shopkey, shopdata } = page;
  const id = recordOfDay(page.attenderList, member.uid, day)?.id ?? dayRecordId(member.uid, isoDate(day));
  const write = db.transaction(async transaction => {
    const stored = await transaction.get(rosterRecordPath(shopkey, id));
    if (stored && isSameDay(dayIn(shopdata, toDate(stored.rosterStart)), day))
      return transaction.update(rosterRecordPath(shopkey, id), change(stored));
    const { uid, name, role } = member;
    // A record that was begun in another time zone, or has moved past midnight, keeps the id of this day.
    const path = rosterRecordPath(shopkey, stored ? db.newId() : id);
    transaction.set(path, { uid, name, role: role ?? 'staff', rosterStart: timeOn(shopdata, day, 0), ...change() });
  });
  return stored(page, whatFailed, write);
}

/**
 * Changes or deletes a record as it is stored now. `change` answers nothing when what it was about has gone. A deletion takes that
 * for done: it may be its own, whose answer was lost.
 */
export function writeRecord(
  page: RosterPage,
  id: string,
  whatFailed: string,
  change: (stored: RosterRecord) => Changes<RosterRecord> | 'delete' | undefined,
  { mayBeGone = false } = {},
) {
  const path = rosterRecordPath(page.shopkey, id);
  const write = page.db.transaction(async transaction => {
    const record = await transaction.get(path);
    const changes = record && change(record);
    if (!changes && mayBeGone) return;
    if (!changes) throw Object.assign(new Error('The record has changed.'), { code: 'not-found' });
    if (changes === 'delete') transaction.delete(path);
    else transaction.update(path, changes);
  });
  return stored(page, whatFailed, write);
}
