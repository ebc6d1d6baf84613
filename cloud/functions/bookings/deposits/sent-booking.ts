/*
 * Turns what a device sends into a booking that can be stored, with the charge for its deposit,
 * and later tells whether its tables are still free. `acceptBooking` reads the shop and the
 * caller's profile first, since they decide which checks apply, and then builds the record field
 * by field, so that other values in the input are dropped. `isStillFree` takes such a record and
 * holds it against the other bookings of its day. Both spare shop members the limits that guests
 * have.
 */
import { type BookedTable, type Booking, BookingState, DAY_MS, HOUR_MS, type Shop, shopPath, ShopStatus, withZone } from '#records';
import {
  bookingDate,
  bookingNow,
  bookingOptionsOf,
  dayOfBooking,
  depositFor,
  hasPassed,
  isStillOffered,
  LAST_BOOKING_TIME,
  LONGEST_TABLE_KEY,
  offeredTables,
  tablesOf,
  takesBookingsOn,
  weekdayOf,
} from '#records/bookings';
import { denied, invalid, notFound } from '../../../errors';
import { Input, isObject } from '../../../input';
import { isMemberOf, profileOf, uidOf } from '../../access';
import type { Reader } from '../../documents';
import type { Context } from '../../function';
import { bookingsOfDay } from '../booked-days';

/**
 * `acceptBooking` sets no creation date, so the type leaves it out.
 */
export type PaidBooking = Omit<Booking, 'createdDate'>;

const MOST_TABLES = 50;
/** A shop without a time zone may be in Perth. */
const LATER_SOMEWHERE_MS = 3 * HOUR_MS;

/** The booking as it will be stored, and its price. State, author and deposit are never the device's to say. */
export async function acceptBooking(sent: Input, context: Context): Promise<{ booking: PaidBooking; byStaff: boolean; cents?: number }> {
  const shopkey = sent.id('shopkey');
  const [shop, profile] = await Promise.all([context.documents.get(shopPath(shopkey)), profileOf(context)]);
  if (!shop) throw notFound('There is no such shop.');
  if (shop.status === ShopStatus.pending) throw denied('A shop takes cards once it is approved.');

  const uid = uidOf(context) ?? null;
  // A member whose profile names another shop has `byStaff` true but `shopmember` false, and so
  // passes through the same checks as a guest.
  const byStaff = isMemberOf(shop, uidOf(context));
  const shopmember = byStaff && profile?.shopkey === shopkey;
  const date = sent.object('bookingdate');
  const start = date.number('value', 0, LAST_BOOKING_TIME);
  if (!shopmember) requireOffered(start, shop, context.now);
  const party = { adults: count(sent, 'adults', 1), children: count(sent, 'children', 0) };
  // There is no price where no deposit is due. `depositamount` then stays empty, and `cents` is
  // undefined. Otherwise a deposit of 2000 is stored as 20, while `charge` is returned undivided.
  const price = depositFor(bookingOptionsOf(shop), party);
  const booking: PaidBooking = {
    shopkey,
    shopname: shop.name ?? '',
    state: shopmember ? BookingState.confirmed : BookingState.pending,
    bookingdate: bookingDate(start, date.number('endvalue', start, start + DAY_MS)),
    name: sent.text('name', 30),
    contact: sent.text('contact', 20),
    email: sent.optionalText('email', 100) ?? '',
    note: sent.optionalText('note', 300) ?? '',
    ...party,
    ...sentTables(sent),
    bookby: { uid, name: profile?.name ?? null, shopmember },
    depositamount: price && price.deposit / 100,
  };
  // `offeredTables` leaves out what guests cannot have: if three tables are asked for and two
  // remain, 2 < 3 refuses the booking before anything is charged. Without a deposit, the booking
  // goes on.
  if (price && !shopmember && offeredTables(booking, shop).length < tablesOf(booking).length)
    throw denied('Online, these tables cannot be booked together, or not for so few people.');
  return { booking, byStaff, cents: price?.charge };
}

/** What the booking page offers to guests. Staff book any time. */
function requireOffered(start: number, shop: Shop, now: Date) {
  const options = bookingOptionsOf(shop);
  if (options.bookingDisable) throw denied('This shop takes no bookings online.');
  // The guest could neither come nor change it, and would have paid for nothing.
  if (hasPassed(start + (shop.timeZoneId ? 0 : LATER_SOMEWHERE_MS), withZone(shop), now))
    throw denied('This time has passed. Please choose another.');
  // Both times are cut to days in the same way, so that they can be compared. A temporary closure
  // refuses only today, and later days go on to the opening hours.
  const [day, today] = [start, bookingNow(withZone(shop), now)].map(dayOfBooking);
  if (shop.status === ShopStatus.temporarilyClosed && day === today) throw denied('This restaurant is temporary closed');
  if (!takesBookingsOn(weekdayOf(day), options, shop.openhours)) throw denied('This restaurant is closed on that day.');
}

/** Others may book while a guest types in a card. Staff seat whom they like. */
export async function isStillFree(booking: PaidBooking, documents: Reader): Promise<boolean> {
  const { shopkey, bookingdate, bookby } = booking;
  if (bookby?.shopmember) return true;
  const [shop, others] = await Promise.all([
    documents.get(shopPath(shopkey)),
    bookingsOfDay(documents, shopkey, dayOfBooking(bookingdate.value)),
  ]);
  // A shop that is gone by now is judged as one without any settings, instead of failing here.
  return isStillOffered(
    booking,
    shop ?? {},
    others.map(({ data }) => data),
  );
}

function count(sent: Input, name: string, least: number): number {
  const value = sent.number(name, least, 999);
  // The range alone would let 2.5 people through.
  if (!Number.isInteger(value)) throw invalid(`"${name}" must be a whole number.`);
  return value;
}

const seats = (sent: Input, name: string) => (sent.has(name) ? count(sent, name, 0) : undefined);
/**
 * The key keeps its type: 5 stays a number and "5" stays text.
 */
const tableKey = (sent: Input, name: string) =>
  typeof sent.values[name] === 'number' ? sent.number(name, 0, 1e9) : sent.text(name, LONGEST_TABLE_KEY);

function sentTables(sent: Input): Partial<Booking> {
  const list = sent.values['tablelist'];
  if (Array.isArray(list)) {
    // The length is checked first, and each entry must be an object before `Input` can wrap it. An
    // empty list passes.
    if (list.length > MOST_TABLES || !list.every(isObject)) throw invalid('"tablelist" must be a list of tables.');
    return { tablelist: list.map(table => listedTable(new Input(table))) };
  }
  // An empty object adds no table fields when `acceptBooking` spreads it.
  if (!sent.has('table')) return {};
  return {
    table: tableKey(sent, 'table'),
    tableName: sent.optionalText('tableName', 100),
    bookablePeople: seats(sent, 'bookablePeople') ?? null,
    minimumPeople: seats(sent, 'minimumPeople') ?? null,
  };
}

const listedTable = (sent: Input): BookedTable => ({
  tblno: tableKey(sent, 'tblno'),
  name: sent.optionalText('name', 100) ?? '',
  bookablePeople: seats(sent, 'bookablePeople'),
  minimumPeople: seats(sent, 'minimumPeople'),
});
