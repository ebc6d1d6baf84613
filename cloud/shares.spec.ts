import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { type IncomingHttpHeaders, type IncomingMessage, type OutgoingHttpHeaders, request } from 'node:http';
import { connect } from 'node:net';
import { expect, it, onTestFinished } from 'vitest';
import { WebSocket } from 'ws';
import { shop } from '#testing/records';
import { projectWith, send } from './services.fixture';
import { settings } from './settings';
import { Latest } from './shares';
import { turnOf } from './turns';

const cafe = { 'list/cafe': shop({ members: ['sam', 'sue'] }), 'user/sam': { shopkey: 'cafe' }, 'user/sue': { shopkey: 'cafe' } };

const crowd = { 'x-forwarded-for': '203.0.113.7' };
const elsewhere = { 'x-forwarded-for': '203.0.113.8' };

/** Begins a request and never ends it. Gives the status of its answer, if there is one. */
function begin(port: number, path: string, headers: OutgoingHttpHeaders, bytes: Buffer | string) {
  const begun = request({ host: '127.0.0.1', port, path, method: 'POST', headers, agent: false });
  onTestFinished(() => void begun.destroy());
  const sent = new Promise<void>(done => begun.write(bytes, () => done()));
  const status = new Promise<number | undefined>(answered =>
    begun.on('response', response => answered(response.statusCode)).on('error', () => {}),
  );
  return { begun, sent, status };
}

it('takes no more of unfinished requests from one address than a dozen large ones, and still answers the others there', async () => {
  const { cloud, project, headersOf } = await projectWith(cafe);
  const path = `/v1/projects/${project}/databases/(default)/documents:commit`;
  const large = Buffer.alloc(10 * 2 ** 20, ' ');
  const staff = { ...crowd, ...headersOf('sam') };
  const left = Array.from({ length: 14 }, () => begin(cloud.port, path, { ...staff, 'content-length': large.length + 1 }, large));
  await expect.poll(() => left.filter(({ begun }) => begun.destroyed).length, { timeout: 20_000 }).toBe(2);
  expect((await send(cloud.port, path, { headers: crowd, body: {} })).status).toBe(200);
});

it('ends the oldest thing of whoever has most once all addresses together have too much', () => {
  const ended: string[] = [];
  const latest = new Latest<string>(10, oldest => ended.push(oldest), 20);
  latest.add('cafe', 'menu', 2);
  for (const address of ['one', 'two', 'three']) for (const part of ['a', 'b']) latest.add(address, `${part} of ${address}`, 4);
  expect(ended).toEqual(['a of one', 'a of two']);
});

async function holdThousandsOfRequests(port: number, path: string) {
  for (let round = 0; round < 21; round++)
    await Promise.all(Array.from({ length: 100 }, () => begin(port, path, { ...crowd, 'content-length': 9 }, '{').sent));
}

it('answers a till beside a phone that holds thousands of requests', async () => {
  const { cloud, project } = await projectWith();
  const path = `/v1/projects/${project}/databases/(default)/documents:commit`;
  await holdThousandsOfRequests(cloud.port, path);
  expect((await send(cloud.port, path, { headers: crowd, body: {} })).status).toBe(200);
});

// Other systems let fewer wait.
it.runIf(process.platform === 'linux')('lets a phone in at once beside a machine that opens hundreds of connections', async () => {
  const { cloud, functionPath } = await projectWith();
  // Whoever finds the line full asks again after a second.
  const isAnsweredAtOnce = async () => {
    const opened = Array.from({ length: 900 }, () => connect(cloud.port, '127.0.0.1').on('error', () => {}));
    onTestFinished(() => opened.forEach(socket => socket.destroy()));
    const start = performance.now();
    await send(cloud.port, functionPath('getServerTime'));
    return performance.now() - start < 1000;
  };
  // A busy machine may take as long once.
  expect((await isAnsweredAtOnce()) || (await isAnsweredAtOnce())).toBe(true);
});

