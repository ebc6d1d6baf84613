/*
 * Checks how a picked range becomes slots, and how the settings page saves when another device has
 * written to the same shop. Most tests open the page through `settings`, signed in as the shop's
 * member "sam", then edit through the page's own methods, save, and read the stored shop again.
 * Changes by others are made straight in the database after the page has loaded, or by a second
 * page opened before either saves.
 */
import { expect, it } from 'vitest';
import type { BookingOptions, Shop } from '#records';
import { newTable } from '#records/layout';
import { deviceOn } from '#testing';
import { bistro } from '../bookings.fixture';
import { makeDynamicBookableTime, newRange, pickedDate } from './ranges';
import { BookingSettingPage } from './setting.page';

// The end itself is no slot. 17:45 to 19:00 is 75 minutes, so steps of 30 round up to three slots.
// An end at 00:00 lies before the start and leaves one slot. In the last row 47 slots would fit,
// but 30 is the most, and the thirtieth is 29 half hours after midnight, at 14:30.
it.each([
  ['17:00', '21:00', '01:00', '17:00 18:00 19:00 20:00'],
  ['17:45', '19:00', '00:30', '17:45 18:15 18:45'],
  ['18:00', '00:00', '01:00', '18:00'],
  ['18:00', null, '00:30', '18:00'],
  ['00:00', '23:30', '00:30', expect.stringMatching(/^00:00 .* 14:30$/)],
])('a range from %s to %s every %s', (start, end, interval, times) => {
  // `enddate` is set along with `end`, since an end without it counts as not picked.
  const range = { ...newRange(interval), start, end, enddate: end && pickedDate(end) };
  expect(
    makeDynamicBookableTime(range, { useBooktime: true }, 3)
      .timelist?.map(({ time }) => time)
      .join(' '),
  ).toEqual(times);
});

/** Its pickers' values were written in Sydney's summer. */
const dinner = {
  ...newRange(),
  start: '17:00',
  end: '21:00',
  startdate: '2026-01-05T17:00:00+11:00',
  enddate: '2026-01-05T21:00:00+11:00',
};

/**
 * `options` can replace the one dinner range. `stored` reads the database anew on each call, so it
 * shows the state after the latest save.
 */
async function settings(options?: BookingOptions, shop?: Shop) {
  const project = await bistro({ bookableList: [dinner], ...options }, {}, shop);
  const device = await deviceOn(project, { uid: 'sam', session: true });
  const page = device.make(BookingSettingPage, { shopkey: 'bistro' });
  await page.ngOnInit();
  return { project, page, person: device.person, stored: async () => (await project.db.get('list/bistro')) as Required<Shop> };
}

it('saves two ranges only when they share no time, and moves none', async () => {
  const { page, person, stored } = await settings();
  page.addNewBookable();
  page.starttimeChanged(page.ranges[1], '18:00');
  page.endtimeChanged(page.ranges[1], '20:00');
  await page.save();
  // Dinner offers 17:00 to 20:00 on the hour and the new range 18:00 and 19:00, so two times clash
  // and the page stays open.
  expect([page.duplicates, person.closings]).toEqual([['18:00', '19:00'], []]);
  page.starttimeChanged(page.ranges[1], '17:30');
  await page.save();
  // From 17:30 to 20:00 is two and a half hours, which makes three slots: 17:30, 18:30 and 19:30.
  // None of them is on the hour.
  expect((await stored()).bookingOption?.bookableList).toMatchObject([{ start: '17:00', end: '21:00' }, { timelist: { length: 3 } }]);
});

it('keeps what another device has done to the layout meanwhile', async () => {
  const { project, page, person, stored } = await settings();
  const [first, second, third] = (await stored()).gridSet!;
  // The page has loaded by now and still holds the old layout: the other device moves table 1,
  // gives table 2 five seats and adds table 9.
  await project.db.update('list/bistro', { gridSet: [{ ...first, y: 9 }, { ...second, bookablePeople: 5 }, third, newTable(9)] });
  // Both run together, because `numberPeople` ends only after the person has answered.
  await Promise.all([page.numberPeople(page.gridTables[0]), person.fill({ least: '6', most: '4' }).then(() => person.tap('Confirm'))]);
  await page.save();
  // Table 1 has the other device's position and this page's seats; a min above the max was turned
  // into 0.
  expect((await stored()).gridSet).toMatchObject([{ y: 9, minimumPeople: 0, bookablePeople: 4 }, { bookablePeople: 5 }, {}, { tblno: 9 }]);
});

it('keeps the options that another device has set meanwhile', async () => {
  const { project, page, stored } = await settings({ messageTop: 'Hello' });
  const bookableList = [dinner, { ...dinner, start: '12:00', end: '14:00' }];
  await project.db.update('list/bistro', {
    'bookingOption.onDeposit': true,
    'bookingOption.amountDeposit': 20,
    'bookingOption.bookableList': bookableList,
    'bookingOption.messageTop': 'Good evening',
  });
  // Both sides changed `messageTop`, so the page's own edit wins. The deposit and the second range
  // were changed only by the other device and must survive.
  page.options.messageTop = 'Welcome';
  page.options.maxGuest = 8;
  page.toggleBookable(page.gridTables[0]);
  await page.save();
  expect((await stored()).bookingOption).toMatchObject({
    onDeposit: true,
    amountDeposit: 20,
    messageTop: 'Welcome',
    maxGuest: 8,
    bookableList: [{ start: '17:00' }, { start: '12:00' }],
  });
});

