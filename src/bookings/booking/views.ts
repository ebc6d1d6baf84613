/** Puts what is stored on the screen. */
import type { Booking, Shop } from '#records';
import { bookingOptionsOf, dayOfBooking, timeOfBooking } from '#records/bookings';
import { floorOf } from '../floor/tables';
import type { BookingPage } from './booking.page';
import { datechanged, offerDates } from './day';

export function adoptShop(page: BookingPage, shop: Shop) {
  page.shop = shop;
  page.bookingOption = bookingOptionsOf(shop);
  page.gridTables = floorOf(shop);
  offerDates(page);
}

function fillIn(page: BookingPage, stored: Booking) {
  const { name = '', contact = '', email = '', note = '', adults = 1, children = 0, bookingdate } = stored;
  Object.assign(page.booking, { name, contact, email: email ?? '', note: note ?? '', adults, children });
  datechanged(page, dayOfBooking(bookingdate.value), timeOfBooking(bookingdate.value));
  if (!page.useBooktime) page.bookingdate = bookingdate;
}

export function showForm(page: BookingPage, stored: Booking) {
  page.shoploading = false;
  fillIn(page, stored);
}

export function showResult(page: BookingPage, booking: Booking) {
  page.submitted = booking;
  page.mode = 'submitted';
  if (page.shoploading) showForm(page, booking);
}
