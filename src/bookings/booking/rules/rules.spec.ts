import { describe, expect, it } from 'vitest';
import type { Booking, BookingOptions } from '#records';
import { bookedDayOf, bookingNow, bookingText, bookingTime, slotsOn } from '#records/bookings';
import { at, booking, DAY, slots } from '../../bookings.fixture';
import { offeredDates } from './dates';
import { stepAdults, tableBounds, tableListBounds, unbounded, withinBounds } from './party';

it.each([
  ['2026-07-11', '18:00', 1783756800000, 'Sat 11 Jul, 6:00 pm'],
  ['2026-10-04', '02:30', 1791045000000, 'Sun 4 Oct, 2:30 am'],
  ['2026-07-11', '00:00', 1783692000000, 'Sat 11 Jul, 12:00 am'],
])('stores %s %s by the clock of UTC+10', (day, time, value, text) =>
  expect([bookingTime(day, time), bookingText(value)]).toEqual([value, text]),
);

it("takes the present from the shop's clock", () =>
  expect(bookingText(bookingNow({ timeZoneId: 'Australia/Perth' }, new Date('2026-07-11T15:30Z')))).toBe('Sat 11 Jul, 11:30 pm'));

describe('the offered dates', () => {
  const closedOnSunday = [{ text: 'Closed' }];
  const ownRanges = { useBooktime: true, bookByDay: true, bookableListByDay: [{ data: [slots('12:00')] }] };
  it.each<[string, BookingOptions, object[], string[]]>([
    ["hold the day on which Sydney's clocks change", {}, [], ['Today', 'Sun 4 Oct', 'Mon 5 Oct']],
    ['begin later', { bookableDateStart: '2' }, [], ['Mon 5 Oct']],
    ['leave out a closed weekday', {}, closedOnSunday, ['Today', 'Mon 5 Oct']],
    ['keep it when it has ranges of its own', ownRanges, closedOnSunday, ['Today', 'Sun 4 Oct', 'Mon 5 Oct']],
    ['are none when the period ends before it begins', { bookableDateStart: 29 }, [], []],
  ])('%s', (_why, options, hours, texts) =>
    expect(offeredDates({ bookableDateEnd: 3, ...options }, hours, '2026-10-03').map(({ text }) => text)).toEqual(texts),
  );
});

describe('the room at 17:30, 18:00, 18:30 and 19:00', () => {
  const two = [1, 2].map(tblno => ({ tblno, name: '' }));
  it.each<[string, boolean, Booking[], number[]]>([
    ['counts adults, not children', true, [booking('18:00', { adults: 6, children: 3 }), booking('18:00', { adults: 8 })], [6, 6, 6, 20]],
    [
      'counts a cancel request, not a cancellation',
      true,
      [booking('18:00', { state: 3 }), booking('18:00', { state: -1 })],
      [18, 18, 18, 20],
    ],
    ['gives a booking without an end the usual length', true, [booking('', { bookingdate: { value: at('17:30') } })], [18, 18, 20, 20]],
    ['lets the last slot last as long as a booking', true, [booking('19:45')], [20, 20, 20, 18]],
    ['counts tables, and one for a booking without', false, [booking('18:00', { tablelist: two }), booking('18:30')], [18, 17, 17, 19]],
    ['counts the fullest moment of parties that follow each other', true, [booking('17:00'), booking('18:00')], [18, 18, 18, 20]],
    ['counts their table once', false, [booking('17:00', { table: 3 }), booking('18:00', { table: 3 })], [19, 19, 19, 20]],
    ['counts one table for parties without that follow each other', false, [booking('17:00'), booking('18:00')], [19, 19, 19, 20]],
    ['is none during a block', false, [booking('18:00', { type: 'block' })], [20, 0, 0, 20]],
  ])('%s', (_why, tablebookingOff, bookings, room) => {
    const options = { tablebookingOff, timerange: '01:00', bookableList: [slots('17:30', '18:00', '18:30', '19:00')] };
    expect(slotsOn(DAY, options, 20, bookedDayOf(bookings).stays)[0].map(slot => slot.bookableCount)).toEqual(room);
  });
});

describe('the adults', () => {
  const table = { tblno: 1, name: '1', minimumPeople: 2, bookablePeople: 4 };
  const limit = { hasGuestLimit: true, maxGuest: 6, minGuest: 4 };
  it.each([
    [{}, 50, unbounded, 1, { adults: 50, why: 'Too many people have been selected, please contact restaurant.' }],
    [{}, 4, tableBounds(table), 1, { adults: 4, why: 'Up to 4 people can seat on this table' }],
    [{}, 2, tableBounds(table), -1, { adults: 2, why: 'At least 2 people should be selected for this table' }],
    [{}, 4, tableListBounds([table, table]), 1, { adults: 5 }],
    [limit, 4, unbounded, 1, { adults: 5 }],
    [limit, 4, unbounded, -1, { adults: 4 }],
    [{ ...limit, countAdultsAndChildren: true }, 4, unbounded, 1, { adults: 4 }],
  ] as const)('with %j and two children step from %i', (options, adults, bounds, step, outcome) =>
    expect(stepAdults(options, { adults, children: 2 }, bounds, step)).toEqual(outcome),
  );

  it('shrink to the seats of the chosen tables, if these tell them', () => {
    const fitted = (seats?: number) => withinBounds(8, tableListBounds([{ tblno: 1, name: '1', bookablePeople: seats }]));
    expect([fitted(2), fitted()]).toEqual([{ adults: 2, why: 'Please select in 0 ~ 2 people' }, { adults: 8 }]);
  });
});
