import { once } from 'node:events';
import { expect, it, onTestFinished } from 'vitest';
import { WebSocket } from 'ws';
import type { PushMessage } from '../functions/outside';
import { projectWith, send, twoShops } from '../services.fixture';

async function town(more: Record<string, object> = {}) {
  const world = await projectWith({ ...twoShops, ...more });
  const { cloud, project, headersOf } = world;
  const setTopic = async (who: string, token: string, topic: string, subscribed = true) =>
    (await send(cloud.port, `/push/${project}/topics`, { headers: headersOf(who), body: { token, topic, subscribed } })).status;
  const connect = (token: string, origin?: string) =>
    new WebSocket(`ws://127.0.0.1:${cloud.port}/push/${project}/stream?token=${token}`, { origin });

  /** An open shell of a member that holds these topics. */
  async function shell(token: string, ...topics: string[]) {
    for (const topic of topics) await setTopic('sam', token, topic);
    const received: PushMessage[] = [];
    const socket = connect(token).on('message', (text: Buffer) => received.push(JSON.parse(text.toString()) as PushMessage));
    onTestFinished(() => socket.terminate());
    await once(socket, 'open');
    return received;
  }
  return { ...world, setTopic, connect, shell };
}

it('keeps only so many topics of strangers at one address, and all that staff join there', async () => {
  const { cloud, project, setTopic } = await town();
  await cloud.runner.resources(project).limits.spend('writes', undefined, '127.0.0.1', 2999);
  expect([await setTopic('guest', 'a', 'all'), await setTopic('guest', 'b', 'all'), await setTopic('sam', 'c', 'cafe')]).toEqual([
    200, 429, 200,
  ]);
});

it('hands a notice to every shell of the topic, until it leaves', async () => {
  const { cloud, project, get, setTopic, shell } = await town();
  const [till, tablet] = [await shell('till', 'cafe', 'sam'), await shell('tablet', 'cafe')];
  const notice = { title: 'Call attendant', body: 'from Table. 3', sound: 'client_call.mp3' };
  await get('guest', 'sendNoti', { uid: 'cafe', type: 'customercall', ...notice });
  await expect.poll(() => [...till, ...tablet]).toEqual(Array(2).fill({ ...notice, data: { type: 'customercall' } }));

  await setTopic('guest', 'till', 'cafe', false);
  expect((await get('sam', 'getNotiToken', { fcmToken: 'till' })).json()).toEqual({ rel: { topics: { sam: {} } } });
  await get('sam', 'sendNoti', { uid: 'cafe', title: 'Again' });
  expect(cloud.outbox.pushes.list(project).at(-1)).toMatchObject({ title: 'Cafe: Again', devices: 1 });
});

it.each([
  ['sam', 'cafe', 200],
  ['cleo', 'cleo', 200],
  ['ada', 'adminnoti', 200],
  ['guest', 'rej_co', 200],
  ['guest', 'cafe', 403],
  ['mallory', 'cafe', 403],
  ['mallory', 'cleo', 403],
  ['mallory', 'adminnoti', 403],
])('answers %s joining %s with %i, even if a shop has that name', async (who, topic, status) => {
  const mallorys = { uid: 'mallory', members: ['mallory'] };
  const { cloud, project, setTopic } = await town({ 'list/cleo': mallorys, 'list/adminnoti': mallorys });
  expect(await setTopic(who, 'phone', topic)).toBe(status);
  expect(cloud.push.topics(project, 'phone')).toEqual(status === 200 ? [topic] : []);
});

it('rings the shop once for each new order, but not the devices that refuse its kind', async () => {
  const { documents, shell } = await town();
  const shells = [await shell('all', 'cafe'), await shell('kitchen', 'cafe', 'rej_co'), await shell('till', 'cafe', 'rej_so')];
  const place = (shortno: number, customerorder: boolean | null) =>
    documents.set(`order/${shortno}-secretly`, {
      orderinfo: { shortno, customerorder, name: 'Paid by card', pickup: 'pickup' },
      detail: { shopkey: 'cafe' },
    });
  place(1, true);
  documents.update('order/1-secretly', { 'detail.state': 2 });
  place(2, false);
  place(3, null);
  await expect
    .poll(() => shells.map(received => received.map(({ body }) => body)))
    .toEqual([['#1 · Takeaway', '#2 · Takeaway', '#3 · Takeaway'], ['#2 · Takeaway'], ['#1 · Takeaway', '#3 · Takeaway']]);
  expect(shells[0].map(({ data }) => data)).toEqual([
    { type: 'neworder' },
    { type: 'neworder', orderkey: '2-secret' },
    { type: 'neworder' },
  ]);
});

it('opens no stream for a foreign page or without a token, and drops a client that floods it', async () => {
  const { cloud, project, connect } = await town();
  await expect(once(connect('till', 'http://foreign.example'), 'open')).rejects.toThrow('403');
  await expect(once(connect(''), 'open')).rejects.toThrow('400');
  const socket = connect('till');
  await once(socket, 'open');
  socket.send(Buffer.alloc(5000));
  await once(socket, 'close');
  await expect.poll(() => cloud.push.devices(project)).toEqual([]);
});

it('drops a device that takes nothing, before its notices fill the memory', async () => {
  const { cloud, project, setTopic, connect } = await town();
  await setTopic('guest', 'lost', 'all');
  const socket = connect('lost');
  await once(socket, 'open');
  socket.pause();
  for (let sent = 0; sent < 20; sent++) cloud.push.send(project, 'all', { title: '', body: 'x'.repeat(2 ** 20), sound: '', data: {} });
  await expect.poll(() => cloud.push.devices(project)).toEqual([]);
  socket.terminate();
});
