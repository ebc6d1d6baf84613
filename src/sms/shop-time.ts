// Dates are of the form "2026-03-04", on the shop's calendar.
import { dateAfter, momentOf, shopClock, shopDate, type StoredTime, toDate } from '#records';
import { dateText } from '#ui/date-text';

export const todayIn = (timeZoneId: string) => shopClock({ timeZoneId }, new Date()).text.slice(0, 10);

/** From the first moment of one date until before the first of the date after the other. */
export const periodIn = (timeZoneId: string, first: string, last: string) => ({
  from: momentOf({ timeZoneId }, `${first}T00:00`),
  before: momentOf({ timeZoneId }, `${dateAfter(last, 1)}T00:00`),
});

/** "05 Mar 02:30 PM" */
export function viewDate(time: StoredTime | undefined, timeZoneId: string, pattern = 'dd MMM hh:mm a'): string {
  const moment = toDate(time);
  return dateText(moment && shopDate({ timeZoneId }, moment), pattern);
}
