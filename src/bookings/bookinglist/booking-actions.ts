/*
 * Carries out what staff decide about a booking on the calendar, from a drag or a click to the
 * mail that may follow. A decision usually passes through a question, then through write, which
 * compares the stored booking with the one staff saw and updates it in the same transaction, and
 * then through a toast and perhaps a mail. The listing is only read here, for the bookings to
 * check tables against and for the shop's name and status. A mail is requested by the booking's
 * key alone, so the change has to be stored before the request goes out.
 */
import { inject } from '@angular/core';
import { CloudFunctions, Database, type Held, HttpError } from '#platform';
import { type Booking, bookingPath, BookingState, type Changes, isEqual, type KeyedBooking, moneyText, ShopStatus } from '#records';
import { bookingDate, bookingText, partyText, tablesText } from '#records/bookings';
import { askOnce, Dialogs, tellFailure } from '#ui';
import { detailModal } from '../dialogs';
import { bookingMessages } from '../messages';
import type { MovedBooking } from './calendar.component';
import { atSameTable, keyed } from './entries';
import type { Listing } from './listing';

/** What staff agree to when they confirm. */
const termsOf = (booking: Booking) => [booking.state, booking.bookingdate, partyText(booking), tablesText(booking), booking.note];

/**
 * States without an entry have no mail, and askEmailsend then asks nothing. That is how a request
 * that staff merely move stays silent.
 */
const MAIL_KINDS: Partial<Record<BookingState, string>> = { [BookingState.confirmed]: 'confirm', [BookingState.cancelled]: 'cancel' };

/** What staff do to a booking on the calendar, and the mails that follow. */
export class BookingActions {
  /**
   * These fields call inject while the object is being built, so it has to be created within an
   * Angular injection context, such as a field initialiser of a component.
   */
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = bookingMessages();

  constructor(
    private readonly listing: Listing,
    private readonly held: Held,
    /** Opens the form in which a booking is amended. */
    private readonly goedit: (booking: KeyedBooking) => Promise<void>,
  ) {}

  async handleDrop(moved: MovedBooking) {
    const bookingdate = bookingDate(moved.start, moved.end);
    const isMoved = await this.move(moved, 'Change date', `Would you like to change booking date to ${bookingdate.text}?`, { bookingdate });
    // The state comes from the latest copy and decides the kind of mail; the new date is laid over
    // it in case that read has failed and returned the booking from before the move.
    if (isMoved) await this.askEmailsend({ ...(await this.latest(moved.booking)), bookingdate });
  }

  async handleResize(moved: MovedBooking) {
    // Without an end from the calendar, the start is used for the question and for the write.
    const { end = moved.start } = moved;
    await this.move(moved, 'Change end time', `Would you like to change end time to ${bookingText(end)}?`, { 'bookingdate.endvalue': end });
  }

  private async move(moved: MovedBooking, header: string, question: string, changes: Changes<Booking>) {
    const { start: value, end: endvalue, booking } = moved;
    // The table is checked for the time being moved to, not the stored one, on a copy that leaves
    // the booking itself alone. Moved to 18:30 until 19:30 at table 1, it meets another there at
    // 19:15.
    const other = atSameTable({ ...booking, bookingdate: { ...booking.bookingdate, value, endvalue } }, this.listing.loaded);
    // A clash only adds a line to the question; staff may still go ahead.
    const message = other ? `${question}\nTable already taken: ${other.name} is confirmed there at that time.` : question;
    const sure = await askOnce(this.held, 'move', () => this.messages.confirm({ header, message, cancel: 'No', ok: 'Yes' }));
    // False after a refusal, a failed write or a booking that has changed meanwhile, and in all
    // three cases the entry goes back to its old place.
    const isMoved = !!sure && (await this.write(moved.booking, changes));
    if (isMoved) this.messages.toast('Updated !');
    else moved.revert();
    return isMoved;
  }

  handleEventClick(booking: KeyedBooking) {
    return booking.type === 'block' ? this.blockBooking(booking) : this.openbookingdetail(booking);
  }

  async blockBooking({ key, note }: KeyedBooking) {
    if (!(await askOnce(this.held, 'block', () => this.messages.confirm({ header: 'Block Booking', message: note, ok: 'Delete' })))) return;
    // A block is removed from the database altogether, while a guest's cancelled booking stays
    // there with another state.
    await this.db.delete(bookingPath(key)).catch(error => tellFailure(this.messages, 'The block was not deleted.', error));
  }

  async openbookingdetail(booking: KeyedBooking) {
    // A guest's device has stored its own idea of the shop's name.
    const shopname = this.listing.shopdata?.name ?? '';
    // The shop's name comes after the spread so that it replaces the stored one. The booking
    // passed on below is the original, since that is what write compares with the database.
    const { data } = await this.dialogs.open(this.held, detailModal, { data: { ...booking, shopname } });
    if (data?.func === 'confirm') await this.confirmbooking(booking);
    if (data?.func === 'cancel') await this.cancelbooking(booking);
    if (data?.func === 'goedit') await this.goedit(booking);
  }

