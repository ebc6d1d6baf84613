import { once } from 'node:events';
import { createServer, get, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { createGunzip } from 'node:zlib';
import { expect, it, onTestFinished } from 'vitest';
import { openFrames } from './frame-writer';

it.each([
  { accepted: 'gzip, br', encoding: 'gzip' },
  { accepted: 'identity', encoding: undefined },
])('hands a client that accepts $accepted each frame before the next is written', async ({ accepted, encoding }) => {
  const server = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const request = get({ host: '127.0.0.1', port: (server.address() as AddressInfo).port, headers: { 'accept-encoding': accepted } });
  const frames = openFrames((await once(server, 'request'))[1], {});

  frames.write('first');
  const [response] = (await once(request, 'response')) as [IncomingMessage];
  const body = encoding ? response.pipe(createGunzip()) : response;
  let read = '';
  body.on('data', chunk => (read += chunk));
  await expect.poll(() => read).toBe('first');

  frames.write(', second');
  frames.end();
  await once(body, 'end');
  expect([read, response.headers['content-encoding']]).toEqual(['first, second', encoding]);
});
