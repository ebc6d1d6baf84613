/*
 * Builds three shops with one owner and fills two of them with the same week of bookings. The week
 * is a table of examples relative to today, and each shop's options decide how long a booking
 * lasts and whether it has tables and a deposit. The finished bookings are sorted, stored one by
 * one, and then gathered into one document for each day. That document is made from the same list,
 * so the two agree.
 */
import {
  type Booking,
  type BookingOptions,
  BookingState,
  dateAfter,
  dayNames,
  HOUR_MS,
  MINUTE_MS,
  type Shop,
  ShopStatus,
  slugOf,
  type UserProfile,
} from '#records';
import { bookedDayOf, bookedDayPath, bookingDate, bookingNow, bookingTime, dayOfBooking, minutesIn, timeAfter } from '#records/bookings';
import type { Seeding } from './seeding';
import { layout, resetHour, table } from './shop-parts';

const OWNER = 'bookings';
const timeZoneId = 'Australia/Brisbane';

/**
 * Lists the start times of a stretch, without its end: 12:00 to 14:00 by 00:30 is 120 / 30 = 4
 * times, the last at 13:30. The step should divide the stretch, as a part of a step at the end is
 * dropped. A step of 01:30 would give rangeHour 1 and rangeMin 30.
 */
function range(start: string, end: string, timerange: string) {
  const step = minutesIn(timerange);
  const length = (minutesIn(end) - minutesIn(start)) / step;
  const timelist = Array.from({ length }, (_, at) => ({ time: timeAfter(minutesIn(start) + at * step), booked: false }));
  return { timerange, rangeHour: Math.floor(step / 60), rangeMin: step % 60, start, end, timelist };
}

/**
 * This timerange is how long a booking lasts. The one in each bookable range is the step between
 * start times, so the two may differ.
 */
const usual: BookingOptions = { useBooktime: true, timerange: '01:00' };
const seats = (minimumPeople: number, bookablePeople: number) => ({ minimumPeople, bookablePeople });
/**
 * Tables 1, 2 and 3 take up to 2, 4 and 6 people and stand at 0, 7 and 14.
 */
const threeTables = layout([2, 4, 6].map((bookablePeople, at) => table(at + 1, at * 7, 0, { bookablePeople })));

/**
 * Fields given here win over the common ones that seedBookings adds, which is how book1 gets its
 * own opening hours.
 */
const shops: Record<string, Shop & { name: string }> = {
  // Guests choose up to two tables, and pay a deposit.
  jetty: {
    name: 'Jetty Dining Room',
    ...layout([
      table(1, 0, 0, { name: 'Window', ...seats(1, 2) }),
      table(2, 5, 0, seats(1, 2)),
      table(3, 10, 0, { type: 'circ', ...seats(2, 4) }),
      table(4, 15, 0, { type: 'circ', ...seats(2, 4) }),
      table(5, 0, 6, { cols: 10, ...seats(4, 8) }),
      table(6, 10, 6, seats(2, 4)),
      table(7, 15, 6, { bookable: false }),
      table(8, 0, 12, { name: 'Bar', type: 'brick', cols: 20, rows: 2 }),
    ]),
    bookingOption: {
      ...usual,
      timerange: '01:30',
      bookableList: [range('12:00', '14:00', '00:30'), range('17:30', '21:00', '00:30')],
      tableMultiSelectable: 2,
      onDeposit: true,
      amountDeposit: 10,
      messageTop: 'Seafood by the water. For more than twelve guests, please call us.',
      messageDeposit: 'The deposit comes off your bill.',
      messageBtm: 'We hold your table for 15 minutes.',
    },
  },
  // Each time holds twenty adults.
  boathouse: {
    name: 'The Boathouse',
    ...threeTables,
    bookingOption: { ...usual, bookableList: [range('11:00', '21:30', '00:30')], tablebookingOff: true, totalPeople: 20 },
  },
  // Has no bookings yet.
  book1: {
    name: 'Test Bistro',
    ...threeTables,
    openhours: dayNames.map(day => ({ day, text: 'PM 5:00~PM 9:00', memo: '' })),
    bookingOption: { ...usual, bookableList: [range('17:00', '21:00', '01:00')], onDeposit: true, amountDeposit: 10 },
  },
};

const { pending, confirmed, amendRequested, cancelRequested, cancelled } = BookingState;

type Example = [inDays: number, time: string, name: string, adults: number, state: BookingState, tables: number[], more?: Partial<Booking>];

/**
 * Days count from today, so -1 is yesterday. The table numbers are those of the jetty; the
 * boathouse has only three tables, and its bookings leave them out.
 */
