import { type BookingOptions, dateAfter, openHalfHours, type OpenHoursDay } from '#records';
import { bookablePeriod, bookingDayText, bookingTime, bookingTimeText, takesBookingsOn, weekdayOf } from '#records/bookings';

export interface Offered {
  text: string;
  value: string;
}

/** The days on which a guest can book, as "2026-07-11". */
export function offeredDates(options: BookingOptions, openhours: OpenHoursDay[] | undefined, today: string): Offered[] {
  const { first, end } = bookablePeriod(options);
  return Array.from({ length: Math.max(end - first, 0) }, (_, at) => dateAfter(today, first + at))
    .filter(day => takesBookingsOn(weekdayOf(day), options, openhours))
    .map(day => ({ text: day === today ? 'Today' : bookingDayText(bookingTime(day)), value: day }));
}

/** Every half hour at which the shop is open on some day. */
export const settime = (openhours?: OpenHoursDay[]): Offered[] =>
  openHalfHours(openhours).map(value => ({ text: bookingTimeText(bookingTime('2000-01-01', value)), value }));

/** "Sat, 5/Jul/2025" */
export function stripText(day: string): string {
  const [weekday, date, month] = bookingDayText(bookingTime(day)).split(' ');
  return `${weekday}, ${date}/${month}/${day.slice(0, 4)}`;
}