it('keeps only so much for an address that takes none of its files, and has the next one read all the same', async () => {
  const { cloud, project } = await projectWith();
  const path = await cloud.files.put(project, 'a.png', Buffer.alloc(10 * 2 ** 20), 'image/png');
  const ask = (headers: object) =>
    new Promise<IncomingMessage>(answered => {
      const asked = request({ host: '127.0.0.1', port: cloud.port, path, headers: { ...headers }, agent: false }).end();
      // The answer's head arrives, and its body is left lying.
      asked.on('response', response => answered(response.pause()));
      onTestFinished(() => void asked.destroy());
    });
  const other = await ask(elsewhere);
  const answers = await Promise.all(Array.from({ length: 14 }, () => ask(crowd)));
  const last = await ask(crowd);
  const take = (answer: IncomingMessage) =>
    new Promise<boolean>(done =>
      answer
        .on('end', () => done(true))
        .on('error', () => done(false))
        .resume(),
    );
  expect(await Promise.all([last, other].map(take))).toEqual([true, true]);
  expect((await Promise.all(answers.map(take))).filter(isWhole => !isWhole)).toHaveLength(3);
});

it('answers one request at a time on a connection: those that wait in line when it breaks would stay in the memory', async () => {
  const { cloud, functionPath } = await projectWith();
  const ask = `GET ${functionPath('getServerTime')} HTTP/1.1\r\nHost: localhost\r\n\r\n`;
  const answersTo = async (text: string) => {
    const connection = connect(cloud.port, '127.0.0.1').setTimeout(1000, () => connection.end());
    connection.write(text);
    return (await connection.toArray()).join('').split('serverTime').length - 1;
  };
  expect([await answersTo(ask), await answersTo(ask + ask)]).toEqual([1, 0]);
});

it('takes no messages without end, whether pieces of a body or on a WebSocket: a million tiny ones keep all others waiting', async () => {
  const { cloud, project, functionPath } = await projectWith();
  const path = functionPath('getServerTime');
  expect([await begin(cloud.port, path, {}, '{').status, await begin(cloud.port, path, { 'content-length': 1 }, '{').status]).toEqual([
    411, 400,
  ]);
  const stream = new WebSocket(`ws://127.0.0.1:${cloud.port}/push/${project}/stream?token=phone`);
  await once(stream, 'open');
  for (let sent = 0; sent <= 10_000; sent++) stream.send('');
  await once(stream, 'close');
});

it('refuses an upload by its metadata, before its content has come', async () => {
  const { cloud, project } = await projectWith();
  const headers = { 'content-type': 'multipart/related; boundary=B', 'content-length': 9_000_000 };
  const metadata = JSON.stringify({ contentType: 'image/png', metadata: { uid: 'ann' } });
  const upload = begin(cloud.port, `/v0/b/${project}/o?name=a.png`, headers, `--B\r\n\r\n${metadata}\r\n--B\r\n\r\n`);
  expect(await upload.status).toBe(403);
});

it('gives up the oldest upload of an address that begins one too many, or has most when all have too many, and no other', async () => {
  const { cloud, project, headersOf } = await projectWith();
  const body = { contentType: 'image/png', metadata: { uid: 'ann' } };
  let pictures = 0;
  const start = async (from: object) => {
    const headers = { ...headersOf('ann'), ...from, 'x-goog-upload-command': 'start', 'x-goog-upload-header-content-length': '3' };
    const name = `a${pictures++}.png`;
    return String((await send(cloud.port, `/v0/b/${project}/o?name=${name}`, { headers, body })).headers['x-goog-upload-url']);
  };
  const own = await start(elsewhere);
  const begun: string[] = [];
  for (let n = 0; n < 9; n++) begun.push(await start(crowd));
  const goOn = async (address: string) => {
    const headers = { ...headersOf('ann'), 'x-goog-upload-command': 'upload, finalize', 'x-goog-upload-offset': '0' };
    return (await send(cloud.port, address.replace(/^http:..[^/]+/, ''), { headers, body: 'tea' })).status;
  };
  expect(await goOn(begun[0])).toBe(404);
  for (let n = 0; n < 42; n++) await start({ 'x-forwarded-for': `198.51.100.${n % 6}` });
  expect([await goOn(begun[1]), await goOn(begun[2]), await goOn(begun[8]), await goOn(own)]).toEqual([404, 200, 200, 200]);
});

