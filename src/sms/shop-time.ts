// Dates are of the form "2026-03-04", on the shop's calendar.
import { dateIn, shopDate, type StoredTime, toDate } from '#records';
import { dateText } from '#ui/date-text';

export const todayIn = (timeZoneId: string) => dateIn({ timeZoneId }, new Date());

/** "05 Mar 02:30 PM" */
export function viewDate(time: StoredTime | undefined, timeZoneId: string, pattern = 'dd MMM hh:mm a'): string {
  const moment = toDate(time);
  return dateText(moment && shopDate({ timeZoneId }, moment), pattern);
}
