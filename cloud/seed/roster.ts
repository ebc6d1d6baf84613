/*
 * Seeds a café with staff, attendance and expenses, all dated relative to one `now`. The worker
 * list drives most of it: people still there become members with a role, a profile and wages, and
 * anyone with a shift gets roster records on their weekdays. Everything goes into a single batch.
 */
import {
  dateAfter,
  dateIn,
  DAY_MS,
  dayNames,
  momentOf,
  type Shop,
  type ShopPart,
  type ShopRole,
  ShopStatus,
  slugOf,
  wallClock,
} from '#records';
import { dayRecordId } from '#records/roster';
import type { Seeding } from './seeding';

const cafe = { shopkey: 'magpie', shopname: 'Magpie Espresso' };
const zone = { timeZoneId: 'Australia/Brisbane' };
const floor = { partkey: 'floor', title: 'Floor' };
const kitchen = { partkey: 'kitchen', title: 'Kitchen' };

/**
 * `time` is the text that is stored, while the instants are worked out from `start` and `hours`,
 * so the two must agree: 06:30 plus 8 hours is PM 2:30. The night shift ends on the next date but
 * is filed under the date it starts.
 */
const SHIFTS = {
  early: { time: 'AM 6:30 ~ PM 2:30', start: '06:30', hours: 8 },
  lunch: { time: 'AM 11:00 ~ PM 3:00', start: '11:00', hours: 4 },
  night: { time: 'PM 10:00 ~ AM 2:00', start: '22:00', hours: 4 },
};

interface Worker {
  uid: string;
  name: string;
  role?: ShopRole;
  part?: ShopPart;
  rate?: number;
  /**
   * Without a shift or weekdays a worker gets no roster records.
   */
  shift?: keyof typeof SHIFTS;
  memo?: string;
  weekdays?: number[];
  hidden?: boolean;
  /**
   * Leaves the worker out of members, roles and profiles, though not out of the roster.
   */
  hasLeft?: boolean;
}

/**
 * Covers the odd cases too: a part that is not in the café's `partlist`, a member hidden from the
 * roster, and someone who has left.
 */
const workers: Worker[] = [
  { uid: 'roster', name: 'Rosa Keane', role: 'owner', part: floor, shift: 'lunch', weekdays: [2, 5] },
  { uid: 'barista', name: 'Bo Whitfield', part: floor, rate: 28, shift: 'early', memo: 'coffee', weekdays: [2, 3, 4, 5, 6] },
  { uid: 'magpie-chef', name: 'Ji-woo Han', role: 'manager', part: kitchen, rate: 34.5, shift: 'early', weekdays: [0, 3, 4, 5, 6] },
  { uid: 'magpie-baker', name: 'Tomas Varga', part: kitchen, rate: 31, shift: 'night', memo: 'bread', weekdays: [2, 4, 6] },
  { uid: 'magpie-runner', name: 'Priya Nair', part: { partkey: 'removed', title: 'Catering' }, shift: 'lunch', weekdays: [0, 6] },
  { uid: 'magpie-books', name: 'Neil Ashby', hidden: true },
  { uid: 'magpie-former', name: 'Lena Fischer', shift: 'lunch', weekdays: [3], hasLeft: true },
];

const purchases = [
  { group: 'Kitchen', supplier: 'Rocklea Produce', paidBy: 'CASH', amount: 186.4, gst: '', note: 'Fruit and herbs' },
  { group: 'Coffee', supplier: 'Northside Roasters', paidBy: 'B/T', amount: 462, gst: 42, note: '' },
  { group: 'Upkeep', supplier: 'Cool Fix', paidBy: 'UNPAID', amount: 275, gst: 25, note: 'Display fridge seal' },
];

