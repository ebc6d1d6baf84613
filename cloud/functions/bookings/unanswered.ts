import { bookingsPath, BookingState, HOUR_MS } from '#records';
import { bookingText } from '#records/bookings';
import type { Job } from '../function';
import { tellStaff } from '../pos/tenders/checks';

/** Tells a shop of guests who have paid a deposit and got no answer: boards count only today's requests, and the calendar those of one week. */
export const tellUnanswered: Job = {
  schedule: { everyMinutes: 60 },
  async run({ documents, now }) {
    const hoursAgo = (hours: number) => new Date(now.getTime() - hours * HOUR_MS);
    // Each is looked at twice, as a run may be missed.
    const paid = await documents.list({
      collection: bookingsPath,
      where: [
        ['createdDate', '>=', hoursAgo(4)],
        ['createdDate', '<', hoursAgo(2)],
      ],
      orderBy: ['createdDate', 'depositamount'],
    });
    for (const { id, data } of paid) {
      if (!data.depositamount || data.state !== BookingState.pending) continue;
      const message = `A guest has paid a deposit for ${bookingText(data.bookingdate.value)}, and nobody has answered the request yet.`;
      await tellStaff(documents, data.shopkey, `booking-${id}`, message);
    }
  },
};
