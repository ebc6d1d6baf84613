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
export interface BookedDay {
  stays: Stay[];
}

export const bookedDayPath = (shopkey: string, day: string) => docPath<BookedDay>('list', shopkey, 'booked', day);

/** Nothing for a booking that takes no room. */
export function stayOf({ state, bookingdate, adults, table, tablelist, type }: Booking): Stay | undefined {
  if (state === BookingState.cancelled || !Number.isFinite(bookingdate?.value)) return undefined;
  const tables = Array.isArray(tablelist) && tablelist.length ? tablelist.map(each => each?.tblno) : [table];
  return {
    start: bookingdate.value,
    end: Number(bookingdate.endvalue) || null,
    adults: Number(adults) || 0,
    tables: tables.filter(tblno => typeof tblno === 'number' || typeof tblno === 'string'),
    block: type === 'block',
  };
}

export const bookedDayOf = (bookings: readonly Booking[]): BookedDay => ({ stays: bookings.flatMap(booking => stayOf(booking) ?? []) });
