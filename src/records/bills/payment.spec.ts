import { expect, it } from 'vitest';
import { order, stamp } from '#testing/records';
import type { BillDocket } from '..';
import { type Payment, paymentFields } from '.';

const seated = { tableno: 7, dineinno: null };
const withBuzzer = { tableno: null, dineinno: 12 };
const left = { 'detail.tableno': null, 'detail.tablenowas': 7 };
const over = { 'detail.processdone': true, 'detail.dineinno': null };
const finished = { ...left, ...over, 'detail.state': 0 };
const paper = { kitchen: false, hall: false };
const display = { kitchen: true, hall: false };
const hall = { kitchen: false, hall: true };

it.each<[why: string, detail: object, clears: Payment['clears'], fields: object, isGuests?: boolean]>([
  ['a dish that is being cooked keeps its table', { state: 2, ...seated }, false, { 'detail.tablenowas': 7 }],
  ['and its dine-in number', { state: 2, ...withBuzzer }, false, { 'detail.tablenowas': null }],
  ['what is done leaves', { state: 0, ...seated }, false, { ...left, ...over }],
  ['clearing ends what is being cooked by paper', { state: 2, ...seated }, paper, finished],
  ['and what staff have keyed in and never confirmed', { state: 1, ...seated }, paper, finished],
  ["but not a guest's order that nobody has confirmed", { state: 1, ...seated }, paper, left, true],
  ['it takes what a display has yet to cook off its table alone', { state: 2, ...seated }, display, left],
  ['it hands over what is ready', { state: 3, ...seated }, display, finished],
  ['unless the hall has yet to carry it', { state: 3, ...seated }, hall, left],
  ['it leaves a delivery to the driver whom it waits for', { state: 9, ...seated }, paper, left],
  ['it brings back no cancelled order', { state: -1, ...seated }, paper, { ...left, 'detail.dineinno': null }],
])('when it is paid, %s', (_, detail, clears, fields, isGuests = false) => {
  const placed = order({ detail, orderinfo: { customerorder: isGuests } });
  const docket = { orderinfo: placed.orderinfo, detail: placed.detail, orderkeyArr: ['a'] } as BillDocket;
  const payment = { billKey: 'b', clears, data: [], tbldata: [docket] };
  const marks = Object.entries(paymentFields(payment, placed, stamp(0))).filter(([path]) => path.startsWith('detail.'));
  expect(Object.fromEntries(marks)).toEqual(fields);
});
