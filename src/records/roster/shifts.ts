import type { Shop } from '../shop';
import { localDate, momentOf, shopClock } from '../shop-clock';
import { minutesOfDay } from '../time-text';
import type { RosterRecord, ShiftEntry } from './record';

export interface Span {
  start: Date;
  end: Date;
}

const MINUTES_A_DAY = 1440;

export function shiftsOf({ rosterArr }: Pick<RosterRecord, 'rosterArr'>): ShiftEntry[] {
  const slots = Array.isArray(rosterArr) ? rosterArr : [];
  return slots.flatMap(slot => (typeof slot === 'string' ? { time: slot } : (slot ?? []))).filter(({ time }) => time);
}

/** The day of a moment on the shop's calendar. Its hours mean nothing. */
export const dayIn = (shop: Shop, moment: Date) => localDate(shopClock(shop, moment));

/** The moment at which the shop's clock shows a time of that day, in minutes. */
export function timeOn(shop: Shop, day: Date, minutes: number): Date {
  const shown = new Date(Date.UTC(day.getFullYear(), day.getMonth(), day.getDate(), 0, minutes));
  return momentOf(shop, shown.toISOString().slice(0, 16));
}

/** When a shift begins and ends on a day. Undefined for a text that is no shift. */
export function spanOf(shop: Shop, { time }: ShiftEntry, day: Date): Span | undefined {
  const [start, end = NaN] = time.split('~').map(minutesOfDay);
  if (Number.isNaN(start + end)) return undefined;
  return { start: timeOn(shop, day, start), end: timeOn(shop, day, end < start ? end + MINUTES_A_DAY : end) };
}

export const spansOf = (shop: Shop, record: Pick<RosterRecord, 'rosterArr'>, day: Date) =>
  shiftsOf(record).flatMap(shift => spanOf(shop, shift, day) ?? []);
