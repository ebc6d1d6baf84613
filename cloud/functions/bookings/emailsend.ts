import { bookingPath, BookingState, namesPayee } from '#records';
import { withoutLinks } from '#records/markup';
import { denied } from '../../errors';
import { requireSignIn } from '../access';
import type { CloudFunction } from '../function';
import { mayNamePayee, requireMailingShop, sendStaffMail } from '../staff-mail';
import { bookingMail } from './booking-mail';
import { guestLinks } from './guest-link';

/** Tells a booking's guest how it stands. `bookingkey` names the booking. */
export const emailsend: CloudFunction = {
  async post(input, context) {
    requireSignIn(context);
    const key = input.id('bookingkey');
    const booking = await context.documents.get(bookingPath(key));
    const shop = await requireMailingShop(booking?.shopkey, context);
    const isConfirmed = booking?.state === BookingState.confirmed;
    if (!booking || !(isConfirmed || booking.state === BookingState.cancelled)) throw denied('That booking is still open.');
    if (isConfirmed && namesPayee(withoutLinks(booking.noteConfirmText)) && !(await mayNamePayee(booking.shopkey, shop, context)))
      throw denied('Only an owner or manager can mail a reply with a number or an address.');
    return sendStaffMail(bookingMail(booking, shop, await guestLinks(key, booking, context)), context);
  },
};
