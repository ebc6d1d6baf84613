/*
 * Checks which map address each platform gets: a position opens the phone's own map, while the
 * web, or a shop without a position, gets the address search.
 */
import { expect, it } from 'vitest';
import { environment, GeoPoint } from '#platform';
import { mapAddress } from './map-address';

const address = '48 Boundary Street, West End';
const position = { geopoint: new GeoPoint(-27.5, 153), geohash: 'r7hg' };
/**
 * Written out as URLSearchParams encodes it, with "+" for a space and "%2C" for the comma.
 */
const search = `${environment.mapSearchAddress}?api=1&query=48+Boundary+Street%2C+West+End`;

it.each([
  { platform: 'android', shop: { address, position }, opens: 'geo:0,0?q=-27.5,153' },
  { platform: 'ios', shop: { address, position }, opens: 'maps://?q=-27.5,153' },
  { platform: 'web', shop: { address, position }, opens: search },
  { platform: 'ios', shop: { address }, opens: search },
])('on $platform the map opens at $opens', ({ platform, shop, opens }) => expect(mapAddress(shop, platform)).toBe(opens));
