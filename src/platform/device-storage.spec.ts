/*
 * Checks that `DeviceStorage` gives values back with their types, and still works where the
 * browser refuses access to its storage.
 */
import { expect, it } from 'vitest';
import { Preferences } from '@capacitor/preferences';
import { Timestamp } from 'firebase/firestore';
import { memoryStorage } from '#testing';
import { DeviceStorage } from './device-storage';
import { unlessBlocked } from './text-store';

// Times are stored as marked maps: `new Date(5000)` as `{"$date":5000}`, the time stamp as
// `{"$stamp":[7,123456000]}`. A text carries no mark, so one that looks like a date stays a text.
it.each([
  ['a number written as a text', '2'],
  ['false', false],
  ['zero', 0],
  ['a date', new Date(5000)],
  ['a text that looks like a date', '2026-12-26T10:00:00.000Z'],
  ['times deep in a record', [{ paid: [{ at: new Date(5000) }], orderdate: new Timestamp(7, 123_456_000), tableno: null }]],
])('gives back %s unchanged', async (_, value) => {
  const storage = memoryStorage();
  await storage.set('key', value);
  // The strict comparison also checks classes: a time stamp that came back as a plain map would
  // fail.
  expect(await storage.get('key')).toStrictEqual(value);
});

it('knows until the page is left what it stored in a browser that blocks site data', async () => {
  // The mere access to `localStorage` throws, before a method of it can be called.
  const get = () => {
    throw new DOMException('Access is denied for this document.', 'SecurityError');
  };
  Object.defineProperty(globalThis, 'localStorage', { configurable: true, get });
  const storage = new DeviceStorage(unlessBlocked('localStorage', Preferences));
  await storage.set('key', 'value');
  expect([await storage.get('key'), await storage.keys()]).toEqual(['value', ['key']]);
});
