import {
  type Booking,
  bookingPath,
  bookingsPath,
  BookingState,
  collectionPath,
  DAY_MS,
  docIn,
  docPath,
  HOUR_MS,
  isApproved,
  isEqual,
  shopPath,
} from '#records';
import { bookedDayOf, bookedDayPath, bookingTime, dayOfBooking, offeredEnd, offeredTables, stayOf, tablesOf } from '#records/bookings';
import { isId } from '../../input';
import { deleteField, type Documents, type Reader } from '../documents';
import type { Job, Trigger } from '../function';

const filledPath = docPath<{ filledDate: Date }>('server/bookedDays');

/** A day whose bookings have changed since it was listed. */
interface DueDay {
  shopkey: string;
  day: string;
}

const dueDaysPath = collectionPath<DueDay>('server/bookedDays/due');
const idOf = ({ shopkey, day }: DueDay) => `${day} ${shopkey}`;

/** More than any restaurant takes. Each guest who books fetches the list. */
const MOST_IN_A_DAY = 1000;
/** Anybody can have a shop that is not approved, and each change of a booking has the whole day read. */
const MOST_BEFORE_APPROVAL = 100;

/** Guests count a day's free places from its list, and never see each other's bookings. */
export const keepBookedDays: Trigger<Booking> = {
  collection: bookingsPath,
  async created({ id, after }, { documents }) {
    if (after.state === BookingState.pending && !after.bookby?.shopmember) await holdToOffer(documents, id, after);
    await noteDays(documents, [after]);
  },
  deleted: ({ before }, { documents }) => noteDays(documents, [before]),
  async changed({ id, before, after }, { documents }) {
    if (isEqual(stayOf(before), stayOf(after)) && before.state === after.state) return;
    if (isGuestsChange(before, after)) await holdToOffer(documents, id, after, before);
    await noteDays(documents, [before, after]);
  },
};

/** However many bookings of a day change at once, it is listed once. */
export const listDueDays: Trigger<DueDay> = {
  collection: dueDaysPath,
  inTurn: 'shopkey',
  created: ({ after }, { documents }) => relist(documents, after),
};

/**
 * Once for all bookings that were stored before there were lists; then for the latest, whose trigger a restart may have cut off,
 * and for the days whose listing has failed.
 */
export const fillBookedDays: Job = {
  schedule: { everyMinutes: 5 },
  async run({ documents, now }) {
    const isFilled = !!(await documents.get(filledPath));
    const bookings = await documents.list(
      isFilled
        ? {
            collection: bookingsPath,
            // Up to now only: staff write this date, and bookings that are dated ahead would take the place of the latest.
            where: [
              ['createdDate', '>=', new Date(now.getTime() - HOUR_MS)],
              ['createdDate', '<=', now],
            ],
            orderBy: [['createdDate', 'desc']],
            limit: 500,
          }
        : { collection: bookingsPath, where: [['bookingdate.value', '>=', now.getTime() - 2 * DAY_MS]] },
    );
    const due = await documents.list({ collection: dueDaysPath, limit: 100 });
    const days = [...due, ...daysOf(bookings.map(({ data }) => data))];
    // One after the other: many large days at once would fill the memory.
    for (const { data } of days) await relist(documents, data).catch(() => undefined);
    if (!isFilled && bookings.length) await documents.set(filledPath, { filledDate: now });
  },
};

async function noteDays(documents: Documents, bookings: Booking[]) {
  for (const { id, data } of daysOf(bookings)) {
    const path = docIn(dueDaysPath, id);
    if (!(await documents.get(path))) await documents.set(path, data);
  }
}

/** Each day once, with its id among the due days. */
function daysOf(bookings: Booking[]): { id: string; data: DueDay }[] {
  const days = bookings
    .filter(booking => isId(booking.shopkey) && stayOf(booking))
    .map(({ shopkey, bookingdate }) => ({ shopkey, day: dayOfBooking(bookingdate.value) }));
  return [...new Map(days.map(data => [idOf(data), data]))].map(([id, data]) => ({ id, data }));
}

/** Each comes with an id of its own, except from older apps. Staff who move the booking on the calendar leave the id as it is. */
function isGuestsChange(before: Booking, { state, bookby }: Booking) {
  const isRequest = state === BookingState.amendRequested && !bookby?.shopmember;
  return isRequest && (!bookby?.amendId || bookby.amendId !== before.bookby?.amendId);
}

/**
 * Takes off a guest's booking what the booking page would not have offered: the guest's device names tables and end. So it takes no more of
 * the day than staff read and confirm, and what they change afterwards stays.
 */
async function holdToOffer(documents: Documents, id: string, asked: Booking, had?: Booking) {
  const shop = isId(asked.shopkey) && stayOf(asked) && (await documents.get(shopPath(asked.shopkey)));
  if (!shop) return;
  const [end, tables] = [offeredEnd(asked, shop, had), offeredTables(asked, shop, had)];
  const isTooLong = end !== asked.bookingdate.endvalue;
  const areTooMany = tables.length < tablesOf(asked).length;
  if (!isTooLong && !areTooMany) return;
  await documents.transaction(async transaction => {
    const stored = await transaction.get(bookingPath(id));
    if (stored && isTooLong && isEqual(stored.bookingdate, asked.bookingdate))
      transaction.update(bookingPath(id), { 'bookingdate.endvalue': end });
    if (stored && areTooMany && isEqual(tablesOf(stored), tablesOf(asked)))
      transaction.update(bookingPath(id), { tablelist: tables, table: deleteField(), tableName: deleteField() });
  });
}

export const bookingsOfDay = (documents: Reader, shopkey: string, day: string, limit = MOST_IN_A_DAY) =>
  documents.list({
    collection: bookingsPath,
    where: [
      ['shopkey', '==', shopkey],
      ['bookingdate.value', '>=', bookingTime(day)],
      ['bookingdate.value', '<', bookingTime(day) + DAY_MS],
    ],
    orderBy: ['bookingdate.value'],
    limit,
  });

/**
 * Lists a day anew from all that is stored, so neither a repeated nor a late run can spoil it. It stays due until the commit that
 * does so: what is stored before that is in the list, and what is stored after it makes the day due again.
 */
const relist = (documents: Documents, { shopkey, day }: DueDay) =>
  documents.transaction(async transaction => {
    const shop = await transaction.get(shopPath(shopkey));
    const stored = await bookingsOfDay(transaction, shopkey, day, isApproved(shop) ? MOST_IN_A_DAY : MOST_BEFORE_APPROVAL);
    const path = bookedDayPath(shopkey, day);
    const listed = bookedDayOf(stored.map(({ data }) => data));
    if (!isEqual(await transaction.get(path), listed)) transaction.set(path, listed);
    transaction.delete(docIn(dueDaysPath, idOf({ shopkey, day })));
  });
