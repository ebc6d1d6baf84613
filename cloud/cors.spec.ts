/*
 * Tests over real connections which names, pages and callers the cloud answers, and which address
 * it puts into links. Three clouds serve the cases: `cloud` lists one origin, `closed` starts
 * without options, and `open` listens on every interface. Cases on the same cloud share its
 * documents and counters.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { afterAll, expect, it } from 'vitest';
import { WebSocket } from 'ws';
import { startCloud } from './server';
import { send } from './services.fixture';
import { settings } from './settings';

const cloud = await startCloud({ origins: ['https://till.example'] });
afterAll(() => cloud.close());

it.each([
  ['localhost:8100', true],
  ['c3.localhost', true],
  ['192.168.1.20:8100', true],
  ['[::1]:8100', true],
  ['Till.Example:8443', true],
  ['rebound.example', false],
  ['localhost.rebound.example', false],
  ['127.0.0.1.rebound.example', false],
  ['other.till.example', false],
])('answers to the name %s, also for WebSockets: %s', async (host, answers) => {
  const { status } = await send(cloud.port, `/${settings.project}/${settings.region}/getServerTime`, { headers: { host } });
  // The socket connects by IP address while `Host` carries the tested name, so the names need no
  // DNS entry.
  const socket = new WebSocket(`ws://127.0.0.1:${cloud.port}/printers/relay`, { headers: { host } });
  // `ws` reports a refused handshake as `error`, so the promise settles either way.
  const opens = await new Promise(tell => socket.on('open', () => tell(true)).on('error', () => tell(false)));
  expect([status, opens]).toEqual([answers ? 200 : 403, answers]);
});

it("answers no function to a page's pictures, frames, windows and fetching ahead, which any visitor's browser fetches by the thousand", async () => {
  const fetchAs = async (mode: string, site: string, dest: string, others = {}, name = 'getServerTime') => {
    const headers = { 'sec-fetch-mode': mode, 'sec-fetch-site': site, 'sec-fetch-dest': dest, ...others };
    return (await send(cloud.port, `/${settings.project}/${settings.region}/${name}`, { headers })).status;
  };
  expect([await fetchAs('no-cors', 'cross-site', 'image'), await fetchAs('navigate', 'cross-site', 'iframe')]).toEqual([403, 403]);
  expect(await fetchAs('no-cors', 'same-origin', 'image')).toBe(403);
  expect(await fetchAs('navigate', 'cross-site', 'document', { 'sec-purpose': 'prefetch' })).toBe(403);
  expect([await fetchAs('cors', 'same-origin', 'empty'), await fetchAs('navigate', 'cross-site', 'document')]).toEqual([200, 403]);
  // The navigation that `getServerTime` has just refused passes for this function, but only as a
  // whole document, not in a frame.
  const openAs = (dest: string) => fetchAs('navigate', 'cross-site', dest, {}, 'marketplaceSignOut');
  expect([await openAs('document'), await openAs('iframe')]).toEqual([200, 403]);
});

const closed = await startCloud();
const open = await startCloud({ host: '0.0.0.0' });
afterAll(() => Promise.all([closed.close(), open.close()]));

// With port 8443 the host equals no listed one, yet a caller on this machine still gets the first
// listed origin. Without a list, the network's address is next, as for `open`; failing that, any
// name under `localhost` shrinks to plain `localhost`.
it.each([
  { host: 'till.example', asked: cloud, origin: 'https://till.example' },
  { host: 'till.example:8443', asked: cloud, origin: 'https://till.example' },
  { host: 'localhost', asked: cloud, origin: 'https://till.example' },
  { host: 'win-a-prize.example.localhost', asked: closed, origin: `http://localhost:${closed.port}` },
  { host: '203.0.113.9', asked: closed, origin: closed.origin },
  { host: 'localhost', asked: open, origin: await open.networkOrigin() },
])('links a text message that was asked for under the name $host to $origin', async ({ host, asked, origin }) => {
  const documents = asked.firestore.project(settings.project);
  documents.set('list/diner', { status: 1, waitconfig: { waitable: true } });
  documents.set('qrlink/door', { shopkey: 'diner' });
  // The text message is stored under the id that the caller sends, so the test can find it. Being
  // random, it keeps cases on the same cloud apart.
  const id = randomBytes(10).toString('hex');
  const party = { contact: '+61412345678', adults: 1, childs: 0, infants: 0, infantchair: false, smsreceive: false };
  const data = { id, qrkey: 'door', party };
  await send(asked.port, `/${settings.project}/${settings.region}/joinWaitlist`, { headers: { host }, body: { data } });
  expect(documents.get(`sms/${id}`)).toMatchObject({ body: expect.stringContaining(` ${origin}/waitingguest/${id}`) });
});

it('knows its own address on the network, where others can open it', async () => {
  const origin = await open.networkOrigin();
  expect(new URL(origin!).hostname).not.toMatch(/^(127\.|0\.|localhost$)/);
  expect((await fetch(`${origin}/${settings.project}/${settings.region}/getServerTime`)).status).toBe(200);
});

it('counts guests behind a proxy apart, by the address that the proxy has added', async () => {
  const guess = async (forwardedFor: string) => {
    const sending = { headers: { 'x-forwarded-for': forwardedFor }, body: { data: { barcodeNumber: forwardedFor, cvv: '000' } } };
    return (await send(cloud.port, `/${settings.project}/${settings.region}/readGiftcard`, sending)).status;
  };
  // The first address changes with every request, while the last stays the same. Each guess also
  // names another card, so the refusal below can only come from counting the last address.
  for (let n = 0; n < 60; n++) await guess(`10.0.0.${n}, 203.0.113.7`);
  expect([await guess('203.0.113.7'), await guess('203.0.113.8')]).toEqual([429, 200]);
});

it("keeps this computer's ports from the relay where a proxy could hide who asks", async () => {
  cloud.firestore.project(settings.project).set('user/dev', { developer: true });
  const socket = new WebSocket(`ws://127.0.0.1:${cloud.port}/printers/relay?project=${settings.project}&host=127.0.0.1&port=1`);
  // The token is sent only once the socket is open, so the refusal arrives as the reason of a
  // close and not as a failed handshake.
  socket.on('open', () => socket.send(cloud.accounts.idToken(settings.project, 'dev')));
  const [, reason] = await once(socket, 'close');
  expect(String(reason)).toContain('own ports are closed');
});
