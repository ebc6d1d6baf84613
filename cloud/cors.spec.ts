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
  const socket = new WebSocket(`ws://127.0.0.1:${cloud.port}/printers/relay`, { headers: { host } });
  const opens = await new Promise(tell => socket.on('open', () => tell(true)).on('error', () => tell(false)));
  expect([status, opens]).toEqual([answers ? 200 : 403, answers]);
});
