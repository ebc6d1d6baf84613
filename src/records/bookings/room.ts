import type { BookedTable, Booking, BookingOptions } from '../booking';
import { isEqual } from '../copy';
import { floorOf } from '../layout';
import type { Shop } from '../shop';
import { isSameTable, type TableCell, tableNumber } from '../table';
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

/** What a day offers, range by range. A slot lasts until the next of its range. */
const timesOn = (day: string, options: BookingOptions) =>
  rangesOn(options, weekdayOf(day)).map(({ timelist }) =>
    (timelist ?? []).map(({ time }, at, list) => ({ time, next: list[at + 1]?.time })),
  );

/** `own` is the time of a booking that is being amended, which stands there also when the shop does not offer it. */
export function slotsOn(day: string, options: BookingOptions, room: number, stays: readonly Stay[], own?: string): Slot[][] {
  const ranges = timesOn(day, options);
  const isOffered = !own || ranges.flat().some(({ time }) => time === own);
  return [...ranges, ...(isOffered ? [] : [[{ time: own }]])]
    .map(times => times.map(slotOf(day, options, room, stays)))
    .filter(slots => slots.length);
}

type EndedStay = Stay & { end: number };

/** Parties that follow each other share their seats. */
function mostAtOnce(stays: readonly EndedStay[], sizeOf: (stay: Stay) => number) {
  const changes = stays.flatMap(stay => [
    { at: stay.start, by: sizeOf(stay) },
    { at: Math.max(stay.end, stay.start), by: -sizeOf(stay) },
  ]);
  let [now, most] = [0, 0];
  for (const { by } of changes.sort((a, b) => a.at - b.at || a.by - b.by)) most = Math.max(most, (now += by));
  return most;
}

function tablesTaken(stays: readonly EndedStay[]) {
  const chosen = new Set(stays.flatMap(({ tables }) => tables).map(table => String(tableNumber(table) ?? table)));
  return chosen.size + mostAtOnce(stays, ({ tables }) => (tables.length ? 0 : 1));
}

/** With what is left for a booking of the usual length. A block closes the slots that it meets. */
function slotOf(day: string, options: BookingOptions, room: number, stays: readonly Stay[]) {
  const length = bookingLength(options);
  const ended = stays.map(stay => ({ ...stay, end: stay.end ?? stay.start + length }));
  const between = (start: number, end: number) => ended.filter(stay => stay.start < end && stay.end > start);
  return ({ time, next }: { time: string; next?: string }): Slot => {
    const start = bookingTime(day, time);
    const during = between(start, start + length).filter(({ block }) => !block);
    const taken = options.tablebookingOff ? mostAtOnce(during, ({ adults }) => adults) : tablesTaken(during);
    const isBlocked = between(start, next ? bookingTime(day, next) : start + length).some(({ block }) => block);
    const bookableCount = isBlocked ? 0 : room - taken;
    return { time, bookableCount, booked: bookableCount <= 0, takenTables: during.flatMap(({ tables }) => tables) };
  };
}

/** Whether the booking page would still offer a new booking's time and tables, on a day with these `others`. */
export function isStillOffered(booking: Booking, shop: Shop, others: readonly Booking[]): boolean {
  const options = bookingOptionsOf(shop);
  const { value } = booking.bookingdate;
  const day = dayOfBooking(value);
  const offers = options.useBooktime ? timesOn(day, options).flat() : [];
  const wanted = offers.find(({ time }) => time === timeOfBooking(value));
  if (!wanted) return true;
  // Only the one: a shop's list of times has no end.
  const slot = slotOf(day, options, fullRoom(options, shop, floorOf(shop)), bookedDayOf(others).stays)(wanted);
  if (options.tablebookingOff) return (booking.adults ?? 0) <= slot.bookableCount;
  return !slot.booked && !tablesOf(booking).some(table => isTaken(slot, table));
}
