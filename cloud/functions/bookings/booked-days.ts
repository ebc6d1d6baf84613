import { type Booking, bookingsPath, DAY_MS, docPath, HOUR_MS, isEqual } from '#records';
import { bookedDayOf, bookedDayPath, bookingTime, dayOfBooking, stayOf } from '#records/bookings';
import { isId } from '../../input';
import type { Documents } from '../documents';
import type { Job, Trigger } from '../function';

const filledPath = docPath<{ filledDate: Date }>('server/bookedDays');

/** Guests count a day's free places from its list, and never see each other's bookings. */
export const keepBookedDays: Trigger<Booking> = {
  collection: bookingsPath,
  created: ({ after }, { documents }) => relist(documents, [after]),
  deleted: ({ before }, { documents }) => relist(documents, [before]),
  changed: async ({ before, after }, { documents }) => isEqual(stayOf(before), stayOf(after)) || relist(documents, [before, after]),
};

/** Once for all bookings that were stored before there were lists; then for the latest, whose trigger a restart may have cut off. */
export const fillBookedDays: Job = {
  schedule: { everyMinutes: 5 },
  async run({ documents, now }) {
    const isFilled = !!(await documents.get(filledPath));
    const bookings = await documents.list({
      collection: bookingsPath,
      where: [
        isFilled ? ['createdDate', '>=', new Date(now.getTime() - HOUR_MS)] : ['bookingdate.value', '>=', now.getTime() - 2 * DAY_MS],
      ],
    });
    if (!bookings.length) return;
    await relist(
      documents,
      bookings.map(({ data }) => data),
    );
    if (!isFilled) await documents.set(filledPath, { filledDate: now });
  },
};

/** Lists the days of these bookings anew from all that is stored, so neither a repeated nor a late run can spoil one. */
async function relist(documents: Documents, bookings: Booking[]) {
  const days = bookings
    .filter(booking => isId(booking.shopkey) && stayOf(booking))
    .map(({ shopkey, bookingdate }) => ({ shopkey, day: dayOfBooking(bookingdate.value) }));

  for (const [path, { shopkey, day }] of new Map(days.map(each => [bookedDayPath(each.shopkey, each.day), each])))
    await documents.transaction(async transaction => {
      const stored = await transaction.list({
        collection: bookingsPath,
        where: [
          ['shopkey', '==', shopkey],
          ['bookingdate.value', '>=', bookingTime(day)],
          ['bookingdate.value', '<', bookingTime(day) + DAY_MS],
        ],
        orderBy: ['bookingdate.value'],
      });
      const listed = bookedDayOf(stored.map(({ data }) => data));
      if (!isEqual(await transaction.get(path), listed)) transaction.set(path, listed);
    });
}