it('keeps the channel on which somebody listens when hundreds more are opened and left', async () => {
  const { cloud, project } = await projectWith();
  const address = `/google.firestore.v1.Firestore/Listen/channel?VER=8&database=projects/${project}/databases/(default)`;
  const open = async (headers = crowd) =>
    `${address}&SID=${String((await send(cloud.port, address, { headers, body: 'count=0' })).headers['x-http-session-id'])}`;
  const [used, unused, others] = [await open(), await open(), await open(elsewhere)];
  const listening = request({ host: '127.0.0.1', port: cloud.port, path: used, headers: crowd, agent: false }).end();
  onTestFinished(() => void listening.destroy());
  await new Promise(answered => listening.on('response', answered));
  for (let round = 0; round < 15; round++) await Promise.all(Array.from({ length: 100 }, () => open()));
  const status = async (channel: string) => (await send(cloud.port, channel, { headers: crowd, body: 'count=0' })).status;
  expect([await status(used), await status(unused), await status(others)]).toEqual([200, 400, 200]);
});

/** Gives the channel's address once it has taken the messages. */
async function listen(port: number, project: string, { authorization = '', ...headers }: IncomingHttpHeaders, ...targets: object[]) {
  const database = `projects/${project}/databases/(default)`;
  const address = `/google.firestore.v1.Firestore/Listen/channel?VER=8&database=${database}`;
  const sent = new URLSearchParams({ count: '0', headers: `Authorization:${authorization}` }).toString();
  const opened = await send(port, address, { headers: { ...headers }, body: sent });
  const channel = `${address}&SID=${String(opened.headers['x-http-session-id'])}`;
  const documents = { documents: [`${database}/documents/list/cafe`] };
  for (const [at, target] of targets.entries()) {
    const message = JSON.stringify({ addTarget: { targetId: at + 2, documents, ...target } });
    await send(port, channel, { headers: { ...headers }, body: `count=1&ofs=${at}&req0___data__=${message}` });
  }
  return channel;
}

/** Gives what the channel says from now on. */
async function hear(port: number, path: string, headers: IncomingHttpHeaders) {
  const heard = { text: '' };
  const listening = request({ host: '127.0.0.1', port, path, headers, agent: false }).end();
  onTestFinished(() => void listening.destroy());
  await new Promise<void>(begun =>
    listening.on('response', response => response.on('data', data => ((heard.text += String(data)), begun())).on('error', () => {})),
  );
  return heard;
}

it('tells a change once on each channel, however many of its live queries have it', async () => {
  const { cloud, project, documents } = await projectWith(cafe);
  const heard = await hear(cloud.port, await listen(cloud.port, project, elsewhere, ...Array<object>(40).fill({})), elsewhere);
  await expect.poll(() => heard.text.split('CURRENT').length).toBe(41);
  documents.set('list/cafe', { name: 'Renamed' });
  await expect.poll(() => heard.text.split('Renamed').length).toBe(2);
  expect(heard.text.split('Renamed')[1]).toContain('"targetIds":[2,3,4');
});

it.each([
  { what: 'listens on more than a thousand channels', channels: 1500, targets: [] },
  // Each counts for eight of its length.
  { what: 'follows long queries on some', channels: 5, targets: [{ text: 'x'.repeat(205_000) }] },
])('serves a new phone, and takes no channel from the staff, beside a guest who $what', async ({ channels, targets }) => {
  const { cloud, project, headersOf } = await projectWith(cafe);
  const here = { 'x-forwarded-for': `203.0.113.${100 + targets.length}` };
  const open = async (headers: IncomingHttpHeaders, ...first: object[]) =>
    hear(cloud.port, await listen(cloud.port, project, headers, ...first), here);
  const till = await open({ ...here, ...headersOf('sam') }, {});
  const first = await open(here, ...targets);
  for (let at = 1; at < channels; at += 25)
    await Promise.all(Array.from({ length: Math.min(25, channels - at) }, () => open(here, ...targets)));
  const guest = await open(here, ...targets, {});
  await expect.poll(() => guest.text).toMatch(/^(?!.*REMOVE).*CURRENT/s);
  await expect.poll(() => first.text).toMatch(/"stop"|UNAVAILABLE/);
  expect(till.text).toMatch(/^(?!.*("stop"|UNAVAILABLE)).*CURRENT/s);
});

