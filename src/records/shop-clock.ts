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
  return { text, weekday: shown.getUTCDay(), time: shown.getTime() % 86_400_000 };
}

/** The shop's clock at a moment. A shop without a zone goes by this device's; a function asks `withZone` first. */
export function shopClock({ timeZoneId }: Zoned, moment: Date): WallClock {
  return wallClock(moment.toLocaleString('sv-SE', { timeZone: knownZone(timeZoneId) }).replace(' ', 'T'));
}

/** The shop as the functions see it, whose own zone means nothing: without one it has that of the device that asks. */
export function withZone<S extends Zoned>(shop: S, ofDevice?: string): S {
  return { ...shop, timeZoneId: knownZone(shop.timeZoneId) ?? knownZone(ofDevice) ?? USUAL_ZONE };
}

export const deviceZone = () => new Intl.DateTimeFormat().resolvedOptions().timeZone;

/** A date whose local fields show the clock, to word it or to count days. Never to be stored or compared as a moment. */
export const localDate = ({ text }: WallClock) => new Date(text);

/** The same for the functions' papers and books, which must not depend on whose device asked. */
export const shopDate = (shop: Zoned, moment: Date) => localDate(shopClock(withZone(shop), moment));

function knownZone(timeZone: string | undefined): string | undefined {
  try {
    return timeZone ? new Intl.DateTimeFormat('en', { timeZone }).resolvedOptions().timeZone : undefined;
  } catch {
    return undefined;
  }
}
