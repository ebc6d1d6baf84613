import { expect, it } from 'vitest';
import type { OrderType, Shop, ShopStatus } from '#records';
import { calcLastOrderTime } from '#records';
import { newTable } from '#records/layout';
import { statusLine } from './hours';
import { remarksFor } from './remarks';

const LUNCH = 'AM 11:00~PM 2:00';

it.each([
  { status: 6, text: 'AM 0:00~AM 12:00', open: true, reads: 'Open: 24 Hours' },
  { status: 5, text: LUNCH, reads: `Open later: ${LUNCH}` },
  { status: 6, text: 'Closed', reads: 'Close: Today Closed' },
  { status: 6, text: 'Closed', businesstype: 'market', reads: 'Order Closed: Check out order day' },
  { status: 0, text: LUNCH, open: true, reads: `Pending: ${LUNCH}` },
  { status: 1, text: LUNCH, open: true, reads: 'Close: Temporary Closed' },
  { status: 3, text: LUNCH, open: true, reads: undefined },
])('status $status with "$text" reads $reads', ({ status, text, open = false, businesstype, reads }) => {
  const line = statusLine({ status: status as ShopStatus, businesstype, openhours: [{}, { text }] }, open, 1);
  expect(line && `${line.state}: ${line.hours}`.replaceAll('\u00a0', ' ')).toBe(reads);
});

it.each([
  { time: 1.5, hours: 1, minutes: 30 },
  { time: 1.333, hours: 1, minutes: 20 },
])('$time hours are $hours and $minutes minutes', ({ time, ...split }) => expect(calcLastOrderTime(time)).toEqual(split));

it.each<{ type: OrderType; scanned: string; remarks: string[] }>([
  { type: 'pickup', scanned: '', remarks: ['Side door'] },
  { type: 'dinein', scanned: '', remarks: ['Sit first'] },
  { type: 'pickup', scanned: 'takeaway', remarks: [] },
  { type: 'dinein', scanned: '12', remarks: [] },
  { type: 'dinein', scanned: '7', remarks: ['This table takes no orders. Please ask our staff.'] },
])('a customer for $type (scanned: $scanned) is told $remarks', ({ type, scanned, remarks }) => {
  const shop: Shop = {
    surcharge: 0,
    takeawayMessage: 'Side door',
    takeawayMessageDisplay: true,
    dineinOnlyInShop: true,
    dineinOnlyInShopMsg: 'Sit first',
    gridSet: [newTable(12, 12)],
  };
  expect(remarksFor(shop, type, scanned)).toEqual(remarks);
});
