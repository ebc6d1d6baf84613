import type { BookedTable, Booking, BookingOptions } from '../booking';
import { isEqual } from '../copy';
import { floorOf } from '../layout';
import type { Shop } from '../shop';
import { isSameTable, type TableCell } from '../table';
import { bookedDayOf, type Stay, stayOf } from './booked-day';
import { isBookable, tablesOf } from './offer';
import { bookingLength, bookingOptionsOf, rangesOn } from './options';
import { bookingTime, dayOfBooking, timeOfBooking, weekdayOf } from './time';

/** A slot of the chosen day, with what that day's bookings leave of it. */
export interface Slot {
  time: string;
  /** Adults or tables. */
  bookableCount: number;
  booked: boolean;
  takenTables: Stay['tables'];
}

export const isTaken = (slot: Slot | undefined, { tblno }: Pick<BookedTable, 'tblno'>) =>
  !!slot?.takenTables.some(taken => isSameTable(taken, tblno));

export function fullRoom(options: BookingOptions, shop: Shop, cells: readonly TableCell[]): number {
  return options.tablebookingOff ? Number(options.totalPeople) || shop.gridLasttable || Infinity : cells.filter(isBookable).length;
}

/** A booking that is being amended neither fills its slot nor takes its tables. The list has no ids, but equal stays count alike. */
export function withoutOwn(stays: readonly Stay[], own: Booking | undefined): readonly Stay[] {
  const stay = own && stayOf(own);
  const at = stays.findIndex(each => isEqual(each, stay));
  return at < 0 ? stays : stays.toSpliced(at, 1);
}

/** Range by range. A slot lasts until the next of its range, the last one as long as a booking. */
export function slotsOn(day: string, options: BookingOptions, room: number, stays: readonly Stay[]): Slot[][] {
  const length = bookingLength(options);
  const timeloop = (time: string, next?: string): Slot => {
    const start = bookingTime(day, time);
    const end = next ? bookingTime(day, next) : start + length;
    const during = stays.filter(stay => stay.start < end && (stay.end ?? stay.start + length) > start);
    const taken = during.reduce((sum, stay) => sum + (options.tablebookingOff ? stay.adults : stay.tables.length || 1), 0);
    const bookableCount = during.some(({ block }) => block) ? 0 : room - taken;
    return { time, bookableCount, booked: bookableCount <= 0, takenTables: during.flatMap(({ tables }) => tables) };
  };
  return rangesOn(options, weekdayOf(day))
    .map(({ timelist }) => (timelist ?? []).map(({ time }, at, list) => timeloop(time, list[at + 1]?.time)))
    .filter(slots => slots.length);
}

/** Whether the booking page would still offer a new booking's time and tables, on a day with these `others`. */
export function isStillOffered(booking: Booking, shop: Shop, others: readonly Booking[]): boolean {
  const options = bookingOptionsOf(shop);
  const { value } = booking.bookingdate;
  const slots = slotsOn(dayOfBooking(value), options, fullRoom(options, shop, floorOf(shop)), bookedDayOf(others).stays);
  const slot = options.useBooktime && slots.flat().find(({ time }) => time === timeOfBooking(value));
  if (!slot) return true;
  if (options.tablebookingOff) return (booking.adults ?? 0) <= slot.bookableCount;
  return !slot.booked && !tablesOf(booking).some(table => isTaken(slot, table));
}
