// A booking's time is stored as the instant at which a clock at UTC+10 shows it. Nothing here asks for the device's offset,
// so 6:30 pm is 6:30 pm on every device, also on the night that its clock changes.
import type { BookingDate } from '../booking';
import { HOUR_MS, MINUTE_MS } from '../durations';
import type { Shop } from '../shop';
import { shopClock } from '../shop-clock';
import { dayNames } from '../time-text';
import { twoDigits } from '../time-words';

/** Minutes east of UTC. */
const GMTplus10 = 600;

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** A date whose UTC fields are the stored time's wall time. */
export const chkDST = (value: number) => new Date(value + GMTplus10 * MINUTE_MS);
export const chkDSTReverse = (wall: Date) => wall.getTime() - GMTplus10 * MINUTE_MS;

/** "17:30" is 1050; anything else 0. */
export function minutesIn(time: string | null | undefined): number {
  const [hours, minutes] = String(time).split(':');
  return (Number(hours) || 0) * 60 + (Number(minutes) || 0);
}

export const timeAfter = (minutes: number) => `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;

/** The stored time of a day, "2026-07-11", at a time, "18:00". */
export const bookingTime = (day: string, time = '00:00') => chkDSTReverse(new Date(`${day}T00:00:00Z`)) + minutesIn(time) * MINUTE_MS;

export const dayOfBooking = (value: number) => chkDST(value).toISOString().slice(0, 10);
export const timeOfBooking = (value: number) => chkDST(value).toISOString().slice(11, 16);
export const weekdayOf = (day: string) => chkDST(bookingTime(day)).getUTCDay();

/** What the shop's clock shows, as a stored time. */
export const bookingNow = (shop: Pick<Shop, 'timeZoneId'>, now: Date) => chkDSTReverse(new Date(`${shopClock(shop, now).text}Z`));

/** Guests who stand at the door may book the slot that has just begun. */
const LATE_MS = HOUR_MS / 2;

/** Whether a guest comes too late to book this stored time. */
export const hasPassed = (start: number, shop: Pick<Shop, 'timeZoneId'>, now: Date) => start < bookingNow(shop, now) - LATE_MS;

/** "Sat 5 Jul" */
export function bookingDayText(value: number): string {
  const wall = chkDST(value);
  return `${dayNames[wall.getUTCDay()]} ${wall.getUTCDate()} ${MONTHS[wall.getUTCMonth()]}`;
}

/** "6:30 pm" */
export function bookingTimeText(value: number): string {
  const wall = chkDST(value);
  return `${wall.getUTCHours() % 12 || 12}:${twoDigits(wall.getUTCMinutes())} ${wall.getUTCHours() < 12 ? 'am' : 'pm'}`;
}

export const bookingText = (value: number) => `${bookingDayText(value)}, ${bookingTimeText(value)}`;

export const bookingDate = (value: number, endvalue?: number): BookingDate => ({
  text: bookingText(value),
  value,
  ...(endvalue !== undefined && { endvalue }),
});

/** "PM 6:30" for the slot "18:30". */
export function slotText(time: string): string {
  const minutes = minutesIn(time);
  return `${minutes < 720 ? 'AM' : 'PM'} ${Math.floor(minutes / 60) % 12 || 12}:${twoDigits(minutes % 60)}`;
}
