/*
 * Runs `StoreLink` against a test project and checks what ends up in the shop and in its private
 * codes. The account's name picks the case, as `connect` builds the sign-in code from it. Each
 * test then reads both documents, since the split between them matters as much as the link itself.
 */
import { expect, it } from 'vitest';
import type { Shop } from '#records';
import { DeviceStorage } from '#platform';
import { leaveForSignIn } from '#platform/marketplace';
import { deviceOn, projectWith, shop, user } from '#testing';
import { StoreLink } from './store-link';

/**
 * `taps` are the buttons pressed while the link is made, and `stored` adds or replaces documents
 * of the project.
 */
async function connect(account: string, taps: string[] = [], named?: string, stored = {}) {
  const project = await projectWith({
    'user/ann': user({ shopkey: 'cafe1' }),
    'list/cafe1': shop({ uid: 'ann' }),
    'list/other': shop({ uber: { storeId: 'store-taken' } }),
    ...stored,
  });
  const device = await deviceOn(project, { uid: 'ann', session: true });
  // Leaving for the sign-in yields the `state` that the return must carry; `named` puts another in
  // its place.
  const state = new URL(await leaveForSignIn(device.get(DeviceStorage), 'http://till')).searchParams.get('state');
  // Taps run beside the connection, because it waits for them: awaited one after the other, it
  // would hang at its first dialog.
  await Promise.all([device.get(StoreLink).connect(`${account}:code`, named ?? state), ...taps.map(text => device.person.tap(text))]);
  const [link, secret] = await Promise.all(
    ['list/cafe1', 'list/cafe1/private/codes'].map(async path => (await project.db.get<Shop>(path))?.uber),
  );
  return { project, person: device.person, link, secret };
}

// "one" needs no tap, since a single candidate is taken without a question.
it.each([
  ['one', [], 'Alex Market'],
  ['several', ['Select'], 'Robin Day'],
])('links the account "%s", and keeps its token, address and number out of the shop', async (account, taps, name) => {
  const { project, link, secret } = await connect(account, taps);
  const text = expect.any(String);
  expect(link).toEqual({ name, storeName: text, storeId: text, loginDate: expect.anything() });
  expect(secret).toEqual({ email: text, phoneNumber: text, provisionAccessToken: text });
  expect(await project.db.get('app/uber')).toMatchObject({ accessToken: expect.any(String) });
});

// For "unlisted" the exchange has already written the link, so undefined here also shows that it
// was removed again.
it.each([
  ['none', 'No Store'],
  ['taken', 'Already Connected'],
  ['unlisted', 'No matching store data'],
])('leaves no link to the account "%s"', async (account, header) => {
  const { project, person, link, secret } = await connect(account, ['OK']);
  expect([person.alerts, link, secret]).toEqual([[expect.stringContaining(header)], undefined, undefined]);
  expect(await project.db.get('app/uber')).toBeUndefined();
});

// The query finds two holders, `a-copy` and `cafe1`; the shop's own key among them is enough.
it("signs a shop in again to the store that it has, though another shop's staff have copied its id", async () => {
  const uber = { storeId: 'store-one' };
  const { link } = await connect('one', [], undefined, { 'list/a-copy': shop({ uber }), 'list/cafe1': shop({ uid: 'ann', uber }) });
  expect(link).toMatchObject({ ...uber, loginDate: expect.anything() });
});

it('links nothing for a code that another page has sent along', async () => {
  const { link, secret } = await connect('one', [], 'made up');
  expect([link, secret]).toEqual([undefined, undefined]);
});
