// Guests' phones, the kiosk and the cloud have to agree on the day, so the waitlist goes by the shop's clock.
// A date is of the form "2026-03-04".
import type { BusinessDay } from '../business-day';
import { HOUR_MS } from '../durations';
import type { Shop } from '../shop';
import { dateAfter, dateIn, momentOf, shopClock, wallClock } from '../shop-clock';
import { minutesOfDay } from '../time-text';
import { twoDigits } from '../time-words';

export type ShopTimes = Pick<Shop, 'timeZoneId' | 'resettime' | 'openhours'>;
/** From `start` up to, but without, `end`. */
export type Period = BusinessDay;

export const isWithin = ({ start, end }: Period, moment: Date | undefined) => !!moment && start <= moment && moment < end;

const at = (shop: ShopTimes, date: string, minutes: number) =>
  momentOf(shop, `${date}T${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`);

const resetMinutes = (shop: ShopTimes) => (Number(shop.resettime) || 0) * 60;

/** The date on which the running business day began. */
export function runningDate(shop: ShopTimes, now: Date): string {
  const { text, time } = shopClock(shop, now);
  return dateAfter(text.slice(0, 10), time / 60_000 < resetMinutes(shop) ? -1 : 0);
}

export const dayWindow = (shop: ShopTimes, date: string): Period => ({
  start: at(shop, date, resetMinutes(shop)),
  end: at(shop, dateAfter(date, 1), resetMinutes(shop)),
});

export const runningDay = (shop: ShopTimes, now: Date) => dayWindow(shop, runningDate(shop, now));

/** From a date's first opening to its last closing; a break counts as open. Nothing for a day without hours. */
export function openingWindow(shop: ShopTimes, date: string): Period | undefined {
  const times = (shop.openhours?.[wallClock(`${date}T00:00`).weekday]?.text ?? '').split(/[~,]/).map(minutesOfDay);
  const [opens, closes] = [times[0], times[times.length - 1]];
  if (times.length < 2 || Number.isNaN(opens + closes)) return undefined;
  return { start: at(shop, date, opens), end: at(shop, closes > opens ? date : dateAfter(date, 1), closes) };
}

/** The hours that run now, which after midnight may be yesterday's; else those of the running business day. */
export function currentHours(shop: ShopTimes, now: Date): Period | undefined {
  const today = dateIn(shop, now);
  const running = [today, dateAfter(today, -1)].map(date => openingWindow(shop, date)).find(hours => hours && isWithin(hours, now));
  return running ?? openingWindow(shop, runningDate(shop, now));
}

/** Nobody waits longer. */
const LONGEST_WAIT_MS = 4 * HOUR_MS;

/** When those have come whom staff call today. In a shop that stays open past its reset hour, some came before it. */
export function callingPeriod(shop: ShopTimes, now: Date): Period {
  const [day, hours] = [runningDay(shop, now), currentHours(shop, now)];
  const earliest = new Date(now.getTime() - LONGEST_WAIT_MS);
  return hours && isWithin(hours, now) && earliest < day.start ? { start: earliest, end: day.end } : day;
}
