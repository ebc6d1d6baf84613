import { type Booking, BookingState } from '../booking';
import { docPath } from '../paths';

/** What a booking takes of its day. Anybody may read it, so it tells neither who comes nor the booking's id. */
export interface Stay {
  start: number;
  end: number | null;
  adults: number;
  tables: (number | string)[];
  block: boolean;
}

/** `list/{shopkey}/booked/{YYYY-MM-DD}`, kept by a trigger. */
interface BookedDay {
  stays: Stay[];
}

export const bookedDayPath = (shopkey: string, day: string) => docPath<BookedDay>('list', shopkey, 'booked', day);

export const LAST_BOOKING_TIME = Date.UTC(2100, 0);
/** Tables have numbers, which older bookings hold as texts. */
export const LONGEST_TABLE_KEY = 8;
/** A thousand bookings with as many must fit into their day's list, or nobody would see what is taken. */
const MOST_TABLES = 100;

const isBookingTime = (value: unknown) => typeof value === 'number' && value >= 0 && value <= LAST_BOOKING_TIME;
const isTableKey = (key: unknown): key is number | string =>
  typeof key === 'number' || (typeof key === 'string' && key.length <= LONGEST_TABLE_KEY);

/** Staff can store anything, and some maps fail to become a number. */
const numberIn = (value: unknown) => (typeof value === 'object' ? 0 : Number(value) || 0);

/** Nothing for a booking that takes no room. */
export function stayOf({ state, bookingdate, adults, table, tablelist, type }: Booking): Stay | undefined {
  if (state === BookingState.cancelled || !isBookingTime(bookingdate?.value)) return undefined;
  const tables = Array.isArray(tablelist) && tablelist.length ? tablelist.map(each => each?.tblno) : [table];
  return {
    start: bookingdate.value,
    end: numberIn(bookingdate.endvalue) || null,
    adults: numberIn(adults),
    tables: tables.filter(isTableKey).slice(0, MOST_TABLES),
    block: type === 'block',
  };
}

export const bookedDayOf = (bookings: readonly Booking[]): BookedDay => ({ stays: bookings.flatMap(booking => stayOf(booking) ?? []) });
