import { expect, it } from 'vitest';
import type { OrderType } from './order-type';
import { type PlacedAt, placeLabel, type PlaceWording } from './place-label';

it.each<[string, OrderType | undefined, PlacedAt['detail'], PlaceWording]>([
  ['Table. 7', 'dinein', { tableno: 7, tablenowas: 3, dineinno: 12 }, {}],
  ['Table. 0', 'dinein', { tableno: 0 }, {}],
  ['Table.3', 'dinein', { tableno: null, tablenowas: 3 }, { table: 'Table.' }],
  ['Window', 'dinein', { tableno: 7, tableName: 'Window' }, { unnamed: ['dinein'] }],
  ['Dine-in 12', 'dinein', { tableno: 7, tableName: 'Window', dineinno: 12 }, { numberFirst: true }],
  ['Dine-in 12', 'dinein', { tableName: '12', dineinno: 12 }, {}],
  ['Bar', 'dinein', { tableName: 'Bar', dineinno: 12 }, {}],
  ['12', 'dinein', { dineinno: 12 }, { dineIn: '' }],
  ['Dine-in', 'dinein', {}, { market: true }],
  ['Takeaway', 'pickup', { tablenowas: 7 }, {}],
  ['Table. 5', 'pickup', { tableno: 5 }, { market: true }],
  ['Window', 'delivery', { tableno: 5, tableName: 'Window' }, { unnamed: ['delivery'] }],
  ['Table. 7', 'pickup', { tablenowas: 7 }, { anyType: true }],
  ['Uber', 'delivery', { tableName: 'Uber' }, {}],
  ['Delivery', 'delivery', { tableName: 'Uber' }, { unnamed: ['delivery'] }],
  ['Click & Collect', 'pickup', { tableName: 'Counter' }, { market: true }],
  ['No Type', undefined, {}, { noType: 'No Type' }],
])('reads "%s" for %s %j with %j', (label, pickup, detail, wording) =>
  expect(placeLabel({ orderinfo: { pickup }, detail }, wording)).toBe(label),
);