it('takes a look at a weekday, and another number of tables, for no edit of the times', async () => {
  const range = (start: string) => makeDynamicBookableTime({ ...dinner, start }, { useBooktime: true }, 3);
  // Each day starts at the given time, except Wednesday, day 3, at 19:00.
  const weekFrom = (start: string) => Array.from({ length: 7 }, (_, day) => ({ data: [range(day === 3 ? '19:00' : start)] }));
  const { project, page, stored } = await settings({
    bookByDay: true,
    bookableList: [range('17:00')],
    bookableListByDay: weekFrom('17:00'),
  });
  // After the page has loaded, the other device switches the weekday lists off and moves every day
  // but Wednesday to 18:00. All of that must still be there after this page saves.
  await project.db.update('list/bistro', { 'bookingOption.bookByDay': false, 'bookingOption.bookableListByDay': weekFrom('18:00') });
  page.toggleBookable(page.gridTables[0]);
  page.selectDay(3);
  await page.save();
  expect((await stored()).bookingOption).toMatchObject({
    bookByDay: false,
    bookableList: [{ start: '17:00' }],
    bookableListByDay: [{ data: [{ start: '18:00' }] }, {}, {}, { data: [{ start: '19:00' }] }, {}, {}, {}],
  });
});

it.each([
  ['has them', { bookByDay: true, bookableListByDay: Array.from({ length: 7 }, () => ({ data: [dinner] })) }, '17:00'],
  ['gets them now', {}, null],
])('keeps the times that two owners set for different weekdays, in a shop that %s', async (_, options, usual) => {
  const { project, page, stored } = await settings(options);
  const other = (await deviceOn(project, { uid: 'sam', session: true })).make(BookingSettingPage, { shopkey: 'bistro' });
  await other.ngOnInit();
  // Both pages were opened before the first save, so the second one saves without having seen
  // Monday's 11:00.
  for (const [owner, day, start] of [[other, 1, '11:00'] as const, [page, 2, '12:00'] as const]) {
    // The flag is set before `toggleByDay`, which acts on its new value.
    if (!owner.options.bookByDay) {
      owner.options.bookByDay = true;
      owner.toggleByDay();
    }
    owner.selectDay(day);
    owner.starttimeChanged(owner.ranges[0], start);
    await owner.save();
  }
  const { bookableListByDay: week, bookableList } = (await stored()).bookingOption!;
  // Days that neither owner touched keep the dinner's start, or have none where the week was only
  // made now.
  expect(week?.map(({ data }) => data?.[0]?.start)).toEqual([usual, '11:00', '12:00', usual, usual, usual, usual]);
  expect(bookableList, 'the times for when that is switched off').toMatchObject([{ start: '17:00' }]);
});

it('keeps a list for each weekday, and gives a shop without a layout one', async () => {
  const { page, stored } = await settings({ amountDeposit: '12.5' }, { gridSet: null, realTables: [1, 2] });
  page.options.bookByDay = true;
  page.toggleByDay();
  page.selectDay(2);
  page.starttimeChanged(page.ranges[0], '12:00');
  page.selectDay(3);
  await page.save();
  const { bookingOption, gridSet, gridLasttable } = await stored();
  // Tuesday got a start but no end, which makes a single slot. Untouched days offer none.
  expect(bookingOption?.bookableListByDay?.map(({ data }) => data?.[0]?.timelist?.length)).toEqual([0, 0, 1, 0, 0, 0, 0]);
  // The deposit typed as text is stored as a number, and a layout of six cells is made for a shop
  // that had only `realTables`.
  expect([bookingOption?.amountDeposit, gridSet?.length, gridLasttable]).toEqual([12.5, 6, 2]);
});

it('can be saved again after a refusal', async () => {
  const { project, page, person } = await settings();
  const allow = project.refuse('write', 'list');
  await page.save();
  allow();
  await page.save();
  // The refused save shows a toast and leaves the page open; only the second one closes it.
  expect([person.toasts, person.closings.length]).toEqual([[expect.stringContaining('not saved')], 1]);
});

// Numbers out of range are either lowered, as 35 to 29, or refused, as 99 guests are for someone
// who is no administrator. After a refusal the option keeps the value it had: 0 for the empty
// field, 3 for the guests.
it.each([
  ['setBookableDateStart', '35', { bookableDateStart: 29 }],
  ['setBookableDateStart', '', { bookableDateStart: 0 }],
  ['setBookableDateEnd', '400', { bookableDateEnd: 365 }],
  ['numberTotalPeople', '99', { totalPeople: 3 }],
  ['numberTotalPeople', '98', { totalPeople: 98 }],
  ['setMaxTables', '1', { tableMultiSelectable: 0 }],
] as const)('%s takes "%s" as %j', async (ask, typed, options) => {
  const { page, person } = await settings();
  await Promise.all([page[ask](), person.fill(typed).then(() => person.tap('Confirm'))]);
  expect(page.options).toMatchObject(options);
});
