/*
 * Mails a guest the outcome of a booking, at the request of signed-in staff. The shop comes from
 * the stored booking and not from the input, and must pass `requireMailingShop` before links are
 * made.
 */
import { bookingPath, BookingState } from '#records';
import { denied } from '../../errors';
import { requireSignIn } from '../access';
import type { CloudFunction } from '../function';
import { requireMailingShop, sendStaffMail } from '../staff-mail';
import { bookingMail } from './booking-mail';
import { guestLinks } from './guest-link';

/** Tells a booking's guest how it stands. `bookingkey` names the booking. */
export const emailsend: CloudFunction = {
  async post(input, context) {
    requireSignIn(context);
    const key = input.id('bookingkey');
    const booking = await context.documents.get(bookingPath(key));
    const shop = await requireMailingShop(booking?.shopkey, context);
    // A missing booking has no state, so it is refused here too.
    if (booking?.state !== BookingState.confirmed && booking?.state !== BookingState.cancelled) throw denied('That booking is still open.');
    const links = await guestLinks(key, booking, context);
    return sendStaffMail(bookingMail(booking, shop, links), context);
  },
};
