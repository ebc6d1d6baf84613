import type { WallClock } from './shop-clock';

const MINUTES_A_DAY = 1440;

export const dayNames = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;
export type DayName = (typeof dayNames)[number];

/** The same time of day, some calendar days on. Not every day has 24 hours. */
export function addDays(date: Date, days: number): Date {
  const moved = new Date(date);
  moved.setDate(moved.getDate() + days);
  return moved;
}

/** On the device's calendar. */
export const midnightOf = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate());

/** The midnight with which the week of a date begins, on the weekday `startDay`: 0 is Sunday. */
export const weekStart = (date: Date, startDay: number) => addDays(midnightOf(date), -((date.getDay() - startDay + 7) % 7));

export const isSameDay = (one: Date, other: Date) => one.toDateString() === other.toDateString();

/** "AM 9:00" or "PM 12:30" as minutes since midnight; NaN for a text without a time, which lies in no range. */
export function minutesOfDay(text: string): number {
  const [, mark, hour, minute] = /(AM|PM) (\d{1,2}):(\d{2})/.exec(text) ?? [];
  return ((Number(hour) % 12) + (mark === 'PM' ? 12 : 0)) * 60 + Number(minute);
}

/** That time on a day; an invalid date for a text without a time. */
export function parseTimeString(text: string, day: Date): Date {
  return new Date(day.getFullYear(), day.getMonth(), day.getDate(), 0, minutesOfDay(text));
}

/**
 * Whether now lies in a range like "PM 5:00~AM 2:00" begun today, or yesterday. Both bounds count, and an end that is
 * not after the start lies on the next day.
 */
export function isInRange(range: string | null | undefined, now: WallClock, yesterday = false): boolean {
  const [start, end = NaN] = (range ?? '').split('~').map(minutesOfDay);
  const minutes = now.time / 60_000 + (yesterday ? MINUTES_A_DAY : 0);
  return start <= minutes && minutes <= (end > start ? end : end + MINUTES_A_DAY);
}

/** No day's hours are as long. The cloud reads them once for each order of a day. */
const LONGEST_HOURS = 500;

/** The same for a comma list of ranges. "Closed" and an empty text hold none. */
export const isInRanges = (text: string | null | undefined, now: WallClock, yesterday = false) =>
  (text ?? '')
    .slice(0, LONGEST_HOURS)
    .split(',')
    .some(range => isInRange(range, now, yesterday));

/** Whether the first range of a text begins in the afternoon or evening and ends in the morning. */
export function runsOvernight(text: string | null | undefined): boolean {
  const [start, end = ''] = (text ?? '').split('~');
  return start.includes('PM') && end.includes('AM');
}
