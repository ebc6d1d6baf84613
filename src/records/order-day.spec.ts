import { expect, it } from 'vitest';
import type { Shop } from '.';
import { dayMoment, isForLaterDay, waitsSince } from './order-day';

const brisbane: Shop = { timeZoneId: 'Australia/Brisbane', resettime: 4 };
const placed = '2026-03-02T20:00+10:00';

it.each<[why: string, shop: Shop, wantedAt: string | undefined, moment: string]>([
  ['on which it comes in, if it is wanted as possible', brisbane, undefined, placed],
  ['for which it is wanted', brisbane, '2026-03-04T18:30', '2026-03-04T18:30+10:00'],
  [
    "for which it is wanted on the shop's clock",
    { ...brisbane, timeZoneId: 'Australia/Perth' },
    '2026-03-03T12:00',
    '2026-03-03T12:00+08:00',
  ],
  [
    'on which it is cooked, though its day turns at midnight',
    { ...brisbane, resettime: undefined },
    '2026-03-03T00:30',
    '2026-03-02T22:30+10:00',
  ],
  ['on which it came in, after the time that was chosen', brisbane, '2026-03-02T19:45', placed],
  ['on which it came in, where a phone has written anything', brisbane, '2126-03-02T12:00', placed],
  ['on which it came in, where that is no time', brisbane, '2026-99-99', placed],
])('an order belongs to the day %s', (_, shop, wantedAt, moment) =>
  expect(dayMoment({ orderinfo: { orderdate: new Date(placed), wantedAt } }, shop)).toEqual(new Date(moment)),
);

it.each<[why: string, shop: Shop, wantedAt: string, since: string]>([
  ['since it came in, whatever time was chosen', brisbane, '2026-03-02T22:30', placed],
  ['also where that is past midnight', { ...brisbane, resettime: undefined }, '2026-03-03T00:30', placed],
  ['on a later day, since half an hour before its time', brisbane, '2026-03-03T18:30', '2026-03-03T18:00+10:00'],
])('an order waits %s', (_, shop, wantedAt, since) =>
  expect(waitsSince({ orderinfo: { orderdate: new Date(placed), wantedAt } }, shop)).toEqual(new Date(since)),
);

it.each<[why: string, wantedAt: string | undefined, dayEnd: string, isLater: boolean]>([
  ['today', undefined, '2026-03-03T04:00+10:00', false],
  ['today, on a device whose clock is slow', undefined, '2026-03-02T04:00+10:00', false],
  ['another day', '2026-03-03T12:00', '2026-03-03T04:00+10:00', true],
  ['another day, which has begun', '2026-03-03T12:00', '2026-03-04T04:00+10:00', false],
])('an order is for %s', (_, wantedAt, dayEnd, isLater) =>
  expect(isForLaterDay({ orderinfo: { orderdate: new Date(placed), wantedAt } }, brisbane, new Date(dayEnd))).toBe(isLater),
);
