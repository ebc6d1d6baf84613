import { expect, it } from 'vitest';
import { order, stamp } from '#testing/records';
import type { BillDocket } from '..';
import { paymentFields } from '.';

const seated = { tableno: 7, dineinno: null };
const withBuzzer = { tableno: null, dineinno: 12 };
const left = { 'detail.tableno': null, 'detail.tablenowas': 7 };
const over = { 'detail.processdone': true, 'detail.dineinno': null };

it.each<[why: string, detail: object, clears: boolean, fields: object]>([
  ['a dish that is being cooked keeps its table', { state: 2, ...seated }, false, { 'detail.tablenowas': 7 }],
  ['and its dine-in number', { state: 2, ...withBuzzer }, false, { 'detail.tablenowas': null }],
  ['what is done leaves', { state: 0, ...seated }, false, { ...left, ...over }],
  ['clearing takes what is being cooked off its table, but not out of the kitchen', { state: 2, ...seated }, true, left],
  ['nor does it take what is yet to be confirmed', { state: 1, ...seated }, true, left],
  ['clearing hands over what is ready', { state: 3, ...seated }, true, { ...left, ...over, 'detail.state': 0 }],
  ['and brings back no cancelled order', { state: -1, ...seated }, true, { ...left, 'detail.dineinno': null }],
])('when it is paid, %s', (_, detail, clears, fields) => {
  const placed = order({ detail });
  const docket = { orderinfo: placed.orderinfo, detail: placed.detail, orderkeyArr: ['a'] } as BillDocket;
  const payment = { billKey: 'b', clears, data: [], tbldata: [docket] };
  const marks = Object.entries(paymentFields(payment, placed, stamp(0))).filter(([path]) => path.startsWith('detail.'));
  expect(Object.fromEntries(marks)).toEqual(fields);
});
