import { inject } from '@angular/core';
import { ShopMembers } from '#admin';
import { Database, keepWatching } from '#platform';
import { addDays, type Changes, type Condition, isSameDay, toDate } from '#records';
import { dayIn, dayRecordId, type RosterRecord, rosterPath, rosterRecordPath, timeOn } from '#records/roster';
import { isoDate } from '#ui/datepicker';
import { type Grid, gridOf } from './grid/grid';
import { formerMembers, type RosterMember, rosterMembers } from './rules/members';
import type { Fields } from './rules/shift-changes';
import { type ListedRecord, listedRecord, recordOfDay, weekOf } from './rules/week';
import type { RosterSession } from './session';

/** The members and their records of the shown week, as the grid shows them. */
export class WeekRecords {
  private readonly db = inject(Database);
  private readonly shopMembers = inject(ShopMembers);

  week = weekOf(new Date(), 0);
  memberList: RosterMember[] = [];
  hidingMember: RosterMember[] = [];
  /** The week's records, earliest first. */
  attenderList: ListedRecord[] = [];
  viewWorktime = false;
  grid?: Grid;
  loading = true;
  failed = false;
  /** The server does not vouch for the records that are shown. */
  stale = false;

  constructor(private readonly session: RosterSession) {}

  async getStaff() {
    this.failed = false;
    try {
      Object.assign(this, rosterMembers(await this.session.held.latest('members', this.shopMembers.list(this.session.shopkey))));
      this.loading = false;
      this.showRecords();
    } catch (error) {
      console.warn('The members did not load.', error);
      this.failed = true;
    }
  }

  getAttenderWeek() {
    const { shopkey, shopdata, viewer, readsAll } = this.session;
    const { startDate, endDate } = this.week;
    const where: Condition<RosterRecord>[] = [
      ['rosterStart', '>=', timeOn(shopdata, startDate, 0)],
      ['rosterStart', '<', timeOn(shopdata, addDays(endDate, 1), 0)],
    ];
    if (!readsAll) where.push(['uid', '==', viewer.uid]);
    this.attenderList = [];
    this.session.held.open('week', () =>
      keepWatching(
        this.db,
        { collection: rosterPath(shopkey), where, orderBy: [['rosterStart', 'desc']] },
        {
          next: ({ docs }) => {
            this.attenderList = docs.map(({ id, data }) => listedRecord(this.session.shopdata, id, data)).reverse();
            this.showRecords();
          },
          live: isLive => {
            // Every query begins with the device's copy; only a lasting one is worth a remark.
            if (!isLive) return this.session.held.after('stale', 2000, () => (this.stale = true));
            this.session.held.release('stale');
            this.stale = false;
          },
        },
      ),
    );
  }

  private showRecords() {
    if (this.loading) return;
    this.memberList.push(...formerMembers(this.attenderList, [...this.memberList, ...this.hidingMember]));
    this.getTotalHours();
  }

  getTotalHours() {
    const { week, memberList: members, attenderList: records, viewWorktime } = this;
    const { shopdata: shop, viewer } = this.session;
    this.grid = gridOf({ week, members, records, shop, viewer, viewWorktime, now: new Date() });
  }

  showWorktime(shown: boolean) {
    this.viewWorktime = shown;
    this.getTotalHours();
  }

  /** Changes a member's record of a day as it is stored now, or begins it. */
  writeDay(member: RosterMember, day: Date, whatFailed: string, change: (stored?: RosterRecord) => Fields) {
    const { shopkey, shopdata } = this.session;
    const id = recordOfDay(this.attenderList, member.uid, day)?.id ?? dayRecordId(member.uid, isoDate(day));
    const write = this.db.transaction(async transaction => {
      const stored = await transaction.get(rosterRecordPath(shopkey, id));
      if (stored && isSameDay(dayIn(shopdata, toDate(stored.rosterStart)), day))
        return transaction.update(rosterRecordPath(shopkey, id), change(stored));
      const { uid, name, role } = member;
      // A record that was begun in another time zone, or has moved past midnight, keeps the id of this day.
      const path = rosterRecordPath(shopkey, stored ? this.db.newId() : id);
      transaction.set(path, { uid, name, role: role ?? 'staff', rosterStart: timeOn(shopdata, day, 0), ...change() });
    });
    return this.session.write(whatFailed, write);
  }

  /**
   * Changes or deletes a record as it is stored now. `change` answers nothing when what it was about has gone. A deletion takes that
   * for done: it may be its own, whose answer was lost.
   */
  writeRecord(
    id: string,
    whatFailed: string,
    change: (stored: RosterRecord) => Changes<RosterRecord> | 'delete' | undefined,
    { mayBeGone = false } = {},
  ) {
    const path = rosterRecordPath(this.session.shopkey, id);
    const write = this.db.transaction(async transaction => {
      const record = await transaction.get(path);
      const changes = record && change(record);
      if (!changes && mayBeGone) return;
      if (!changes) throw Object.assign(new Error('The record has changed.'), { code: 'not-found' });
      if (changes === 'delete') transaction.delete(path);
      else transaction.update(path, changes);
    });
    return this.session.write(whatFailed, write);
  }
}
