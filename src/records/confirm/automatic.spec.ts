import { expect, it } from 'vitest';
import { line, order, stamp } from '#testing/records';
import { automaticFields, type AutoConfirmSettings, isDue } from './automatic';

const TIME = new Date(0);
const SETTINGS: AutoConfirmSettings = {
  target: 2,
  cooktime: null,
  autoRemovePaidDocketWhenDone: true,
  dayEnd: new Date('2026-03-05T04:00'),
  shop: { resettime: 4 },
};
const taken = (state: number, cooktime: number | 'asrequest' | null = null) => ({
  'detail.state': state,
  'detail.cooktime': cooktime,
  'detail.confirmed': { uid: null, name: 'Auto Confirm', time: TIME },
  'detail.takeorderdate': TIME,
});
const drink = line({ category: 'Drinks' });
const burger = line({ category: 'Burgers' });
const bothServed = { 'itemstate.item_0': 0, 'itemstate.item_1': 0 };
const offTable = { 'detail.processdone': true, 'detail.tablenowas': 7, 'detail.tableno': null };
const skipping = { skipStatusCategory: 'Drinks , Desserts,' };
const paidDrinks = { item: [drink, drink], paid: 'paid', tableno: 7 } as const satisfies Parameters<typeof order>[0];

it.each<[why: string, settings: Partial<AutoConfirmSettings>, placed: Parameters<typeof order>[0], fields: object]>([
  ['prepares with the time', { cooktime: 15 }, {}, taken(2, 15)],
  [
    'leaves the time to a guest who has chosen one',
    { cooktime: 15 },
    { orderinfo: { wantedAt: '2026-03-04T21:00' } },
    taken(2, 'asrequest'),
  ],
  ['leaves an unpaid order that needs no kitchen on the board', skipping, { item: [drink, drink] }, { ...taken(0), ...bothServed }],
  ['finishes a paid one', skipping, paidDrinks, { ...taken(0), ...bothServed, ...offTable }],
  ['unless the shop prevents it', { ...skipping, preventSkipStatus: true }, paidDrinks, { ...taken(0), ...bothServed }],
  [
    'finishes it when its other line is served already',
    skipping,
    { ...paidDrinks, item: [drink, burger], itemstate: { item_1: 0 } },
    { ...taken(0), 'itemstate.item_0': 0, ...offTable },
  ],
  [
    'counts a line once whose category is listed twice',
    { skipStatusCategory: 'Drinks,Drinks' },
    { item: [burger, drink] },
    { ...taken(2), 'itemstate.item_1': 0 },
  ],
  ['matches nothing by an empty name', skipping, { item: [line({ category: '' })] }, taken(2)],
  ['does not serve a cancelled line', skipping, { item: [drink, burger], itemstate: { item_0: -1 } }, taken(2)],
  ['sets only the state for "ready"', { target: 3, ...skipping }, paidDrinks, { 'detail.state': 3 }],
  ['sets only the state of an unpaid order for "done"', { target: 0, exceptTakeawayDone: true }, { tableno: 7 }, { 'detail.state': 0 }],
  ['prepares an excepted takeaway', { target: 0, exceptTakeawayDone: true }, { paid: 'paid' }, taken(2)],
  ['finishes a paid takeaway', { target: 0 }, { paid: 'app-paid' }, { 'detail.state': 0, 'detail.processdone': true }],
  [
    'keeps a paid docket on its table if the shop says so',
    { target: 0, autoRemovePaidDocketWhenDone: false },
    paidDrinks,
    { 'detail.state': 0 },
  ],
])('automatic confirmation %s', (_, settings, placed, fields) =>
  expect(automaticFields(order(placed), { ...SETTINGS, ...settings }, TIME)).toEqual(fields),
);

it.each([
  ['2026-03-05T03:30', true],
  ['2026-03-05T12:00', false],
])('an order for %s is taken before four in the morning of that day: %s', (wantedAt, taken) =>
  expect(isDue(order({ orderdate: stamp('2026-03-04T20:00'), orderinfo: { wantedAt } }), SETTINGS)).toBe(taken),
);
