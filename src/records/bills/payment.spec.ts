import { expect, it } from 'vitest';
import { line, order, stamp } from '#testing/records';
import type { BillDocket, HallChoice } from '..';
import { foodScreensOf } from '../confirm';
import { type Payment, paymentFields } from '.';

const seated = { tableno: 7, dineinno: null };
const withBuzzer = { tableno: null, dineinno: 12 };
const left = { 'detail.tableno': null, 'detail.tablenowas': 7 };
const over = { 'detail.processdone': true, 'detail.dineinno': null };
const finished = { ...left, ...over, 'detail.state': 0 };
const [steak, beer] = ['Food', 'Bar'].map(category => line({ category }));
const screens = {
  paper: {},
  display: { KDS: true },
  hall: withHall({}),
  'hall that brings drinks first': withHall({ priorityCat: ['Bar'] }),
};

/** It hides the drinks. */
function withHall(choice: Partial<HallChoice>) {
  const hallOrdertype = [{ type: 'dinein', selected: true }] as const;
  return {
    hallScreens: [
      { at: new Date(), choice: { priorityCat: [], delistCat: ['Bar'], hallOrdertype: [...hallOrdertype], hallTableSet: [], ...choice } },
    ],
  };
}

it.each<[why: string, detail: object, clears: keyof typeof screens | false, fields: object, isGuests?: boolean]>([
  ['a dish that is being cooked keeps its table', { state: 2, ...seated }, false, { 'detail.tablenowas': 7 }],
  ['and its dine-in number', { state: 2, ...withBuzzer }, false, { 'detail.tablenowas': null }],
  ['what is done leaves', { state: 0, ...seated }, false, { ...left, ...over }],
  ['clearing ends what is being cooked by paper', { state: 2, ...seated }, 'paper', finished],
  ['and what staff have keyed in and never confirmed', { state: 1, ...seated }, 'paper', finished],
  ["but not a guest's order that nobody has confirmed", { state: 1, ...seated }, 'paper', left, true],
  ['it takes what a display has yet to cook off its table alone', { state: 2, ...seated }, 'display', left],
  ['it hands over what is ready', { state: 3, ...seated }, 'display', finished],
  ['unless the hall has yet to carry it', { state: 3, ...seated }, 'hall', left],
  ['which carries no hidden drink', { state: 3, item: [steak, beer], ...seated }, 'hall', { ...left, 'itemstate.item_1': 0 }],
  ['nor waits for one', { state: 3, item: [beer], ...seated }, 'hall', finished],
  ['nor for what is cooked by paper', { state: 2, ...seated }, 'hall', finished],
  [
    'but for a drink that it brings first',
    { state: 2, item: [steak, beer], ...seated },
    'hall that brings drinks first',
    { ...left, 'itemstate.item_0': 0 },
  ],
  ['also before staff have confirmed it', { state: 1, item: [steak, beer], ...seated }, 'hall that brings drinks first', left],
  ['it leaves a delivery to the driver whom it waits for', { state: 9, ...seated }, 'paper', left],
  ['it brings back no cancelled order', { state: -1, ...seated }, 'paper', { ...left, 'detail.dineinno': null }],
])('when it is paid, %s', (_, detail, clears, fields, isGuests = false) => {
  const placed = order({ detail, orderinfo: { customerorder: isGuests } });
  const docket = { orderinfo: placed.orderinfo, detail: placed.detail, orderkeyArr: ['a'] } as BillDocket;
  const payment: Payment = { billKey: 'b', clears: clears && foodScreensOf(screens[clears], new Date()), data: [], tbldata: [docket] };
  const marks = Object.entries(paymentFields(payment, placed, stamp(0))).filter(([path]) => !path.startsWith('orderinfo.'));
  expect(Object.fromEntries(marks)).toEqual(fields);
});
