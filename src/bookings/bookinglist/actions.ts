/** What staff do to a booking on the calendar, and the mails that follow. */
import { HttpError, type WriteOutcome } from '#platform';
import { type Booking, bookingPath, BookingState, type Changes, isEqual, type KeyedBooking, ShopStatus } from '#records';
import { bookingDate, bookingText } from '#records/bookings';
import { askOnce, tellFailure, tellIfQueued } from '#ui';
import { detailModal } from '../dialogs';
import { partyText, tablesText } from '../wording';
import type { BookinglistPage } from './bookinglist.page';
import type { MovedBooking } from './calendar.component';
import { keyed } from './entries';
import { bookingMail, type MailKind } from './mail';

/** Tells how it went. A write that only waits on the device is followed by no mail. */
async function write(page: BookinglistPage, { key }: KeyedBooking, changes: Changes<Booking>): Promise<WriteOutcome | undefined> {
  // A failure is told to staff here and turned into undefined, so the callers need no catch of
  // their own. They compare the outcome with 'stored' before they toast or mail.
  try {
    const outcome = await page.db.update(bookingPath(key), changes);
    tellIfQueued(page.messages, outcome);
    return outcome;
  } catch (error) {
    tellFailure(page.messages, 'The booking was not changed.', error);
    return undefined;
  }
}

/** Not from the calendar's list: the guest may have moved it to another week. */
async function latest(page: BookinglistPage, booking: KeyedBooking) {
  // A read that fails and a booking that is gone both fall back to the copy passed in, so the
  // caller gets a booking either way, though perhaps an older one.
  const data = await page.db.current(bookingPath(booking.key)).catch(() => undefined);
  return data ? keyed({ id: booking.key, data }) : booking;
}

/** What staff agree to when they confirm. */
const termsOf = (booking: Booking) => [booking.state, booking.bookingdate, partyText(booking), tablesText(booking), booking.note];

/**
 * Shared by both calendar gestures. Staff who decline and a write that fails both leave outcome
 * empty, and the entry springs back through revert. An outcome other than 'stored' leaves the
 * entry where it was dropped but returns false, so changeDate offers no mail.
 */
async function move(page: BookinglistPage, moved: MovedBooking, header: string, message: string, changes: Changes<Booking>) {
  const sure = await askOnce(page.held, 'move', () => page.messages.confirm({ header, message, cancel: 'No', ok: 'Yes' }));
  const outcome = sure && (await write(page, moved.booking, changes));
  if (!outcome) moved.revert();
  if (outcome === 'stored') page.messages.toast('Updated !');
  return outcome === 'stored';
}

export async function changeDate(page: BookinglistPage, moved: MovedBooking) {
  const bookingdate = bookingDate(moved.start, moved.end);
  const isMoved = await move(page, moved, 'Change date', `Would you like to change booking date to ${bookingdate.text}?`, { bookingdate });
  // The agreed date is laid over the latest copy, so the mail names the new time even when latest
  // has fallen back to the booking as it was before the drag.
  if (isMoved) await askEmailsend(page, { ...(await latest(page, moved.booking)), bookingdate });
}

export async function changeEnd(page: BookinglistPage, moved: MovedBooking) {
  // When the calendar reports no end, the start stands in, so that the question and the write both
  // have a time.
  const { end = moved.start } = moved;
  // Only the nested endvalue is named here, whereas changeDate hands over a whole bookingdate. The
  // result is not used: a new end time leads to no question about a mail.
  await move(page, moved, 'Change end time', `Would you like to change end time to ${bookingText(end)}?`, { 'bookingdate.endvalue': end });
}

export async function blockBooking(page: BookinglistPage, { key, note }: KeyedBooking) {
  // The block's own note serves as the question, so staff see which block they are about to
  // delete.
  if (!(await askOnce(page.held, 'block', () => page.messages.confirm({ header: 'Block Booking', message: note, ok: 'Delete' })))) return;
  await page.db.delete(bookingPath(key)).catch(error => tellFailure(page.messages, 'The block was not deleted.', error));
}

