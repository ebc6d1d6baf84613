import { expect, it } from 'vitest';
import { type GroupCategory, type LimitTime, type MenuItem, type OrderType, wallClock } from '#records';
import { menuItem } from '#testing/records';
import { finalPrices, isGroupOffered, isOutOfHours, windowMarks, type WindowMarks } from '.';

const twoOff: Partial<MenuItem> = { discountrate: 2, discounttype: '$', discount_ordertype: { takeaway: true } };
const open = (rate: number) => ({ isLimittimeNow: true, discountrate_fromCat: rate });

it.each<{ why: string; item: Partial<MenuItem & WindowMarks>; type?: OrderType; reach?: 'all'; prices: number[]; target: string | null }>([
  { why: 'falls back to the takeaway price', item: { price_dinein: null }, prices: [8, 8], target: null },
  { why: 'takes its own discount where that is larger', item: { ...twoOff, ...open(20) }, prices: [6, 10], target: 'menu' },
  { why: "takes the category's on a tie", item: { ...twoOff, ...open(25) }, prices: [6, 7.5], target: 'category' },
  {
    why: "takes the category's where its own is not ticked",
    item: { ...twoOff, ...open(10) },
    type: 'dinein',
    prices: [7.2, 9],
    target: 'category',
  },
  { why: 'lowers only the ticked types', item: twoOff, type: 'dinein', prices: [6, 10], target: 'menu' },
  { why: 'gets nothing from a closed window', item: { discountrate_fromCat: 20 }, prices: [8, 10], target: 'menu' },
  { why: 'lowers every type when asked to', item: twoOff, reach: 'all', prices: [6, 8], target: 'menu' },
  { why: 'then lowers none for a type that is not ticked', item: twoOff, type: 'dinein', reach: 'all', prices: [8, 10], target: null },
])('an item $why', ({ item, type = 'pickup', reach, prices, target }) => {
  const priced = finalPrices(menuItem({ price_pickup: 8, price_dinein: 10, ...item }), type, reach);
  expect([[priced.finalPrice_takeaway, priced.finalPrice_dinein], priced.discountTarget]).toEqual([prices, target]);
});

const mondays: Partial<LimitTime> = { day: ['Mon'], daytxt: 'Mon' };

it.each<{ why: string; window: Partial<LimitTime>; orderable: boolean; rate?: number }>([
  { why: 'that is open', window: {}, orderable: true },
  { why: 'that has ended', window: { text: 'AM 7:00~AM 11:00' }, orderable: false },
  { why: 'of another day', window: mondays, orderable: false },
  { why: 'with a rate', window: { rate: 20 }, orderable: true, rate: 20 },
  { why: 'with a rate on another day', window: { ...mondays, rate: 20 }, orderable: true },
  { why: 'that the shop no longer has', window: { label: 'Dinner' }, orderable: false },
])('on a Wednesday at noon, a window $why leaves its items orderable: $orderable', ({ window, orderable, rate }) => {
  const marks = windowMarks('Lunch', [{ label: 'Lunch', text: 'AM 11:30~PM 1:30', ...window }], wallClock('2026-03-04T12:00'), 3);
  expect([!isOutOfHours(marks), marks.discountrate_fromCat]).toEqual([orderable, rate]);
});

const groups: GroupCategory[] = [
  { name: 'always', slug: 'a' },
  { name: 'carte', slug: 'c', flexGroupCat: false },
  { name: 'buffet', slug: 'b', flexGroupCat: true, hide: true },
  { name: 'hidden', slug: 'h', hide: true },
];

it.each([
  { buffet: false, buffetOnly: true, offered: 'always carte' },
  { buffet: true, buffetOnly: false, offered: 'always buffet' },
  { buffet: true, buffetOnly: true, offered: 'buffet' },
  { buffet: false, buffetOnly: false, staff: true, offered: 'always carte hidden' },
])('buffet $buffet, buffet only $buffetOnly offers $offered', ({ offered, staff, ...mode }) =>
  expect(groups.flatMap(group => (isGroupOffered(group, mode, staff) ? [group.name] : [])).join(' ')).toBe(offered),
);
