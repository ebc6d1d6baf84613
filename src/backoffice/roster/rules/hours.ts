import { isSameDay, MINUTE_MS, roundToCent, toDate, type WageEntry } from '#records';
import { type RosterRecord, type Span, spansOf } from '#records/roster';

const MINUTES_A_DAY = 1440;

export const BUCKETS = ['weekday', 'sat', 'sun', 'hol'] as const;
export type Bucket = (typeof BUCKETS)[number];
export type Buckets = Record<Bucket, number>;

/** A member's week, in minutes. */
export interface WeekTotals {
  rostered: Buckets;
  worked: Buckets;
  /** Worked as a percentage of rostered time; 0 without either. */
  attendrate: number;
}

export const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);

/** The time that has passed, so a night on which the clocks change is an hour longer or shorter. Seconds and whole days do not count. */
function minutesBetween(start: number, end: number): number {
  const minutes = Math.floor(end / MINUTE_MS) - Math.floor(start / MINUTE_MS);
  return ((minutes % MINUTES_A_DAY) + MINUTES_A_DAY) % MINUTES_A_DAY;
}

const shiftSpans = (record: RosterRecord) => spansOf(record, toDate(record.rosterStart));

export const rosteredMinutes = (record: RosterRecord, lengthOf: (span: Span) => number) =>
  sum(shiftSpans(record).map(lengthOf)) / MINUTE_MS;

/** Before breaks. Unfinished work counts only on the day it began, and only once it has begun. */
export function attendedMinutes({ attendedDate, finishedDate }: RosterRecord, now: Date): number {
  if (!attendedDate) return 0;
  if (finishedDate) return minutesBetween(attendedDate.toMillis(), finishedDate.toMillis());
  const start = toDate(attendedDate);
  return isSameDay(start, now) && start < now ? minutesBetween(+start, +now) : 0;
}

export const breakMinutes = ({ breaktime }: RosterRecord) => Math.max(Math.round(Number(breaktime) * 60) || 0, 0);

/** A break never takes more than its own day's time. */
const workedMinutes = (record: RosterRecord, now: Date) => Math.max(attendedMinutes(record, now) - breakMinutes(record), 0);

export function isTooShort(record: RosterRecord): boolean {
  const { attendedDate: start, finishedDate: finish } = record;
  return !!start && !!finish && (finish.toMillis() - start.toMillis()) / MINUTE_MS - breakMinutes(record) < 15;
}

/** Whole minutes after the start of the earliest shift that there is; 0 within the threshold. */
export function checkLate(record: RosterRecord, lateTimeFrom?: number | null): number {
  const starts = shiftSpans(record).map(({ start }) => +start);
  const due = starts.length ? Math.min(...starts) : +toDate(record.rosterStart);
  const minutes = (Number(toDate(record.attendedDate)) - due) / MINUTE_MS;
  return minutes > (lateTimeFrom ?? 0) ? Math.floor(minutes) : 0;
}

export const weekdayOf = (record: RosterRecord) => toDate(record.rosterStart).getDay();

/** The weekdays that are holidays: one marked record makes the day one for everybody. */
export const holidaysIn = (records: RosterRecord[]) => new Set(records.filter(({ holiday }) => holiday).map(weekdayOf));

/** A night's hours all belong to the day on which it began. */
export function weekTotals(records: RosterRecord[], holidays: Set<number>, now: Date, lengthOf: (span: Span) => number): WeekTotals {
  const rostered = { weekday: 0, sat: 0, sun: 0, hol: 0 };
  const worked = { ...rostered };
  for (const record of records) {
    const weekday = weekdayOf(record);
    const bucket = holidays.has(weekday) ? 'hol' : weekday === 0 ? 'sun' : weekday === 6 ? 'sat' : 'weekday';
    rostered[bucket] += rosteredMinutes(record, lengthOf);
    worked[bucket] += workedMinutes(record, now);
  }
  const planned = sum(Object.values(rostered));
  return { rostered, worked, attendrate: planned && Math.round((10_000 * sum(Object.values(worked))) / planned) / 100 };
}

const RATES = { weekday: 'weekday', sat: 'weekend', sun: 'weekend', hol: 'holiday' } as const;

export const rateOf = (wage: WageEntry | undefined, bucket: Bucket) => Number(wage?.[RATES[bucket]]) || 0;

export const payFor = (minutes: Buckets, wage: WageEntry | undefined, bucket: Bucket) =>
  roundToCent((minutes[bucket] * rateOf(wage, bucket)) / 60);

/** "7h 30m", "45m", "2h"; nothing for none. */
export const durationText = (minutes: number) =>
  [minutes >= 60 && `${Math.floor(minutes / 60)}h`, minutes % 60 && `${minutes % 60}m`].filter(Boolean).join(' ');
