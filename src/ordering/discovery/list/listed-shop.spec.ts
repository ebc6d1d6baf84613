/*
 * Checks the pure functions behind the shop cards: the wording of the hours, tolerance of
 * malformed records, and filter and order. Clock and search point are fixed, so the results do not
 * depend on when or where the tests run. `listed` passes each shop through `listedShops` first,
 * because `hoursLine` and `shownShops` work on its result.
 */
import { expect, it } from 'vitest';
import { dayNames, type Shop } from '#records';
import { shop } from '#testing/records';
import { hoursLine, listedShops, radiusKm, shownShops } from './listed-shop';

const here = { latitude: -27.47, longitude: 153.02 };
/**
 * A shop so many kilometres north of `here`, at 111.2 km to a degree.
 */
const km = (north: number): Shop => ({ position: { geohash: '', geopoint: { ...here, latitude: here.latitude + north / 111.2 } } });
const hours = (text: (day: string) => string): Shop => ({ openhours: dayNames.map(day => ({ day, text: text(day) })) });
/** Thursday, 1 am in Brisbane. */
const night = new Date('2026-03-05T01:00+10:00');
const listed = (shops: Record<string, Shop>) =>
  listedShops(
    Object.entries(shops).map(([id, fields]) => ({ id, data: shop(fields) })),
    here,
    night,
  );
/**
 * Open on Wednesday from 5 pm until 2 am. At 1 am on Thursday those hours still run, although
 * Thursday itself says "Closed".
 */
const evenings = hours(day => (day === dayNames[3] ? 'PM 5:00~AM 2:00' : 'Closed'));

// For the shop in Perth, 1 am in Brisbane is 11 pm on Wednesday, before its closing time of 11:30
// pm.
it.each<[string, Shop, string]>([
  ['around the clock', {}, 'Open 24 Hours'],
  ["in yesterday's hours", evenings, 'Open PM 5:00~AM 2:00'],
  ["by the shop's own clock", { ...hours(() => 'PM 5:00~PM 11:30'), timeZoneId: 'Australia/Perth' }, 'Open PM 5:00~PM 11:30'],
  ['before it opens', hours(() => 'AM 9:00~PM 5:00'), 'Open later AM 9:00~PM 5:00'],
  ['on its day off', hours(() => 'Closed'), 'Today Closed'],
  ['without hours', { openhours: undefined }, 'Open later'],
  ['closed for a while', { status: 1 }, 'Temporary Closed'],
  ['without orders', { status: 5 }, ''],
  ['to be voted for', { status: 0, orderVote: true }, '24 Hours'],
])('words a shop %s', (_, fields, line) => {
  const { label = '', text = '' } = hoursLine(listed({ a: fields })[0]);
  expect(`${label} ${text}`.replace(/\s/g, ' ').trim()).toBe(line);
});

it.each<[string, object]>([
  ['hours', { openhours: dayNames.map(() => ({ text: 5 })) }],
  ['hours while it is closed', { status: 1, openhours: dayNames.map(() => ({ text: { toString: 1 } })) }],
  ['a position', { position: { geopoint: 'here' } }],
  ['a time zone', { timeZoneId: { toString: 1 } }],
])('lists the others where one shop has nonsense for %s', (_, odd) => {
  // Whether the odd shop itself is listed is left open; the other must be there and worded as
  // usual.
  expect(listed({ odd, other: {} }).map(shop => [shop.id, hoursLine(shop).label])).toContainEqual(['other', 'Open']);
});

it('shows the open shops first, then by vote and distance, as far as they take the order type', () => {
  const shops = listed({
    refused: { ...km(1), status: 5, orderVote: false },
    voted: { ...km(1), status: 0, orderVote: true, deliverable: undefined },
    pending: { ...km(1), status: 0 },
    closed: { ...km(3), status: 1, takeawayable: undefined },
    nowhere: {},
    far: km(7.5),
    near: { ...km(2), takeawayable: false },
    cashOnly: { ...km(4), appPayable: undefined },
  });
  const ids = (type?: 'pickup' | 'delivery') => shownShops(shops, type).map(({ id }) => id);
  // The open ones come at 2, 4 and 7.5 km, then the one without a distance. "closed" has no vote
  // and ranks before "voted", and "refused" comes last though it is only 1 km away. "pending" is
  // dropped.
  expect(ids()).toEqual(['near', 'cashOnly', 'far', 'nowhere', 'closed', 'voted', 'refused']);
  // An unset `takeawayable` counts as yes, so "closed" stays; an explicit false removes "near".
  expect(ids('pickup')).toEqual(['cashOnly', 'far', 'nowhere', 'closed', 'voted', 'refused']);
  expect(ids('delivery')).toEqual(['near', 'closed', 'refused']);
  expect([3, 12, undefined].map(radiusKm)).toEqual([3, 100, 6]);
});