/** The café of `roster`, with a week of shifts on either side of today, and expenses that reach back past the month's start. */
export function seedRoster({ documents }: Seeding) {
  const now = new Date();
  const today = dateIn(zone, now);
  const members = workers.filter(({ hasLeft }) => !hasLeft);
  const shop: Shop = {
    ...zone,
    name: cafe.shopname,
    namelower: slugOf(cafe.shopname),
    uid: 'roster',
    members: members.map(({ uid }) => uid),
    status: ShopStatus.openWithoutOrders,
    openhours: dayNames.map(day => ({ day, text: day === 'Mon' ? 'Closed' : 'AM 7:00~PM 2:30' })),
    resettime: 2,
    partlist: [floor, kitchen],
    roster_options: { displayLateTime: true, lateTimeFrom: 10 },
    testfeature: { rosterLatetime: true, rosterEarning: true, expenseManage: true },
  };
  const below = `list/${cafe.shopkey}`;

  documents.batch(batch => {
    batch.set(below, shop);
    // The same default of 'staff' is used here and in the profiles below, so that both name one
    // role for each member.
    batch.set(`${below}/private/roles`, Object.fromEntries(members.map(({ uid, role = 'staff' }) => [uid, role])));
    for (const { uid, name, role = 'staff', part = null, rate, hidden } of members) {
      const shoplist = [{ ...cafe, role, part, permission: hidden ? { hideRoster: true } : {} }];
      // A rate of 28 gives '28' on weekdays, '35' on weekends and '56' on holidays. Without a rate
      // the list is empty.
      const wages = rate ? [{ shopkey: cafe.shopkey, weekday: `${rate}`, weekend: `${rate + 7}`, holiday: `${rate * 2}` }] : [];
      batch.merge(`user/${uid}`, { ...cafe, name, accounttype: 'Business', shopowner: role, shoplist, wages });
    }

    for (let days = -7; days <= 7; days++) {
      const date = dateAfter(today, days);
      const { weekday } = wallClock(`${date}T12:00`);
      // Goes through `workers`, not `members`, so that past shifts of someone who left still show.
      workers.forEach(({ uid, name, role = 'staff', shift, memo = '', weekdays }, at) => {
        if (!shift || !weekdays?.includes(weekday)) return;
        const { time, start, hours } = SHIFTS[shift];
        // Counts from the shift's start in the café's time zone; negative minutes lie before it.
        const after = (minutes: number) => new Date(+momentOf(zone, `${date}T${start}`) + minutes * 60_000);
        // The ten minutes outlast the latest finish below, six minutes over, so no finish lies in
        // the future. Yesterday's night shift counts as attended from 2:10 today.
        const came = days < 0 && after(hours * 60 + 10) < now;
        const forgotToFinish = uid === 'magpie-chef' && weekday === 3;
        // The barista, at 1, on weekday 3 takes entry 4 and arrives 14 minutes late, beyond the
        // `lateTimeFrom` of 10.
        batch.set(`${below}/Roster/${dayRecordId(uid, date)}`, {
          uid,
          name,
          role,
          rosterArr: [{ time, memo }],
          rosterStart: after(0),
          rosterEnd: after(hours * 60),
          ...(came && { qrScanned: true, attendedDate: after([-4, 0, 2, -1, 14][(at + weekday) % 5]) }),
          ...(came && !forgotToFinish && { finishedDate: after(hours * 60 + at) }),
          ...(came && !forgotToFinish && hours > 5 && { breaktime: 0.5, break_hours: 0, break_mins: 30 }),
        });
      });
    }

    purchases.forEach((purchase, at) => {
      const { group, supplier } = purchase;
      // One millisecond apart, so that sorting by date keeps the order of the list.
      const listed = new Date(+now - 1000 + at);
      batch.set(`${below}/expenseGroup/${at}`, { name: group, createdDate: listed });
      batch.set(`${below}/expenseSupplier/${at}`, { name: supplier, belongGroup: at < 2 ? group : '', createdDate: listed });
      // Steps of 2, 5 and 8 days give 18, 7 and 5 expenses; 35 days is longer than any month.
      for (let days = 0; days < 35; days += 2 + 3 * at) {
        const createdDate = new Date(+now - days * DAY_MS - at * 60_000);
        const createdBy = { uid: 'roster', name: workers[0].name };
        batch.set(`${below}/expense/${at}-${days}`, { ...purchase, createdDate, paidDate: createdDate, createdBy });
      }
    });
  });
}