const week: Example[] = [
  [-1, '18:30', 'Noah Wilson', 2, confirmed, [1], { checkedIn: true }],
  [0, '12:00', 'Priya Nair', 3, confirmed, [3], { checkedIn: true, depositamount: undefined }],
  [0, '18:00', 'Tom Becker', 6, confirmed, [5], { children: 2, note: 'Two high chairs, please.', noteConfirmText: 'Absolutely!' }],
  [0, '18:00', 'Grace Liu', 8, pending, [3, 4], { note: 'It is her 40th. May we bring a cake?' }],
  [1, '12:30', 'Sofia Marino', 2, amendRequested, [2], { bookby: { uid: null, name: null, amendId: 'longer' } }],
  [1, '19:00', 'Jack Murphy', 4, confirmed, [6]],
  [2, '18:30', 'Amelia Scott', 2, cancelRequested, [1]],
  [2, '19:30', 'Omar Haddad', 3, cancelled, [3]],
  [3, '17:30', 'Isla Brown', 5, pending, [5], { children: 1 }],
  [5, '20:00', 'Lucas Kim', 2, confirmed, [2]],
];

function bookingsOf(shopkey: string, today: string): Booking[] {
  const { name: shopname, gridSet, bookingOption } = shops[shopkey];
  const examples = week.map(([inDays, time, name, adults, state, tables, more], at): Booking => {
    // The end is this start plus the shop's timerange: at the jetty 18:30 lasts until 20:00. Only
    // the boathouse's first example goes without an end.
    const start = bookingTime(dateAfter(today, inDays), time);
    // One is of the older kind, without an end.
    const end = at > 0 || bookingOption?.onDeposit ? start + minutesIn(bookingOption?.timerange) * MINUTE_MS : undefined;
    // Without a deposit this adds nothing to the booking. With one, it is 10 for each guest, so 6
    // adults and 2 children give 80. A table is looked up by its number less one, so the layout
    // must list tables in order from 1.
    const paid = bookingOption?.onDeposit && {
      tablelist: tables.map(tblno => ({ tblno, name: String(gridSet?.[tblno - 1].name) })),
      depositamount: 10 * (adults + (more?.children ?? 0)),
    };
    const guest = { name, contact: `04915701${56 + at}`, email: `${slugOf(name)}@example.com`, note: '', adults, children: 0 };
    // The order of the spreads matters. An example's own fields come last and replace the
    // defaults, such as the empty note, the 0 children or, with undefined, the deposit.
    return {
      shopkey,
      shopname,
      state,
      bookingdate: bookingDate(start, end),
      ...guest,
      bookby: { uid: null, name: null },
      ...paid,
      ...more,
    };
  });
  // Closes the fourth day from now for 11 hours, from 11:00 to 22:00. The block is a booking too,
  // with a type and no guest's contact.
  const closed = bookingTime(dateAfter(today, 4), '11:00');
  const block = { type: 'block' as const, name: '', note: 'Private function', adults: 999, children: 999 };
  return [...examples, { shopkey, shopname, state: confirmed, bookingdate: bookingDate(closed, closed + 11 * HOUR_MS), ...block }];
}

/** Three shops that take bookings, at `/bk/jetty`, `/bk/boathouse` and `/bk/book1`; the first two with a week of them. */
export function seedBookings({ documents }: Seeding) {
  const now = new Date();
  // Today is the date in Brisbane, which can differ from the date of the machine that runs the
  // seed.
  const today = dayOfBooking(bookingNow({ timeZoneId }, now));
  const shoplist = Object.entries(shops).map(([shopkey, { name }], index) => ({ shopkey, shopname: name, role: 'owner' as const, index }));
  const owner: UserProfile = { accounttype: 'Business', shopkey: 'jetty', shopname: shops['jetty'].name, shopowner: 'owner', shoplist };
  const openhours = dayNames.map(day => ({ day, text: 'AM 11:00~PM 10:00', memo: '' }));

  documents.batch(batch => {
    // An update, so the fields of the owner's profile that are not named here stay.
    batch.update(`user/${OWNER}`, owner);
    for (const [shopkey, shop] of Object.entries(shops)) {
      const common: Shop = {
        uid: OWNER,
        members: [OWNER],
        status: ShopStatus.open,
        POSTYPE: 'table',
        openhours,
        timeZoneId,
        resettime: resetHour(),
      };
      // The shop is spread last, so that its own fields replace the common ones.
      batch.set(`list/${shopkey}`, { ...common, namelower: slugOf(shop.name), servicestatus: { booking: true }, ...shop });
      batch.set(`list/${shopkey}/private/roles`, { [OWNER]: 'owner' });
    }
    for (const shopkey of ['jetty', 'boathouse']) {
      // Sorted before the ids are given, so jetty-1 is the earliest. Two bookings at the same time
      // keep their order in the week.
      const bookings = bookingsOf(shopkey, today).sort((a, b) => a.bookingdate.value - b.bookingdate.value);
      const dayOf = ({ bookingdate }: Booking) => dayOfBooking(bookingdate.value);
      // The first was made 60 hours ago and each next one 5 hours later. The eleventh is then 10
      // hours old; a thirteenth would be made now, and later ones in the future.
      bookings.forEach((booking, at) =>
        batch.set(`booking/${shopkey}-${at + 1}`, { ...booking, createdDate: new Date(now.getTime() - (60 - at * 5) * HOUR_MS) }),
      );
      // The set names each day once. All bookings of the day are handed over, whatever their
      // state.
      for (const day of new Set(bookings.map(dayOf)))
        batch.set(bookedDayPath(shopkey, day), bookedDayOf(bookings.filter(each => dayOf(each) === day)));
    }
  });
}
