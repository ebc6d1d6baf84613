/*
 * Checks two layers with one pair of dates: `isInRanges`, which tests a text against a single
 * clock reading, and `openNow` and `windowState`, which must also decide whose day a range belongs
 * to once midnight has passed. Times are wall-clock texts turned into `WallClock` by `wallClock`,
 * so the real date plays no part. The later cases reuse two sample windows and vary them by
 * spreading, leaving the samples themselves unchanged.
 */
import { describe, expect, it } from 'vitest';
import { type LimitTime, windowEffect, windowOf, windowsOf, windowState, type WindowState } from './limit-time';
import { openNow } from './open-hours';
import { type WallClock, wallClock } from './shop-clock';
import { dayNames, isInRanges } from './time-text';

/**
 * 1 May 2026 is a Friday, index 5 in `dayNames`, and the next helper's date follows it, so both
 * share the midnight that overnight ranges cross.
 */
const friday = (time: string) => wallClock(`2026-05-01T${time}`);
const saturday = (time: string) => wallClock(`2026-05-02T${time}`);

// Hour 12 counts as 0 before the PM half is added: "AM 12:30" is minute 30, "PM 12:00" minute 720.
// In "AM 0:00~AM 12:00" both bounds are 0, so the end moves to 1440 and the whole day is open. "PM
// 5:00~AM 2:00" is closed at 01:00 because yesterday's range is not asked for here.
it.each([
  ['AM 9:00~PM 2:30', '08:59:59.999', false],
  ['AM 9:00~PM 2:30', '09:00', true],
  ['AM 9:00~PM 2:30', '14:30', true],
  ['AM 9:00~PM 2:30', '14:30:00.001', false],
  ['PM 12:00~PM 1:00', '12:30', true],
  ['PM 12:00~PM 1:00', '00:30', false],
  ['AM 12:30~AM 1:00', '00:45', true],
  ['AM 12:30~AM 1:00', '12:45', false],
  ['AM 0:00~AM 12:00', '23:59:59', true],
  ['PM 5:00~AM 2:00', '23:00', true],
  ['PM 5:00~AM 2:00', '01:00', false],
  ['AM 9:00~PM 2:30, PM 5:00~PM 9:00', '18:00', true],
  ['AM 9:00~PM 2:30, PM 5:00~PM 9:00', '15:00', false],
  ['Closed', '12:00', false],
  ['AM 9:00', '12:00', false],
  [undefined, '12:00', false],
])('%s at %s is open: %s', (text, time, open) => expect(isInRanges(text, friday(time))).toBe(open));

describe('opening hours', () => {
  // Keeps all seven days in `dayNames` order, because hours are found by weekday number and not by
  // the `day` text.
  const only = (open: string, text: string) => dayNames.map(day => ({ day, text: day === open ? text : 'Closed' }));

  // `day` is the day whose hours run, or the calendar day when closed. Friday's range spans
  // minutes 1020 to 1500; Saturday 00:30 counts as 1470 and is inside, 01:01 as 1501 and is not.
  it.each([
    ["are today's", only('Fri', 'PM 5:00~AM 1:00'), friday('18:00'), { open: true, day: 5 }],
    ["are yesterday's past midnight", only('Fri', 'PM 5:00~AM 1:00'), saturday('00:30'), { open: true, day: 5 }],
    ['end', only('Fri', 'PM 5:00~AM 1:00'), saturday('01:01'), { open: false, day: 6 }],
    ['run from Saturday into Sunday', only('Sat', 'PM 5:00~AM 1:00'), wallClock('2026-05-03T00:30'), { open: true, day: 6 }],
    ['run past midnight by any range', only('Fri', 'AM 11:00~PM 2:00, PM 5:00~AM 1:00'), saturday('00:30'), { open: true, day: 5 }],
    ['run past midnight from the morning on', only('Fri', 'AM 11:00~AM 2:00'), saturday('01:30'), { open: true, day: 5 }],
    ['may be missing', undefined, friday('12:00'), { open: false, day: 5 }],
  ])('%s', (_, hours, now, state) => expect(openNow(hours, now)).toEqual(state));
});

describe("a category's window", () => {
  const lunch: LimitTime = { label: 'Lunch', day: null, daytxt: 'every day', text: 'AM 11:30~PM 1:30' };
  const late: LimitTime = { label: 'Late', day: ['Fri'], daytxt: 'Fri', text: 'PM 10:00~AM 2:00' };

  // "closed" means that a listed day is concerned but the time is wrong, "offDay" that none is.
  // Saturday 23:00 is still "closed" for a Friday window that reaches into Saturday; Sunday is
  // "offDay". `as never` gets a number past the type, since stored data may not keep to it.
  it.each<[string, LimitTime, WallClock, WindowState]>([
    ['within its times', lunch, friday('13:29'), 'open'],
    ['after them', lunch, friday('13:31'), 'closed'],
    ['with an empty day list', { ...lunch, day: [] }, friday('12:00'), 'open'],
    ['on a day that is not listed', { ...lunch, day: ['Fri'], daytxt: 'Fri' }, saturday('12:00'), 'offDay'],
    ['past the midnight of a listed day', late, saturday('01:00'), 'open'],
    ['on the evening after a listed day', late, saturday('23:00'), 'closed'],
    ['past the midnight before a listed day', late, friday('01:00'), 'closed'],
    ['two days after a listed day', late, wallClock('2026-05-03T01:00'), 'offDay'],
    ['with days in words only', { ...lunch, daytxt: 'Mon~Fri' }, friday('12:00'), 'unreadable'],
    ['without times', { ...late, text: null }, friday('23:00'), 'unreadable'],
    ['with a number for its times', { ...late, text: 22 as never }, friday('23:00'), 'unreadable'],
  ])('%s', (_, window, now, state) => expect(windowState(window, now)).toBe(state));

  // The 5 makes Friday the day to go by, although the clock says Saturday. Carried over from
  // yesterday, 01:00 would be minute 1500, far past this range's end at 120.
  it("goes by the shop's day while last night's hours run", () =>
    expect(windowState({ ...late, text: 'AM 0:00~AM 2:00' }, saturday('01:00'), 5)).toBe('open'));

  // Without a rate the window limits ordering; with one it limits only the discount, and the items
  // stay orderable outside it.
  it.each([
    [lunch, '12:00', { orderable: true, rate: 0 }],
    [lunch, '15:00', { orderable: false, rate: 0 }],
    [{ ...lunch, rate: 20 }, '12:00', { orderable: true, rate: 20 }],
    [{ ...lunch, rate: 20 }, '15:00', { orderable: true, rate: 0 }],
    [undefined, '15:00', { orderable: true, rate: 0 }],
  ])('%j at %s means %j', (window, time, effect) => expect(windowEffect(window, friday(time))).toEqual(effect));

  it("may be an older shop's happy hour, unless a limit has its label", () => {
    const windows = windowsOf({ limittime: [lunch], happyhour: [{ ...late, label: 'Lunch' }, late] });
    expect(windows).toEqual([lunch, late]);
    // The category names both windows, and its happy hour wins over its limit.
    expect(windowOf({ limit: 'Lunch', happyhour: 'Late' }, windows)).toBe(late);
  });
});
