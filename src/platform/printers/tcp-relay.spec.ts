/*
 * Drives dialByRelay against a running local cloud and a paper printer, over sockets on 127.0.0.1.
 * relayAndPrinter prepares a test: it signs a person in on a device, switches a printer on and
 * returns a dial function that reaches it through the relay. The tests follow jobs to the paper,
 * then the refusals by person, port, content and origin, and tell a printer that refuses from a
 * relay that does not answer. One table asks refusal directly, without a connection.
 */
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { expect, it, onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { deviceOn, projectWith } from '#testing';
import { Cloud } from '../cloud';
import { dialByRelay, RelayAway } from './tcp-relay';
import { PaperPrinter } from '../../../cloud/printers/paper-printer';
import { refusal } from '../../../cloud/printers/relay';

const JOB = Buffer.from('\x1b@Hello\n');

/**
 * Sam is a member in cafe's own record. Mallory's user record names the same shop, but the shop
 * does not list that name.
 */
const people = {
  'list/cafe': { status: 6, members: ['sam'] },
  'list/unapproved': { status: 0, uid: 'rita' },
  'user/sam': { shopkey: 'cafe' },
  'user/rita': { shopkey: 'unapproved' },
  'user/mallory': { shopkey: 'cafe' },
  'user/dev': { developer: true },
};

/** In a browser, nobody has to listen to its errors. */
class BrowserSocket extends WebSocket {
  constructor(address: string) {
    super(address);
    // Node throws an 'error' event that has no listener, which would fail the test run.
    this.on('error', () => undefined);
  }
}

async function relayAndPrinter(uid = 'sam') {
  // dialByRelay looks WebSocket up as a global when it dials, so the stub must be there before.
  vi.stubGlobal('WebSocket', BrowserSocket);
  const project = await projectWith(people);
  const { cloud } = project;
  const device = await deviceOn(project, { uid });
  const paper = await new PaperPrinter().switchOn();
  onTestFinished(async () => {
    vi.unstubAllGlobals();
    await paper.switchOff();
  });
  const relay = `ws://127.0.0.1:${cloud.port}/printers/relay`;
  const dial = (port = paper.address!.split(':')[1]) => dialByRelay(device.get(Cloud), { host: '127.0.0.1', port });
  return { cloud, device, project: project.id, paper, relay, dial };
}

it('carries a long job whole, and ends its connection', async () => {
  const { paper, dial } = await relayAndPrinter();
  const job = Buffer.concat([JOB, Buffer.alloc(500_000, 'x')]);
  const connection = await dial();
  await connection.write(job);
  await connection.end();
  // One entry equal to the whole job also shows that its 500,008 bytes were not split into several
  // jobs.
  await expect.poll(() => paper.jobs.map(({ bytes }) => bytes.equals(job))).toEqual([true]);
});

it.each([
  { who: "the platform's staff", uid: 'dev', outcome: 'open' },
  { who: 'a guest', uid: '', outcome: 'staff of an approved shop' },
  { who: 'somebody who only claims a shop', uid: 'mallory', outcome: 'staff of an approved shop' },
  { who: 'a shop that is not approved', uid: 'rita', outcome: 'staff of an approved shop' },
])('tells $who: $outcome', async ({ uid, outcome }) => {
  const { dial } = await relayAndPrinter(uid);
  // A refusal becomes its text through String, so one check serves both outcomes.
  expect(await dial().then(connection => connection.end().then(() => 'open'), String)).toContain(outcome);
});

it('tells of a printer that is off, or goes off', async () => {
  const { paper, dial } = await relayAndPrinter();
  const connection = await dial();
  await paper.switchOff();
  // A write may still get through before the loss is noticed. Once the WebSocket has closed,
  // further writes fail too.
  await expect.poll(() => connection.write(JOB).catch(() => 'failed')).toBe('failed');
  await expect(dial()).rejects.toThrow('ECONNREFUSED');
});

it('knows a line that has died from a printer that is off', async () => {
  const { device } = await relayAndPrinter();
  // Accepts the connection but leaves the WebSocket handshake unanswered, so dialByRelay closes it
  // itself after its 3000 ms, without a reason.
  const dead = createServer(() => undefined).listen(0, '127.0.0.1');
  onTestFinished(() => void dead.close());
  await once(dead, 'listening');
  const { settings, auth } = device.get(Cloud);
  const printerRelay = `ws://127.0.0.1:${(dead.address() as AddressInfo).port}`;
  const dialing = dialByRelay({ settings: { ...settings, printerRelay }, auth } as Cloud, { host: '127.0.0.1', port: '9100' });
  await expect(dialing).rejects.toThrow(RelayAway);
});

it('opens no WebSocket in an outage, for which the browser would keep the later ones waiting', async () => {
  const { device, dial } = await relayAndPrinter();
  const { settings, auth } = device.get(Cloud);
  const nobody = { ...settings, printerRelay: 'ws://127.0.0.1:1', cloudOrigin: 'http://127.0.0.1:1' };
  let opened = 0;
  class CountedSocket extends BrowserSocket {
    constructor(address: string) {
      super(address);
      opened++;
    }
  }
  vi.stubGlobal('WebSocket', CountedSocket);
  const inVain = () =>
    expect(dialByRelay({ settings: nobody, auth } as Cloud, { host: '127.0.0.1', port: '9100' })).rejects.toThrow(RelayAway);
  // The first try may open a socket, whose failure sets wasAway; the later ones then fail at the
  // request to cloudOrigin. An earlier test can have set that flag already, so the count is 0 or
  // 1.
  for (let tries = 0; tries < 5; tries++) await inVain();
  expect(opened).toBeLessThan(2);
  (await dial()).drop();
});

it('gives up on whoever sends more than a printer takes, before that fills the memory', async () => {
  const { cloud, project, relay } = await relayAndPrinter();
  // A paused socket reads nothing, so the job piles up on the relay's side.
  const busy = createServer(socket => void socket.pause().on('error', () => {})).listen(0, '127.0.0.1');
  onTestFinished(() => void busy.close());
  await once(busy, 'listening');
  const { port } = busy.address() as AddressInfo;
  const browser = new WebSocket(`${relay}?${new URLSearchParams({ project, host: '127.0.0.1', port: String(port) })}`);
  browser.on('open', () => browser.send(cloud.accounts.idToken(project, 'sam')));
  // Exactly 1 MiB, beginning like a print job; 50 of them are sent without waiting for answers.
  const job = Buffer.concat([JOB, Buffer.alloc(2 ** 20 - JOB.length)]);
  // The first message answers the token. Later answers must not start another round.
  browser.once('message', () => Array.from({ length: 50 }, () => browser.send(job)));
  const [, reason] = await once(browser, 'close');
  expect(String(reason)).toContain('does not keep up');
});

it('is no way to the cloud itself, to other services, or for other pages', async () => {
  const { cloud, relay, dial } = await relayAndPrinter();
  for (const port of [cloud.port, cloud.controlPort]) await expect(dial(String(port))).rejects.toThrow('not a printer');
  await expect((await dial()).write(Buffer.from('GET / HTTP/1.1\r\n\r\n'))).rejects.toThrow('not a print job');
  // This refusal comes during the handshake, so it shows as an error with the HTTP status and not
  // as a close reason.
  const [error] = await once(new WebSocket(`${relay}?pretended=x`, { origin: 'https://elsewhere.test' }), 'error');
  expect(error.message).toContain('403');
});

it.each([
  ['192.168.1.50', 9100, true],
  ['172.31.0.1', 9100, true],
  ['127.0.0.1', 9100, true],
  ['127.0.0.1', 5432, false],
  ['172.32.0.1', 9100, false],
  ['169.254.169.254', 80, false],
  ['0.0.0.0', 9100, false],
  ['printer.local', 9100, false],
  ['10.0.0.1', 8100, false],
  ['10.0.0.1', NaN, false],
])('a tablet may print to %s:%i: %s', (host, port, allowed) =>
  expect(!refusal(host, port, { ownPorts: [8100], paperAddress: '127.0.0.1:9100', fromThisMachine: false })).toBe(allowed),
);

it('the paper printer takes another port when its own is taken', async () => {
  const { paper } = await relayAndPrinter();
  const second = await new PaperPrinter().switchOn(Number(paper.address!.split(':')[1]));
  expect([second.on, second.address === paper.address]).toEqual([true, false]);
  await second.switchOff();
});
