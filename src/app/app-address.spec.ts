/*
 * Checks with which address codes begin, depending on where the app was opened and what the
 * operator has chosen. Each case asks twice, because the warning that phones cannot connect may
 * appear only the first time.
 */
import { expect, it, onTestFinished } from 'vitest';
import { environment } from '#platform';
import { deviceOn, projectWith } from '#testing';
import { settings } from '../../cloud/settings';
import { AppAddress } from './app-address';

/** Until the test ends. */
function change<T extends object>(record: T, changes: Partial<T>) {
  // `settings` and `environment` are shared objects, so their values are put back for the tests
  // that follow.
  const before = { ...record };
  Object.assign(record, changes);
  onTestFinished(() => void Object.assign(record, before));
}

const TABLET = 'http://192.168.1.20:8100';
const CHOSEN = 'https://order.example.com';

it.each([
  { why: 'take the address that the operator has chosen', opened: TABLET, webOrigin: CHOSEN, begin: CHOSEN },
  { why: 'take the address under which a tablet has opened the app', opened: TABLET, begin: TABLET },
  { why: 'take that of a hosted app, without asking', opened: CHOSEN, cloudOrigin: undefined, webOrigin: TABLET, begin: CHOSEN },
  {
    why: 'lead nowhere else where only this computer can connect',
    opened: 'http://localhost:8100',
    begin: expect.stringMatching(/^http:\/\/127\.0\.0\.1:\d+$/),
    warnings: 1,
  },
])('codes $why', async ({ opened, webOrigin = '', begin, warnings = 0, ...more }) => {
  change(settings, { webOrigin });
  // `more` can carry `cloudOrigin: undefined`, which is copied as well and makes `origin` return
  // the app's own address without asking.
  change(environment, { appWebOrigin: opened, ...more });
  const device = await deviceOn(await projectWith());
  const address = device.get(AppAddress);
  // Not awaited yet: when there is a warning, the promise stays open until OK is tapped below.
  const first = address.originForCodes();
  if (warnings) await device.person.tap('OK');
  expect([await first, await address.originForCodes()]).toEqual([begin, begin]);
  expect(device.person.alerts).toHaveLength(warnings);
});
