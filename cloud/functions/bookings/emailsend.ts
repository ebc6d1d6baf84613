import { bookingPath, BookingState, type harmless } from '#records';
import { denied } from '../../errors';
import { requireSignIn } from '../access';
import type { CloudFunction } from '../function';
import { guestMail, requireMailingShop, sendStaffMail } from '../staff-mail';
import { bookingMail } from './booking-mail';
import { guestLinks } from './guest-link';

/** Tells a booking's guest how it stands. `bookingkey` names the booking. */
export const emailsend: CloudFunction = {
  async post(input, context) {
    requireSignIn(context);
    const key = input.id('bookingkey');
    const booking = await context.documents.get(bookingPath(key));
    const shop = await requireMailingShop(booking?.shopkey, context);
    if (booking?.state !== BookingState.confirmed && booking?.state !== BookingState.cancelled) throw denied('That booking is still open.');
    const links = await guestLinks(key, booking, context);
    const write = (words: typeof harmless) =>
      bookingMail({ ...booking, noteConfirmText: words(booking.noteConfirmText, shop) }, shop, links);
    return sendStaffMail(await guestMail(write, booking.shopkey, shop, context), context);
  },
};
