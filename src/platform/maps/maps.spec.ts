/*
 * Checks address lookups and the search of a circle against a test project, for signed-in people
 * and for guests.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { shopsPath } from '#records';
import { deviceOn, projectWith } from '#testing';
import { listNearby, Maps, type Nearby, positionAt, watchNearby } from '.';

const centre = { latitude: -27.47, longitude: 153.02 };
/**
 * A degree of latitude is about 111.19 km, so 8.9 moves the point north by about 0.08 degrees. The
 * longitude stays, which makes the distance from `centre` the number given; a negative one leads
 * south.
 */
const kmNorth = (km: number) => ({ position: positionAt({ ...centre, latitude: centre.latitude + km / 111.19 }) });

it('finds an address, the address of a point, and its zone and picture', async () => {
  const maps = (await deviceOn(await projectWith(), { uid: 'ann' })).get(Maps);
  const [hay] = (await maps.find('700 hay st'))!;
  expect(hay).toEqual({ address: '700 Hay Street, Perth WA 6000, Australia', latitude: -31.9538, longitude: 115.8586 });
  expect(await maps.find('3/12 Any Rd & Co, South Brisbane')).toMatchObject([{ latitude: -27.4752 }]);
  expect(await maps.find('5 High St, Geelong Vic 3220')).toMatchObject([{ address: '5 High St, Geelong Vic 3220', latitude: -37.815 }]);
  expect(await maps.find('Nowhere Lane')).toEqual([]);
  expect(await maps.addressAt({ latitude: -31.95, longitude: 115.86 })).toBe(hay.address);
  expect(await maps.addressAt({ latitude: 0, longitude: 0 })).toBeUndefined();
  expect(await maps.timeZoneAt(hay)).toBe('Australia/Perth');
  expect(await maps.pictureOf(hay)).toMatch(/^data:image\//);
});

it('lets a guest look up addresses and nothing else', async () => {
  const maps = (await deviceOn(await projectWith())).get(Maps);
  expect(await maps.find('Perth')).toHaveLength(1);
  await expect(maps.pictureOf(centre)).rejects.toMatchObject({ status: 401 });
  // A guest may ask for an address, so this fails with 400 for a latitude beyond 90, not with 401
  // as the picture does.
  await expect(maps.addressAt({ latitude: 91, longitude: 0 })).rejects.toMatchObject({ status: 400 });
});

it('searches a circle, nearest first, once and live', async () => {
  // Its geohash lies within the circle, so a range query can find it, but its `geopoint` is text.
  // It must drop out without spoiling the list.
  const odd = { position: { ...kmNorth(1).position, geopoint: 'here' } };
  const project = await projectWith({
    'list/odd': odd,
    'list/a': kmNorth(8.9),
    'list/b': kmNorth(-0.5),
    'list/c': kmNorth(9.1),
    'list/d': {},
  });
  const { db } = await deviceOn(project);
  const circle = { field: 'position', centre, radiusKm: 9 } as const;
  const told = (found: Nearby<unknown>[]) => found.map(({ id, distance }) => `${id} ${distance.toFixed(1)}`);
  // `c`, at 9.1 km, is just outside the radius of 9, and `d` has no geohash to match.
  expect(told(await listNearby(db, { collection: shopsPath }, circle))).toEqual(['b 0.5', 'a 8.9']);

  let live: string[] = [];
  onTestFinished(watchNearby(db, { collection: shopsPath }, circle, { next: found => (live = told(found)) }));
  // One batch brings `c` in, 2 km to the south, and takes `a` out to 30 km, so the live list must
  // both gain and lose a document.
  await project.db.batch(writes => {
    writes.set('list/c', kmNorth(-2));
    writes.set('list/a', kmNorth(30));
  });
  await vi.waitFor(() => expect(live).toEqual(['b 0.5', 'c 2.0']));
});
