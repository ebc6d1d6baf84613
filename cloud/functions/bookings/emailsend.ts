import { bookingPath } from '#records';
import { denied } from '../../errors';
import { requireTill, requireSignIn } from '../access';
import type { CloudFunction } from '../function';
import { sendStaffMail } from '../ordering/emailsendcall';
import { withCode } from './guest-link';

/** Mails a booking's guest for the members of its shop, and nobody else. `bookingkey` names the booking. */
export const emailsend: CloudFunction = {
  async post(input, context) {
    requireSignIn(context);
    const key = input.id('bookingkey');
    const booking = await context.documents.get(bookingPath(key));
    await requireTill(context, booking?.shopkey ?? '');
    if (!booking || input.text('dest', 300).trim() !== booking.email?.trim()) throw denied("That is not the booking's address.");
    return sendStaffMail(input, context, content => withCode(content, key, booking, context));
  },
};