it("takes neither its news nor its printer from a shop's till beside a guest who holds thousands of requests and hundreds of sockets", async () => {
  const { cloud, project, documents, headersOf } = await projectWith(cafe);
  const device = { ...crowd, cookie: `device=${randomUUID()}` };
  const openSocket = async (headers: IncomingHttpHeaders) => {
    const socket = new WebSocket(`ws://127.0.0.1:${cloud.port}/push/${project}/stream?token=phone`, { headers });
    onTestFinished(() => socket.terminate());
    await once(socket, 'open');
    return socket;
  };
  const till = await hear(cloud.port, await listen(cloud.port, project, { ...device, ...headersOf('sam') }, {}), device);
  const printer = await openSocket(device);
  const [first] = await Promise.all(Array.from({ length: 301 }, () => openSocket(crowd)));
  await holdThousandsOfRequests(cloud.port, `/v1/projects/${project}/databases/(default)/documents:commit`);
  await expect.poll(() => first.readyState).toBe(WebSocket.CLOSED);
  documents.set('list/cafe', { name: 'Renamed' });
  await expect.poll(() => till.text).toContain('Renamed');
  expect(printer.readyState).toBe(WebSocket.OPEN);
});

it('serves the staff of a shop before the crowd at their address, by cookie, token or channel, and nobody for a free account', async () => {
  const { cloud, project, headersOf, functionPath } = await projectWith(cafe);
  const here = { 'x-forwarded-for': '203.0.113.99' };
  const path = functionPath('getServerTime');
  const enter = async (uid: string) => {
    const device = { ...here, cookie: `device=${randomUUID()}` };
    const channel = await listen(cloud.port, project, { ...device, ...headersOf(uid) });
    return { device, channel };
  };
  const [till, guest] = [await enter('sam'), await enter('mallory')];
  const token = { ...here, ...headersOf('sam') };
  await send(cloud.port, `/v1/projects/${project}/databases/(default)/documents:commit`, { headers: token, body: {} });
  // Others' devices stay known however many a colleague makes up.
  for (let made = 0; made < 201; made++) await enter('sue');

  let isServed = false;
  void Promise.all(Array.from({ length: 50_000 }, () => turnOf(here['x-forwarded-for']))).then(() => (isServed = true));
  const last = send(cloud.port, path, { headers: guest.device, body: {} });
  await send(cloud.port, path, { headers: till.device, body: {} });
  await send(cloud.port, path, { headers: token, body: {} });
  await send(cloud.port, till.channel, { headers: here, body: 'count=0' });
  expect(isServed).toBe(false);
  await last;
  expect(isServed).toBe(true);
});

it('ends the channel of a phone that takes nothing once another there needs the room, and leaves the others alone', async () => {
  // Each character is sent as six.
  const { cloud, project } = await projectWith({ 'list/cafe': { text: '\x7f'.repeat(1_000_000) } });
  const status = async (channel: string) => (await send(cloud.port, channel, { body: 'count=0' })).status;
  const other = await listen(cloud.port, project, elsewhere, {});
  const left = await listen(cloud.port, project, crowd, ...Array.from({ length: 22 }, () => ({})));
  expect(await status(left)).toBe(200);
  const next = await listen(cloud.port, project, crowd, {});
  await expect.poll(() => status(left)).toBe(400);
  expect([await status(next), await status(other)]).toEqual([200, 200]);
});

it('keeps only so many messages that have come before their turn', async () => {
  const { cloud, project } = await projectWith();
  const channel = await listen(cloud.port, project, crowd);
  const statuses = [];
  for (let at = 1; at < 70; at++)
    statuses.push(
      (await send(cloud.port, channel, { headers: crowd, body: `count=1&ofs=${at}&req0___data__=${'x'.repeat(2_000_000)}` })).status,
    );
  expect([statuses[0], statuses.at(-1)]).toEqual([200, 400]);
});

it('reads no long text for a stranger', async () => {
  const { cloud, project, headersOf } = await projectWith(cafe);
  const body = { padding: 'x'.repeat(300_000) };
  for (const path of [`/v1/projects/${project}/databases/(default)/documents:commit`, `/${project}/${settings.region}/getServerTime`]) {
    const statuses = ['guest', 'mallory', 'sam'].map(async who => (await send(cloud.port, path, { headers: headersOf(who), body })).status);
    expect(await Promise.all(statuses)).toEqual([400, 400, 200]);
  }
});
