import { DAY_MS } from './durations';
import type { Shop } from './shop';

type Zoned = Pick<Shop, 'timeZoneId'>;

const USUAL_ZONE = 'Australia/Brisbane';

/**
 * What the calendar and the clock on a shop's wall show. Opening hours, time windows and prices go by it.
 * It is no moment, and so no `Date`: a device elsewhere would read another hour from one.
 */
export interface WallClock {
  /** "2026-03-04T18:05:09" */
  readonly text: string;
  /** 0 is Sunday. */
  readonly weekday: number;
  /** The time of day in milliseconds: 6 pm is 18 hours, also on the days the clocks change. */
  readonly time: number;
}

/** The clock that shows "2026-03-04T18:05". */
export function wallClock(text: string): WallClock {
  const shown = new Date(`${text}Z`);
  return { text, weekday: shown.getUTCDay(), time: shown.getTime() % DAY_MS };
}

/** The shop's clock at a moment. A shop without a zone goes by this device's; a function asks `withZone` first. */
export function shopClock({ timeZoneId }: Zoned, moment: Date): WallClock {
  return wallClock((clockIn(timeZoneId)?.format(moment) ?? moment.toLocaleString('sv-SE')).replace(' ', 'T'));
}

/** The moment at which the shop's clock shows "2026-03-04T18:05". An hour that the clocks skip counts as the one after it. */
export function momentOf(shop: Zoned, text: string): Date {
  const shown = Date.parse(`${text}Z`);
  const offsetAt = (moment: number) => Date.parse(`${shopClock(shop, new Date(moment)).text}Z`) - moment;
  const [before, after] = [offsetAt(shown - DAY_MS), offsetAt(shown + DAY_MS)];
  return new Date(shown - ([before, after].find(offset => offsetAt(shown - offset) === offset) ?? before));
}

/** "2026-03-04": the date in the shop at a moment. */
export const dateIn = (shop: Zoned, moment: Date) => shopClock(shop, moment).text.slice(0, 10);

/** From the first moment of one date until before the first of the date after the other. */
export const periodIn = (shop: Zoned, first: string, last: string) => ({
  from: momentOf(shop, `${first}T00:00`),
  before: momentOf(shop, `${dateAfter(last, 1)}T00:00`),
});

/** "2026-03-04", some calendar days on or back. */
export const dateAfter = (date: string, days: number) => new Date(Date.parse(date) + days * DAY_MS).toISOString().slice(0, 10);

/** "2026-03", some months on or back. */
export function monthAfter(month: string, months: number): string {
  const first = new Date(`${month}-01`);
  first.setUTCMonth(first.getUTCMonth() + months);
  return first.toISOString().slice(0, 7);
}

export const lastDayOf = (month: string) => dateAfter(`${monthAfter(month, 1)}-01`, -1);

/** The shop as the functions see it, whose own zone means nothing: without one it has that of the device that asks. */
export function withZone<S extends Zoned>(shop: S, ofDevice?: string): S {
  return { ...shop, timeZoneId: knownZone(shop.timeZoneId) ?? knownZone(ofDevice) ?? USUAL_ZONE };
}

export const deviceZone = () => new Intl.DateTimeFormat().resolvedOptions().timeZone;

/** A date whose local fields show the clock, to word it or to count days. Never to be stored or compared as a moment. */
export const localDate = ({ text }: WallClock) => new Date(text);

/** The same for the functions' papers and books, which must not depend on whose device asked. */
export const shopDate = (shop: Zoned, moment: Date) => localDate(shopClock(withZone(shop), moment));

const knownZone = (timeZone: string | undefined) => clockIn(timeZone)?.resolvedOptions().timeZone;

/** By the zone's proper name. Making one takes about a millisecond, and a till reads the clock at every tap. */
const clocks = new Map<string, Intl.DateTimeFormat>();

function clockIn(timeZone: string | undefined): Intl.DateTimeFormat | undefined {
  if (!timeZone) return undefined;
  if (clocks.has(timeZone)) return clocks.get(timeZone);
  try {
    const clock = new Intl.DateTimeFormat('sv-SE', { timeZone, dateStyle: 'short', timeStyle: 'medium' });
    clocks.set(clock.resolvedOptions().timeZone, clock);
    return clock;
  } catch {
    return undefined;
  }
}
