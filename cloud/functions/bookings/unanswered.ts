import { bookingPath, BookingState } from '#records';
import { bookingText } from '#records/bookings';
import type { Job } from '../function';
import { oneByOne } from '../one-by-one';
import { paidHoursAgo, tellStaff } from '../pos/tenders/checks';
import { depositsPath } from './deposits/ledger';

/** Tells a shop of guests who have paid a deposit and got no answer: boards count only today's requests, and the calendar those of one week. */
export const tellUnanswered: Job = {
  schedule: { everyMinutes: 60 },
  async run({ documents, now }) {
    const paid = await documents.list({ collection: depositsPath, where: paidHoursAgo(now) });
    await oneByOne(paid, async ({ id }) => {
      const booking = await documents.get(bookingPath(id));
      if (booking?.state !== BookingState.pending) return;
      const message = `A guest has paid a deposit for ${bookingText(booking.bookingdate.value)}, and nobody has answered the request yet.`;
      await tellStaff(documents, booking.shopkey, `booking-${id}`, message);
    });
  },
};
