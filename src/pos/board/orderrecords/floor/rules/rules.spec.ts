/*
 * Pins down the rules behind the floor plan: which cells an order counts on, how marks reach a
 * cell, how times read, which numbers a text means and how wide the panel may be. The rules are
 * plain functions and one class, so no component is set up. Those that depend on the time take the
 * moment as an argument, and the tests pass a fixed one.
 */
import { describe, expect, it } from 'vitest';
import { docketOf } from '#pos/orders';
import { MINUTE_MS } from '#records';
import { layoutOf } from '#records/layout';
import { order, stamp } from '#testing/records';
import { LiveCells } from './live-cells';
import { numbersIn } from './number-list';
import { occupancyOf } from './occupancy';
import { displayTableTime, displayTimerTime, minutesToHoursAndMinutes, getRemainingTime, timeDiffTableTimer } from './time-texts';
import { docketColumns, limitedWidth } from './widths';

type Fields = Parameters<typeof order>[0];
const dockets = (...orders: Fields[]) => orders.map((fields, at) => docketOf(`o${at}`, order(fields)));
const now = new Date('2026-03-04T12:00');

describe('occupancy', () => {
  it.each<[string, Fields, string[]]>([
    ['an open takeaway order', {}, ['pickup', 'all']],
    ['an order on a table', { tableno: 4 }, ['4', 'all']],
    ['a paid and done order that is still on its table', { tableno: 4, state: 0, paid: 'paid' }, ['4']],
    ['a done order that is unpaid', { state: 0 }, ['pickup', 'all']],
    ['a done order whose card was refused', { state: 0, paid: 'pay-failed' }, ['pickup', 'all']],
    ['a done order whose payment is asked for', { state: 0, paid: 'payrequested' }, []],
    ['a cancelled order', { state: -1 }, []],
  ])('counts %s', (_, fields, cells) => {
    // A Map keeps the order of insertion, so the table or order type stands before "all". The paid
    // and done order gives only "4", because a table counts all its orders but "all" just the open
    // ones.
    expect([...occupancyOf(dockets(fields), true).keys()]).toEqual(cells);
  });

  it('knows since when a table is taken, its states, and that it owes', () => {
    const at = (time: string) => ({ tableno: 7, orderdate: stamp(`2026-03-04T${time}`) });
    // The earliest order stands second on purpose: taking the first one's time, 12:05, would fail
    // below.
    const day = dockets(
      { ...at('12:05'), paid: 'paid' },
      { ...at('11:50'), state: 9, paid: 'payrequested' },
      { ...at('12:30'), state: 3, paid: 'paid' },
    );
    const cells = occupancyOf(day, 'outline');
    // State 9 has no counter, so that order raises count alone: 3 orders, but only 1 new and 1
    // ready. It is also the one that owes, which marks the whole table.
    expect(cells.get('7')).toMatchObject({ count: 3, neworder: 1, ongoing: 0, ready: 1, payrequire: 'outline' });
    expect(cells.get('7')?.firstOrderTime).toBe(new Date('2026-03-04T11:50').getTime());
    // The "all" cell does not take the mark even when a table owes, and with showUnpaid off the
    // table has none either.
    expect([cells.get('all')?.payrequire, occupancyOf(day, false).get('7')?.payrequire]).toEqual([false, false]);
  });
});

it('only the cell that a mark concerns becomes a new one, and a source takes back what it no longer says', () => {
  const [live, layout] = [new LiveCells(), layoutOf({})];
  const before = live.on(layout);
  // The text "2" here and the number 2 below have to reach the same cell, since both become the
  // same key.
  live.mark('timers', [['2', { pax: 3 }]]);
  live.mark('buffets', [[2, { flexgroupcat: true }]]);
  // The filter compares objects, so a neighbour that was rebuilt without need would show up as an
  // extra entry.
  expect(live.on(layout).filter((cell, at) => cell !== before[at])).toMatchObject([{ tblno: 2, pax: 3, flexgroupcat: true }]);
  // An empty list replaces all that the timers said before. The cell is built again from the
  // stored one, so pax is gone and not merely undefined.
  live.mark('timers', []);
  expect(live.on(layout)[1]).not.toHaveProperty('pax');
});

describe('time texts', () => {
  it.each([
    [-2, '1m'],
    [0.3, '1m'],
    [65, '1h 6m'],
    [26 * 60, '1d 2h '],
  ])('a table taken %d minutes ago reads "%s"', (minutes, text) => {
    expect(displayTableTime({ firstOrderTime: now.getTime() - minutes * MINUTE_MS }, now)).toBe(text);
  });

  it.each([
    [90, '1h 30m'],
    [120, '2h '],
    [59.95, '1h '],
    [0.5, ''],
    [-5, ''],
  ])('a timer with %d minutes left reads "%s"', (minutes, text) => {
    // The space after the hours is part of the expected text. 59.95 minutes count as a full hour,
    // while half a minute already reads as nothing.
    expect(displayTimerTime({ timerstart: 1, timerout: now.getTime() + minutes * MINUTE_MS }, now)).toBe(text);
  });

  it('a timer of 30 minutes is 40 percent through after 12', () => {
    // With 18 of 30 minutes left, 12 have passed, and 12 / 30 is 40 percent.
    const timer = { timervalue: 30, timerout: now.getTime() + 18 * MINUTE_MS };
    expect([timeDiffTableTimer(timer, now), getRemainingTime(timer, now)]).toEqual([40, { timestr: '18m ', diffnum: 18 }]);
  });

  it('names the lengths of timers', () => {
    expect([15, 60, 90, 240, -5].map(minutesToHoursAndMinutes)).toEqual([
      '15 min',
      '1 hour ',
      '1 hour 30 min',
      '4 hours ',
      'Invalid input',
    ]);
  });
});

it.each<[string, number[]]>([
  ['3', [1, 2, 3]],
  ['1-3, 11~12', [1, 2, 3, 11, 12]],
  ['5,1-3,2', [5, 1, 2, 3]],
  ['1 5', [1]],
  ['1-3-5', [1, 2, 3]],
  ['998-999999999', [998, 999]],
  ...['5-3', '-', ',', '0', '4-'].map((text): [string, number[]] => [text, []]),
])('the table numbers "%s"', (text, numbers) => {
  // In "1 5", parseInt stops at the space, which leaves the count 1. "1-3-5" loses its third
  // number, and "4-" has NaN as its end, which the default does not replace, so it gives nothing.
  expect(numbersIn(text)).toEqual(numbers);
});

it('the panel leaves room to both sides, and the dockets take what fits', () => {
  // On a width of 1280, 300 is raised to 375, and 1000 is cut to 905, which leaves 375 for the
  // other side.
  expect([300, 505, 910, 1000].map(width => limitedWidth(width, 1280))).toEqual([375, 505, 910, 905]);
  const columns = (chosen: number, panelwidth: number) => docketColumns(chosen, { splitview: true, devWidth: 2560, panelwidth });
  expect([columns(3, 1700), columns(3, 1500), columns(0, 0), columns(0, 400)]).toEqual([3, 1, 1, 4]);
});
