/*
 * Runs `PaymentChecks` against a made-up project and a device signed in as "sam", then taps "OK"
 * as that person would. The cases look at two results: which alerts the person got and which check
 * documents remain in the project. Both change some time after `follow` returns, so the tests poll
 * for them.
 */
import { expect, it } from 'vitest';
import { Held } from '#platform';
import { deviceOn, projectWith, shop, stamp, user } from '#testing';
import { PaymentChecks } from './payment-checks';

// `left` counts the check documents that remain after the tap. Only the middle row keeps its one:
// `mayRefund` denies this reader, so nothing is settled and no deletion is written.
it.each([
  { shopowner: 'staff', isRefund: false, left: 0 },
  { shopowner: 'staff', isRefund: true, left: 1 },
  { shopowner: 'manager', isRefund: true, left: 0 },
] as const)(
  '$shopowner ends a message by "OK", unless it asks for a refund that others must make: %o',
  async ({ shopowner, isRefund, left }) => {
    const project = await projectWith({
      'list/cafe1': shop({ uid: 'olive', members: ['sam'] }),
      'user/sam': user({ shopkey: 'cafe1', shopowner }),
      'list/cafe1/checks/a': { message: '#1 is cancelled', createdDate: stamp(), isRefund },
    });
    const device = await deviceOn(project, { uid: 'sam', session: true });
    device.get(PaymentChecks).follow(new Held(), 'cafe1');
    await expect.poll(() => device.person.alerts).toHaveLength(1);
    await device.person.tap('OK');
    // `tell` starts its deletion without awaiting it, hence the wait here and the polling below.
    await device.db.delivered();
    await expect.poll(async () => (await project.db.list({ collection: 'list/cafe1/checks' })).length).toBe(left);
  },
);

it('tells a waiter not after each payment of a refund that others must make', async () => {
  const check = (message: string, isRefund: boolean) => ({ message, createdDate: stamp(), isRefund });
  const project = await projectWith({
    'list/cafe1': shop({ uid: 'olive', members: ['sam'] }),
    'user/sam': user({ shopkey: 'cafe1', shopowner: 'staff' }),
    'list/cafe1/checks/a': check('#1 is cancelled', true),
  });
  const device = await deviceOn(project, { uid: 'sam', session: true });
  const [held, { person }] = [new Held(), device];
  device.get(PaymentChecks).follow(held, 'cafe1');
  await expect.poll(() => person.alerts).toHaveLength(1);
  await person.tap('OK');
  held.releaseAll();

  await project.db.set('list/cafe1/checks/b', check('#2 is new', false));
  // The device hands out the same service again, whose `read` map outlives the released `Held`.
  // Check "a" was read less than `HOUR_MS` ago and is filtered out, so the new alert has the
  // singular header and names #2 alone.
  device.get(PaymentChecks).follow(held, 'cafe1');
  await expect.poll(() => person.alerts.slice(1)).toEqual([expect.stringMatching(/this\n#2 is new$/)]);
});

it('asks for one "OK" for ten messages', async () => {
  // Eleven is one more than `MOST_AT_ONCE`. Numbering from 10 to 20 gives each id two digits, so
  // they sort as text in the same order as by number.
  const checks = Array.from({ length: 11 }, (_, at) => [
    `list/cafe1/checks/${at + 10}`,
    { message: `Order ${at + 10}.`, createdDate: stamp() },
  ]);
  const project = await projectWith({ 'list/cafe1': shop({ uid: 'sam' }), ...Object.fromEntries(checks) });
  const device = await deviceOn(project, { uid: 'sam', session: true });
  device.get(PaymentChecks).follow(new Held(), 'cafe1');
  const { person } = device;
  // `[^]*` also matches line breaks, which a dot would not; the messages are joined by blank
  // lines. The first alert holds 10 to 19, and `tell` then calls itself for the remaining 20.
  for (const told of [/these 10\nOrder 10\.[^]*Order 19\.$/, /this\nOrder 20\.$/]) {
    await expect.poll(() => person.alerts.at(-1)).toMatch(told);
    await person.tap('OK');
    await device.db.delivered();
  }
  expect([await project.db.list({ collection: 'list/cafe1/checks' }), person.alerts.length]).toEqual([[], 2]);
});
