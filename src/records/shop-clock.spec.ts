/*
 * Checks that a shop's wall clock reads the same on a device in another zone as under UTC, and
 * that opening hours go by that clock. The tests move the process between zones through TZ, which
 * is restored after each.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { openNow } from './open-hours';
import { deviceZone, shopClock, withZone } from './shop-clock';

const [BRISBANE, PERTH, SYDNEY] = ['Brisbane', 'Perth', 'Sydney'].map(city => `Australia/${city}`);
const openDaily = (text: string) => Array(7).fill({ text });

afterEach(() => void vi.unstubAllEnvs());

// At 14:30Z Brisbane, ten hours ahead, shows 00:30 on Saturday, weekday 6. The last two rows have
// no usable shop zone and fall back on the device's.
it.each([
  { device: PERTH, shop: BRISBANE, at: '2026-01-09T14:30Z', shows: '2026-01-10T00:30:00', weekday: 6 },
  { device: PERTH, shop: SYDNEY, at: '2026-01-09T06:30Z', shows: '2026-01-09T17:30:00', weekday: 5 },
  { device: PERTH, shop: SYDNEY, at: '2026-07-10T06:30Z', shows: '2026-07-10T16:30:00', weekday: 5 },
  { device: SYDNEY, shop: PERTH, at: '2026-01-09T14:30Z', shows: '2026-01-09T22:30:00', weekday: 5 },
  { device: PERTH, shop: undefined, at: '2026-01-09T14:30Z', shows: '2026-01-09T22:30:00', weekday: 5 },
  { device: SYDNEY, shop: 'Nowhere/Town', at: '2026-01-09T14:30Z', shows: '2026-01-10T01:30:00', weekday: 6 },
])('a device in $device and the functions both read $shows at a shop in $shop', ({ device, shop, at, shows, weekday }) => {
  vi.stubEnv('TZ', device);
  // Both are read before TZ turns to UTC, or deviceZone would no longer name the device.
  const [onDevice, sent] = [shopClock({ timeZoneId: shop }, new Date(at)), deviceZone()];
  expect(onDevice).toMatchObject({ text: shows, weekday });
  vi.stubEnv('TZ', 'UTC');
  expect(shopClock(withZone({ timeZoneId: shop }, sent), new Date(at))).toEqual(onDevice);
});

it('keeps a shop open in the hour that a device in Sydney skips', () => {
  vi.stubEnv('TZ', SYDNEY);
  // This moment is 16:30Z, when Sydney has already jumped ahead and shows 3:30, outside the hours
  // below.
  const clock = shopClock({ timeZoneId: BRISBANE }, new Date('2026-10-04T02:30+10:00'));
  expect(openNow(openDaily('AM 2:15~AM 2:45'), clock).open).toBe(true);
});

it('takes no moment for a clock', () => {
  // @ts-expect-error A date is read in the device's zone.
  expect(openNow(openDaily('AM 0:00~AM 12:00'), new Date()).open).toBe(false);
});
