// The week as the grid shows it. What the viewer may not see is not in it.
import { isSameDay, type Shop, sumOf } from '#records';
import { dayIn, type ShiftEntry, shiftsOf } from '#records/roster';
import * as hours from '../rules/hours';
import { canGenerate, dividerBefore, type RosterMember } from '../rules/members';
import { shiftTimeText, timeOfDay } from '../rules/typed-time';
import { sightOf, type RosterViewer } from '../rules/viewer';
import { type Column, type ListedRecord, openHourRecalc, type Week } from '../rules/week';

export interface GridColumn extends Column {
  today: boolean;
  holiday: boolean;
  /**
   * True only where the day's opening hours read exactly 'Closed'; a day without an entry counts
   * as open.
   */
  closed: boolean;
  /** The day's rostered time of all listed members. */
  total: string;
}

/** One record in a day's cell. */
export interface Block {
  record: ListedRecord;
  shifts: ShiftEntry[];
  /**
   * Absent when the viewer may not see attendance, and when the record has neither times nor a
   * break.
   */
  work?: { state: 'working' | 'finished' | 'break'; times: string; breakText: string; tooShort: boolean };
  /**
   * Also 0 when lateness is hidden from the viewer, so 0 does not prove that the member was on
   * time.
   */
  lateTime: number;
}

interface Line<Value> {
  bucket: hours.Bucket;
  value: Value;
}

interface GridRow {
  member: RosterMember;
  divider?: string;
  /**
   * A row with false is still in `rows`, so whoever draws or counts rows has to filter by this.
   */
  visible: boolean;
  own: boolean;
  generator: boolean;
  /** By column. */
  cells: Block[][];
  rostered: Line<string>[];
  worked: Line<string>[];
  /**
   * 0 when attendance is hidden from the viewer.
   */
  attendrate: number;
  /** Absent without any rate. */
  pay?: { rostered: number; lines: Line<number>[]; worked: number };
}

export interface Grid {
  columns: GridColumn[];
  rows: GridRow[];
  /** The rows are still those of the week before, and not to be seen. */
  awaited?: boolean;
}

interface Source {
  week: Week;
  members: RosterMember[];
  records: ListedRecord[];
  shop: Shop;
  viewer: RosterViewer;
  viewWorktime: boolean;
  now: Date;
}

/**
 * The trailing space belongs to the prefix: 270 minutes on a Saturday read 'Sat 4h 30m'.
 */
const PREFIXES = { weekday: '', sat: 'Sat ', sun: 'Sun ', hol: 'Hol ' };

/** "PM 5:03" on the shop's clock. Midnight's hour is 12, unlike that of a shift. */
export const workTimeText = (shop: Shop, time: Date | undefined) =>
  time ? shiftTimeText(timeOfDay(shop, time)).replace(' 0:', ' 12:') : '';

/**
 * Takes even the current time from its caller. Column totals count the records of listed members
 * only, so a record whose uid is not among `members` adds to no row and no total.
 */
export function gridOf({ week, members, records, shop, viewer, viewWorktime, now }: Source): Grid {
  const options = shop.roster_options ?? {};
  const holidays = hours.holidaysIn(records);
  const recordsOf = (uid: string) => records.filter(record => record.uid === uid);
  // Compares weekdays, not dates. `records` must therefore span no more than one week, or a record
  // of another week would land in the same column.
  const on = ({ weekDate }: Column, list: ListedRecord[]) => list.filter(record => hours.weekdayOf(record) === weekDate.getDay());
  const listed = members.flatMap(({ uid }) => recordsOf(uid));
  const openhours = openHourRecalc(week, shop.openhours);

  const columns = week.columns.map((column, at) => ({
    ...column,
    today: isSameDay(column.weekDate, dayIn(shop, now)),
    holiday: holidays.has(column.weekDate.getDay()),
    closed: openhours[at]?.text === 'Closed',
    total: hours.durationText(hours.sum(on(column, listed).map(hours.rosteredMinutes))),
  }));

  // The order of `members` matters: each divider is decided against the member just before, and
  // the first has none before it.
  const rows = members.map((member, at): GridRow => {
    const own = recordsOf(member.uid);
    // Decided once for each member. Without attendance, the work in the cells, the worked lines
    // and the rate are left out together.
    const sight = sightOf(viewer, member.uid, options, viewWorktime);
    const totals = hours.weekTotals(own, holidays, shop, now);
    const blockOf = (record: ListedRecord): Block => ({
      record,
      shifts: shiftsOf(record),
      work: sight.attendance ? workOf(shop, record) : undefined,
      lateTime: sight.lateness ? hours.checkLate(record, options.lateTimeFrom) : 0,
    });
    return {
      member,
      divider: dividerBefore(member, members[at - 1]),
      visible: sight.row,
      own: member.uid === viewer.uid,
      generator: member.role === 'owner' || canGenerate(member),
      cells: week.columns.map(column => on(column, own).map(blockOf)),
      rostered: timeLines(totals.rostered),
      worked: sight.attendance ? timeLines(totals.worked) : [],
      attendrate: sight.attendance ? totals.attendrate : 0,
      pay: payOf(member, totals),
    };
  });
  return { columns, rows };
}

/**
 * A break without attendance still gives a result, with empty times. A finish without a start
 * counts as finished and leaves the left side of the `~` empty. The star marks modified hours, as
 * in '*PM 9:55 ~ AM 2:10'.
 */
function workOf(shop: Shop, record: ListedRecord): Block['work'] {
  const { attendedDate, finishedDate, modified } = record;
  const breakText = hours.durationText(hours.breakMinutes(record));
  if (!attendedDate && !finishedDate) return breakText ? { state: 'break', times: '', breakText, tooShort: false } : undefined;
  return {
    state: finishedDate ? 'finished' : 'working',
    times: `${modified ? '*' : ''}${workTimeText(shop, attendedDate)} ~ ${workTimeText(shop, finishedDate)}`,
    breakText,
    tooShort: hours.isTooShort(record),
  };
}

/**
 * Buckets without minutes give no line; the rest keep the order of `BUCKETS`.
 */
const timeLines = (minutes: hours.Buckets) =>
  hours.BUCKETS.filter(bucket => minutes[bucket]).map(bucket => ({
    bucket,
    value: PREFIXES[bucket] + hours.durationText(minutes[bucket]),
  }));

/**
 * Only buckets with a rate count. If weekdays and Saturdays are paid but work was done on Saturday
 * alone, `lines` has one entry while `rostered` still sums both. The worked total is added up from
 * the lines, so the two agree.
 */
function payOf({ wage }: RosterMember, { rostered, worked }: hours.WeekTotals): GridRow['pay'] {
  const paid = hours.BUCKETS.filter(bucket => hours.rateOf(wage, bucket));
  if (!paid.length) return undefined;
  const lines = paid.filter(bucket => worked[bucket]).map(bucket => ({ bucket, value: hours.payFor(worked, wage, bucket) }));
  return { rostered: sumOf(paid, bucket => hours.payFor(rostered, wage, bucket)), lines, worked: sumOf(lines, ({ value }) => value) };
}
