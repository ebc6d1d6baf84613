import { HOUR_MS } from './durations';

/** Most shops leave the reset hour at midnight, and some cook on. An older order was forgotten, and goes with its day. */
export const LONGEST_COOKING_MS = 2 * HOUR_MS;

/** From `start` up to, but without, `end`. */
export interface BusinessDay {
  start: Date;
  end: Date;
}

/** The business day that begins on a calendar date. It ends when the next begins, also on the nights the clocks change. */
export function businessDayOn(date: Date, resettime?: number | null): BusinessDay {
  const startOf = (days: number) => new Date(date.getFullYear(), date.getMonth(), date.getDate() + days, resettime ?? 0);
  return { start: startOf(0), end: startOf(1) };
}

/** The business day that is running: before the hour `resettime`, still yesterday's. */
export function businessDay(now: Date, resettime?: number | null): BusinessDay {
  const today = businessDayOn(now, resettime);
  return now >= today.start ? today : businessDayOn(new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1), resettime);
}
