import type { PipeTransform } from '@angular/core';
import type { DomSanitizer } from '@angular/platform-browser';
import { describe, expect, it } from 'vitest';
import { stamp } from '#testing/records';
import { DateAgoPipe } from './date-ago.pipe';
import { CatgoryPipe, MatchPF, MatchPipe } from './match.pipes';
import { orderBy } from './order-by.pipes';
import { PricePipe } from './price.pipe';
import { SafePipe } from './safe.pipe';
import { TableMatchPipe } from './table-match.pipe';

const ids = (list: { id: string }[]) => list.map(({ id }) => id).join('');

describe('the filters', () => {
  const list = [
    { id: 'a', name: 'Hot Drinks', hide: 1, detail: { state: 2, shop: { name: 'Kotori' } } },
    { id: 'b', name: 'all', hide: 0, detail: { state: 1 } },
    { id: 'c', name: '' },
  ];

  it.each([
    ['detail.state', '2', false, 'a'],
    ['detail.state', 2, true, 'bc'],
    ['detail.state.ignored', 1, false, 'b'],
    ['name', 'hotDRINKS ', false, 'a'],
    ['name', 'All', true, 'abc'],
    ['name', 'all', false, 'b'],
    ['hide', 0, false, 'abc'],
    ['hide', true, false, 'a'],
    ['hide', true, true, 'bc'],
  ])('MatchPipe by %s = %j, excluding: %s', (path, value, exclude, kept) =>
    expect(ids(new MatchPipe().transform(list, path, value, exclude))).toBe(kept),
  );

  it.each([
    ['detail.shop.name', 'kotori', 'a'],
    ['detail.state', '2', ''],
    ['name', '', 'c'],
  ])('CatgoryPipe by %s = %j', (path, value, kept) => expect(ids(new CatgoryPipe().transform(list, path, value))).toBe(kept));

  it.each<new () => PipeTransform>([MatchPipe, MatchPF, CatgoryPipe, TableMatchPipe])('filter %# makes an empty list of none', Filter =>
    expect(new Filter().transform(null, 'name', 'All')).toEqual([]),
  );
});

describe('orderBy', () => {
  const list = Object.freeze([
    { id: 'a', name: 'tea', price: 10, open: true, data: { at: stamp(new Date(2000)) } },
    { id: 'b', name: 'Udon', price: 9, open: false, data: { at: new Date(3000) } },
    { id: 'c', name: 'soup', price: null, open: true },
    { id: 'd', name: 'Bao', price: 10, open: false, data: { at: { seconds: 1, nanoseconds: 0 } } },
  ]);

  it.each([
    ['price', false, 'badc'],
    ['price', 'desc', 'cadb'],
    ['name', 'asc', 'dbca'],
    ['data.at', undefined, 'dabc'],
    [['open', 'name'], ['desc', 'asc'], 'cadb'],
  ])('sorts by %j %j', (paths, directions, order) => expect(ids(orderBy(list, paths, directions))).toBe(order));
});

describe('TableMatchPipe', () => {
  const orders = [
    {
      id: 'a',
      detail: { state: 1, tableno: 5 },
      orderinfo: { pickup: 'pickup', orderno: 11, paid: 'app-paid', paydate: { seconds: 100 } },
    },
    { id: 'b', detail: { state: 2, tablenowas: '5', item: [{ canceled: true }] }, orderinfo: { pickup: 'pickup', paid: 'pay-failed' } },
    { id: 'c', detail: { state: -1 }, orderinfo: { orderno: 13, refundamount: 2, removed: 1, paydate: { seconds: 103 } } },
    { id: 'd', detail: { state: 19 }, orderinfo: {}, tblno: 7 },
  ];

  it.each([
    ['detail.state', '1,9', 'a'],
    ['detail.state', -1, 'bc'],
    ['detail.state', '0,-1', 'c'],
    ['detail.state', 0, 'abcd'],
    ['detail.tableno', 'all', 'abcd'],
    ['orderinfo.pickup', 'pickup', 'b'],
    ['orderinfo.paydate', { seconds: 101 }, 'a'],
    ['orderinfo.ordernoArr', ['11', 13], 'ac'],
    ['orderinfo.ordernoArr', [], ''],
    ['paidstatus', 'paid', 'ab'],
    ['paidstatus', 'app-paid', 'a'],
    ['paidstatus', 'unpaid', 'cd'],
    ['paidstatus', 'pay-failed', ''],
    ['orderinfo.refundamount', true, 'c'],
    ['detail.tableno,detail.tablenowas', '5', 'ab'],
    ['orderinfo.removed', true, 'c'],
    ['tblno', '7', 'd'],
  ])('by %s = %j', (path, value, kept) => expect(ids(new TableMatchPipe().transform(orders, path, value))).toBe(kept));
});

it.each([
  [-5000, false, '0m'],
  [59 * 60_000 + 59_999, false, '59m'],
  [65 * 60_000, false, '1h 05m'],
  [65 * 60_000, true, '1h'],
  [76 * 3_600_000, false, '3d 4h'],
  [NaN, false, ''],
])('dateAgo of %d ms, short: %s', (elapsed, short, text) => expect(new DateAgoPipe().transform(elapsed, '', short)).toBe(text));

it.each([
  [1234567.5, undefined, '$1,234,567.50'],
  ['-960', undefined, '-$960.00'],
  [0, undefined, '$0.00'],
  [null, undefined, ''],
  [3, 'extra', '+ $3.00'],
  [-1, 'extra', '- $1.00'],
] as const)('price of %j %s', (amount, form, text) => expect(new PricePipe().transform(amount, form)).toBe(text));

it.each([
  ['https://video.example/embed/1', 'https://video.example/embed/1'],
  [' javascript:steal()//https://', 'about:blank'],
  ['data:text/html,<script></script>', 'about:blank'],
])('safe trusts a frame at %j as %j', (address, trusted) => {
  const sanitizer = { bypassSecurityTrustResourceUrl: (value: string) => value } as unknown as DomSanitizer;
  expect(new SafePipe(sanitizer).transform(address, 'resourceUrl')).toBe(trusted);
});