export async function openbookingdetail(page: BookinglistPage, booking: KeyedBooking) {
  // The detail reports the chosen button as func. Closed without a choice it matches none of the
  // three cases, and nothing happens.
  const { data } = await page.dialogs.open(page.held, detailModal, { data: booking });
  if (data?.func === 'confirm') await confirmbooking(page, booking);
  if (data?.func === 'cancel') await cancelbooking(page, booking);
  if (data?.func === 'goedit') await page.goedit(booking);
}

/** Staff confirm what they have seen: a booking that the guest has amended or cancelled meanwhile is shown again. */
async function confirmbooking(page: BookinglistPage, seen: KeyedBooking) {
  const booking = await latest(page, seen);
  // A booking seen for 18:00 that now stands at 19:00 differs in bookingdate, so staff get the
  // fresh copy and must decide again; nothing has been written by then.
  if (!isEqual(termsOf(booking), termsOf(seen))) {
    page.messages.toast('This booking has changed meanwhile.', { duration: 4000 });
    return openbookingdetail(page, booking);
  }
  if ((await write(page, booking, { state: BookingState.confirmed })) !== 'stored') return;
  page.messages.toast('Confirmed !');
  await sendconfirmemail(page, booking, 'confirm');
}

async function cancelbooking(page: BookinglistPage, booking: KeyedBooking) {
  const how = await askOnce(page.held, 'cancel', () =>
    page.messages.choose({
      header: 'Cancel Booking',
      message: 'Are you sure to cancel this booking?\nOnce you cancel this, it will remove from the schedule.',
      options: [
        { label: 'Cancel and Send email', value: 'with mail', checked: true },
        { label: 'Just Cancel', value: 'silently' },
      ],
      cancel: 'No',
      ok: 'Yes, cancel',
    }),
  );
  // Declining leaves how empty, and the write is not even tried.
  if (!how || (await write(page, booking, { state: BookingState.cancelled })) !== 'stored') return;
  page.messages.toast('Cancelled !', { duration: 3000 });
  // Read again after the write, so that the mail is made from the booking as it now stands.
  if (how === 'with mail') await sendconfirmemail(page, await latest(page, booking), 'cancel');
}

export async function askEmailsend(page: BookinglistPage, booking: KeyedBooking) {
  if (!booking.email) return;
  const kind = booking.state === BookingState.cancelled ? 'cancel' : 'confirm';
  const question = {
    header: `Send ${kind} email`,
    message: `Would you like to send a ${kind} email to customer?`,
    cancel: 'No',
    ok: 'Yes, please.',
  };
  if (await askOnce(page.held, 'mail', () => page.messages.confirm(question))) await sendconfirmemail(page, booking, kind);
}

async function sendconfirmemail(page: BookinglistPage, booking: KeyedBooking, kind: MailKind) {
  // Checked here as well, because confirming and cancelling come straight to this function and not
  // through askEmailsend.
  if (!booking.email) return;
  const mail = bookingMail(kind, booking, page.shopdata ?? {}, page.settings);
  const tell = (message: string) => void page.messages.toast(message, { duration: 4000 });
  try {
    const reply = await page.functions.post('/emailsend', mail, { relay: true });
    // Any reply other than this exact word counts as not delivered, even though the request itself
    // succeeded.
    if (reply !== 'Sended') return tell('Email not delivered to customer (wrong email).');
    void page.messages.toastInTurn('Delivered auto generated email to the customer.', { duration: 4000 });
  } catch (error) {
    // The order matters: a 400 concerns the address whatever the shop's status is. For other
    // errors a pending shop is the likelier explanation, and only then is the general failure
    // told.
    if (error instanceof HttpError && error.status === 400) tell('Email not delivered to customer (wrong email).');
    else if (page.shopdata?.status === ShopStatus.pending) tell('Mails can be sent once the shop is approved.');
    else tellFailure(page.messages, 'The email to the customer was not sent.', error);
  }
}
