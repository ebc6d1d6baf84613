// The payment platform's clock, its business days, and when it pays out.
import { HOUR_MS } from '../durations';
import { PAYOUT_ZONE, payoutEventsPath, type PayoutEvent } from '../payout';
import type { Query } from '../query';
import type { Shop } from '../shop';
import { dateAfter, localDate, momentOf, shopClock } from '../shop-clock';
import { twoDigits } from '../time-words';

type Zoned = Pick<Shop, 'timeZoneId'>;

/** The platform cuts its days by its summer time all year. */
const PLATFORM_AHEAD_MS = 2 * HOUR_MS;

const hasOffset = (eventDate: string) => /(Z|[+-]\d\d:\d\d)$/.test(eventDate);
const readAsUtc = (eventDate: string) => new Date(hasOffset(eventDate) ? eventDate : `${eventDate}Z`);

/** A date whose local fields show an event's time on the shop's clock. None for a text that is no time. */
export function shopTimeOf(eventDate: string, shop: Zoned): Date | undefined {
  const written = readAsUtc(eventDate);
  if (Number.isNaN(written.getTime())) return undefined;
  const moment = hasOffset(eventDate) ? written : momentOf({ timeZoneId: PAYOUT_ZONE }, written.toISOString().slice(0, 19));
  return localDate(shopClock(shop, moment));
}

/** The `eventDate` at which the shop's business day of "2026-03-04" begins. */
export function platformDayStart(shop: Pick<Shop, 'timeZoneId' | 'resettime'>, date: string): string {
  const start = momentOf(shop, `${date}T${twoDigits(Number(shop.resettime) || 0)}:00`);
  return new Date(start.getTime() + PLATFORM_AHEAD_MS).toISOString().slice(0, -1);
}

/** Oldest first. A day ends where the next begins, so no event is in two. */
export const eventsOfDay = (shopkey: string, shop: Shop, date: string): Query<PayoutEvent> => ({
  collection: payoutEventsPath(shopkey),
  where: [
    ['eventDate', '>=', platformDayStart(shop, date)],
    ['eventDate', '<', platformDayStart(shop, dateAfter(date, 1))],
  ],
  orderBy: ['eventDate'],
});

/** How many business days a transfer to the bank covers, by its weekday: those just before it. */
export const daysPaidOn = (weekday: number) => [0, 3, 1, 1, 1, 1, 0][weekday] ?? 0;

/** What was paid before this moment has been paid out. */
export function getLastCutOffTime(shop: Zoned, now: Date): Date {
  const { text, weekday, time } = shopClock(shop, now);
  const runsToCome = time < 15 * HOUR_MS ? 2 : time < 16 * HOUR_MS ? 1 : 0;
  const daysBack = { 0: 3, 1: 3 + runsToCome, 6: 2 }[weekday] ?? runsToCome;
  return momentOf(shop, `${dateAfter(text.slice(0, 10), -daysBack)}T17:15`);
}

export const isPaidOut = (eventDate: string, cutOff: Date) => readAsUtc(eventDate) < cutOff;