  private async confirmbooking(booking: KeyedBooking) {
    const other = atSameTable(booking, this.listing.loaded);
    // Built even when no table clashes, and the name would then read undefined; the test of other
    // below keeps such a question from being shown.
    const question = {
      header: 'Table already taken',
      message: `${other?.name} is confirmed there at that time.`,
      cancel: 'No',
      ok: 'Confirm',
    };
    if (other && !(await askOnce(this.held, 'confirm', () => this.messages.confirm(question)))) return;
    // By the time write returns false it has already told staff why, so nothing more is said here.
    if (!(await this.write(booking, { state: BookingState.confirmed }))) return;
    this.messages.toast('Confirmed !');
    await this.sendconfirmemail(await this.latest(booking));
  }

  private async cancelbooking(booking: KeyedBooking) {
    const { depositamount, depositUsed } = booking;
    // Empty without a deposit, with one of zero, or once it has been used. An unused 80 adds a
    // line that names $80.00.
    const owed =
      depositamount && !depositUsed ? `\nIts deposit of ${moneyText(depositamount)} does not go back to the guest by itself.` : '';
    const how = await askOnce(this.held, 'cancel', () =>
      this.messages.choose({
        header: 'Cancel Booking',
        message: `Are you sure to cancel this booking?\nOnce you cancel this, it will remove from the schedule.${owed}`,
        options: [
          { label: 'Cancel and Send email', value: 'with mail', checked: true },
          { label: 'Just Cancel', value: 'silently' },
        ],
        cancel: 'No',
        ok: 'Yes, cancel',
      }),
    );
    // The write comes before the toast and the mail, so a guest is not told of a cancellation that
    // did not take place.
    if (!how || !(await this.write(booking, { state: BookingState.cancelled }))) return;
    this.messages.toast('Cancelled !', { duration: 3000 });
    if (how === 'with mail') await this.sendconfirmemail(await this.latest(booking));
  }

  /** The guest of a request hears of it once it is confirmed. */
  async askEmailsend(booking: KeyedBooking) {
    const kind = MAIL_KINDS[booking.state];
    if (!booking.email || !kind) return;
    const question = {
      header: `Send ${kind} email`,
      message: `Would you like to send a ${kind} email to customer?`,
      cancel: 'No',
      ok: 'Yes, please.',
    };
    if (await askOnce(this.held, 'mail', () => this.messages.confirm(question))) await this.sendconfirmemail(booking);
  }

  private async sendconfirmemail({ key, email }: KeyedBooking) {
    // Needed here too, as confirming and cancelling skip the check in askEmailsend.
    if (!email) return;
    const tell = (message: string) => void this.messages.toast(message, { duration: 4000 });
    try {
      const reply = await this.functions.post('/emailsend', { bookingkey: key }, { relay: true });
      if (reply !== 'Sended') return tell('Email not delivered to customer (wrong email).');
      void this.messages.toastInTurn('Delivered auto generated email to the customer.', { duration: 4000 });
    } catch (error) {
      // Tested from the specific to the general: a 400 is about the address, any other error in a
      // pending shop is put down to the missing approval, and the rest is told as a plain failure.
      if (error instanceof HttpError && error.status === 400) tell('Email not delivered to customer (wrong email).');
      else if (this.listing.shopdata?.status === ShopStatus.pending) tell('Mails can be sent once the shop is approved.');
      else tellFailure(this.messages, 'The email to the customer was not sent.', error);
    }
  }

  /**
   * Staff decide on what they have seen: a booking that its guest has changed or cancelled meanwhile is shown again. Never without a
   * connection, since the guest must hear of it by mail.
   */
  private async write(seen: KeyedBooking, changes: Changes<Booking>): Promise<boolean> {
    const path = bookingPath(seen.key);
    try {
      // Reading and updating in one transaction leaves no gap in which a guest's change could slip
      // in and be overwritten. The callback shows nothing itself; toast and dialog wait until it
      // has settled.
      const changed = await this.db.transaction(async transaction => {
        const data = await transaction.get(path);
        const now = data && keyed({ id: seen.key, data });
        // Returning the stored booking without an update ends the transaction with nothing
        // changed, and hands the fresh copy to the code below. Only what termsOf lists is
        // compared.
        if (now && !isEqual(termsOf(now), termsOf(seen))) return now;
        transaction.update(path, changes);
        return undefined;
      });
      if (!changed) return true;
      this.messages.toast('This booking has changed meanwhile.', { duration: 4000 });
      // Not awaited, so that false is returned at once and a dragged entry goes back while the
      // detail is still open.
      void this.openbookingdetail(changed);
    } catch (error) {
      tellFailure(this.messages, 'The booking was not changed.', error);
    }
    return false;
  }

  /** Not from the calendar's list: the guest may have moved it to another week. */
  private async latest(booking: KeyedBooking) {
    // Looked up by key, so it is found on whatever date it now lies. If the read fails or finds
    // nothing, the copy passed in is used.
    const data = await this.db.current(bookingPath(booking.key)).catch(() => undefined);
    return data ? keyed({ id: booking.key, data }) : booking;
  }
}
