import { bookingPath, BookingState, namesPayee, withoutPayee } from '#records';
import { withoutLinks } from '#records/markup';
import { denied } from '../../errors';
import { requireSignIn } from '../access';
import type { CloudFunction } from '../function';
import { hasPayeesLeft, mayNamePayee, requireMailingShop, sendStaffMail } from '../staff-mail';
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
    let reply = withoutLinks(booking.noteConfirmText);
    const own = { ...shop, email: withoutLinks(shop.email) };
    const mayName = async () => (await mayNamePayee(booking.shopkey, shop, context)) && (await hasPayeesLeft(booking.shopkey, context));
    if (namesPayee(reply, own) && !(await mayName())) reply = withoutPayee(reply);
    return sendStaffMail(bookingMail({ ...booking, noteConfirmText: reply }, shop, await guestLinks(key, booking, context)), context);
  },
};
