import type { BookableRange, BookingOptions } from '../booking';
import { HOUR_MS, MINUTE_MS } from '../durations';
import type { Shop } from '../shop';
import { minutesIn } from './time';

/** They apply only in a shop that has a table layout. */
export const bookingOptionsOf = (shop: Shop): BookingOptions => (shop.gridSet?.length && shop.bookingOption) || {};

/** In milliseconds. */
export const bookingLength = (options: BookingOptions | null | undefined) => minutesIn(options?.timerange) * MINUTE_MS || HOUR_MS;

export function rangesOn({ bookByDay, bookableListByDay, bookableList }: BookingOptions, weekday: number): BookableRange[] {
  return ((bookByDay ? bookableListByDay?.[weekday]?.data : bookableList) ?? []).filter(range => !!range);
}

/** Whether guests can book on a weekday. One on which the shop is closed is offered when it has ranges of its own. */
export const takesBookingsOn = (weekday: number, options: BookingOptions, openhours: Shop['openhours']) =>
  !openhours?.[weekday]?.text?.includes('Closed') || (options.useBooktime && options.bookByDay && rangesOn(options, weekday).length > 0);

/** Days from today: the first that is offered, and the first that no longer is. */
export const bookablePeriod = ({ bookableDateStart, bookableDateEnd }: BookingOptions) => ({
  first: parseInt(String(bookableDateStart)) || 0,
  end: parseInt(String(bookableDateEnd)) || 60,
});
