/** Choosing the slot, the tables and the number of adults, each of which bounds the next. */
import { type BookedTable, BookingState, findTable, isSameTable, type TableCell } from '#records';
import { bookingDate, bookingLength, bookingTime } from '#records/bookings';
import { isBookable } from '../floor/tables';
import type { BookingPage } from './booking.page';
import { type Bounds, slotBounds, stepAdults, tableBounds, tableListBounds, unbounded, withinBounds } from './rules/party';
import type { Slot } from './rules/room';

export function bookabletimeReset(page: BookingPage) {
  page.bookingdate = undefined;
  page.selectedtime = null;
  page.selectedtableList = [];
}

/** A new booking starts with the smallest party that the shop takes. */
export function checkGuestLimit({ bookingkey, booking, bookingOption: { hasGuestLimit, minGuest } }: BookingPage) {
  if (!bookingkey) Object.assign(booking, { adults: (hasGuestLimit && Number(minGuest)) || 1, children: 0 });
}

export function timeclick(page: BookingPage, slot: Slot) {
  if (slot.booked || !page.day || !page.bookinglist) return;
  const wasSelected = page.selectedtime === slot.time;
  bookabletimeReset(page);
  checkGuestLimit(page);
  if (wasSelected) return;

  const room = slot.bookableCount;
  if (page.bookingOption.tablebookingOff && page.booking.adults > room) {
    // A party that has paid, or the smallest that the shop takes, cannot shrink.
    if (page.bookingCopied?.depositamount || !page.bookingkey)
      return void page.messages.toast(room === 1 ? 'There is 1 seat left' : `There are ${room} seats left`);
    fitParty(page, slotBounds(room));
  }
  setBooktime(page, bookingTime(page.day, slot.time), slot.time);
}

/** A booking that keeps its start keeps the end that staff may have given it. */
function setBooktime(page: BookingPage, start: number, time: string) {
  const stored = page.bookingCopied?.bookingdate;
  page.selectedtime = time;
  page.bookingdate = bookingDate(start, (stored?.value === start && stored.endvalue) || start + bookingLength(page.bookingOption));
}

/** An amended booking has its own slot again, and its one table; a cancelled one only if they are still free. Several tables are chosen anew. */
export function chooseSlotAt(page: BookingPage, time: string) {
  const slot = page.bookableList.flat().find(each => each.time === time);
  if (!slot || !page.bookingCopied || !page.day) return;
  const holdsItsPlace = page.bookingCopied.state !== BookingState.cancelled;
  if (holdsItsPlace) setBooktime(page, bookingTime(page.day, time), time);
  else timeclick(page, slot);
  const cell = page.choosesTables && page.selectedtime && findTable(page.gridTables, page.bookingCopied.table);
  if (cell && (holdsItsPlace || !isTaken(page, cell))) page.selectedtableList = [bookedTable(cell)];
}

export const isTaken = (page: BookingPage, { tblno }: TableCell) =>
  !!page.selectedSlot?.takenTables.some(taken => isSameTable(taken, tblno));

const bookedTable = ({ tblno, name, minimumPeople, bookablePeople }: TableCell): BookedTable => ({
  tblno,
  name: String(name),
  ...(minimumPeople && { minimumPeople: Number(minimumPeople) }),
  ...(bookablePeople && { bookablePeople: Number(bookablePeople) }),
});

function unbookableTablecell(page: BookingPage, cell: TableCell) {
  page.messages.toast(isTaken(page, cell) ? 'This table is already booked' : 'This table can not be booked');
}

export function selectTablecell(page: BookingPage, cell: TableCell) {
  const { mostTables, selectedtableList: chosen, messages } = page;
  const others = chosen.filter(({ tblno }) => !isSameTable(tblno, cell.tblno));
  if (isTaken(page, cell) || !isBookable(cell)) return unbookableTablecell(page, cell);
  if (mostTables && others.length >= mostTables) return void messages.toast(`You can select the tables up to ${mostTables}`);

  const tables = !mostTables ? [bookedTable(cell)] : others.length < chosen.length ? others : [...chosen, bookedTable(cell)];
  const bounds = boundsOfTables(page, tables);
  if (page.bookingCopied?.depositamount) {
    // The party is paid for, so it is the table that must fit. Several are judged when they are submitted.
    const { why } = withinBounds(page.booking.adults, bounds);
    if (why) messages.toast(why);
    if (why && !mostTables) return;
  } else fitParty(page, bounds);
  page.selectedtableList = tables;
}

export function boundsOfTables(page: BookingPage, tables: BookedTable[]): Bounds {
  if (!tables.length) return unbounded;
  return page.mostTables ? tableListBounds(tables) : tableBounds(tables[0]);
}

const fitParty = (page: BookingPage, bounds: Bounds) => setAdults(page, withinBounds(page.booking.adults, bounds));

function setAdults(page: BookingPage, { adults, why }: { adults: number; why?: string }) {
  page.booking.adults = adults;
  if (why) page.messages.toast(why);
}

export function adjustNumberPeople(page: BookingPage, step: 1 | -1) {
  const { bookingOption, booking, selectedSlot } = page;
  if (step < 0 && booking.adults <= 1) return;
  if (bookingOption.tablebookingOff && !page.bookingdate) return void page.messages.toast('Select a booking time first');
  const bounds =
    bookingOption.tablebookingOff && selectedSlot ? slotBounds(selectedSlot.bookableCount) : boundsOfTables(page, page.selectedtableList);
  setAdults(page, stepAdults(bookingOption, booking, bounds, step));
}
