import { BookingState, bookingsPath, type Shop, shopsPath, withZone } from '#records';
import { bookingNow, bookingOptionsOf, bookingText, dayOfBooking, stayOf, takesBookingsOn, weekdayOf } from '#records/bookings';
import type { Trigger } from '../function';
import { tellStaff } from '../tell-staff';

/** More than a restaurant has taken ahead for one weekday. */
const MOST_AHEAD = 1000;
const MOST_NAMED = 20;

const isOffered = (shop: Shop, weekday: number) => takesBookingsOn(weekday, bookingOptionsOf(shop), shop.openhours);

/** Tells a shop that no longer opens on a weekday whom it expects then. The calendar shows them in their own week, when nobody may look. */
export const bookingsOfClosedDays: Trigger<Shop> = {
  collection: shopsPath,
  async changed({ id, before, after }, { documents, now }) {
    const closed = [0, 1, 2, 3, 4, 5, 6].filter(weekday => isOffered(before, weekday) && !isOffered(after, weekday));
    if (!closed.length) return;
    const ahead = await documents.list({
      collection: bookingsPath,
      where: [
        ['shopkey', '==', id],
        ['bookingdate.value', '>=', bookingNow(withZone(after), now)],
      ],
      orderBy: ['bookingdate.value'],
      limit: MOST_AHEAD,
    });
    const missed = ahead.flatMap(({ data }) => {
      const stay = data.state === BookingState.cancelRequested ? undefined : stayOf(data);
      return stay && !stay.block && closed.includes(weekdayOf(dayOfBooking(stay.start))) ? bookingText(stay.start) : [];
    });
    if (!missed.length) return;
    const more = missed.splice(MOST_NAMED).length;
    const message = `You are closed when these tables are booked: ${missed.join('; ')}${more ? ` and ${more} more` : ''}. Please call the guests.`;
    await tellStaff(documents, id, `closed-${closed.join('')}`, message);
  },
};
