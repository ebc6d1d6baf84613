import { bookingPath, BookingState } from '#records';
import { bookingText } from '#records/bookings';
import { remindOf } from '../reminders';
import { tellStaff } from '../tell-staff';
import { depositsPath } from './deposits/ledger';

/** Tells a shop of guests who have paid a deposit and got no answer: boards count only today's requests, and the calendar those of one week. */
export const tellUnanswered = remindOf(depositsPath, async (transaction, _, id) => {
  const booking = await transaction.get(bookingPath(id));
  if (booking?.state !== BookingState.pending) return;
  const message = `A guest has paid a deposit for ${bookingText(booking.bookingdate.value)}, and nobody has answered the request yet.`;
  tellStaff(transaction, booking.shopkey, `booking-${id}`, message);
});
