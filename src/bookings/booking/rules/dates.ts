import { type BookingOptions, dateAfter, type OpenHoursDay } from '#records';
import { bookablePeriod, bookingDayText, bookingTime, bookingTimeText, takesBookingsOn, timeAfter, weekdayOf } from '#records/bookings';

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

/** Every half hour from one hour up to another. */
export function settime(firstHour: number, endHour: number): Offered[] {
  return Array.from({ length: (endHour - firstHour) * 2 }, (_, at) => timeAfter(firstHour * 60 + at * 30)).map(value => ({
    text: bookingTimeText(bookingTime('2000-01-01', value)),
    value,
  }));
}

/** "Sat, 5/Jul/2025" */
export function stripText(day: string): string {
  const [weekday, date, month] = bookingDayText(bookingTime(day)).split(' ');
  return `${weekday}, ${date}/${month}/${day.slice(0, 4)}`;
}
