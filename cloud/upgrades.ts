import { type Server, STATUS_CODES } from 'node:http';
import type { Duplex } from 'node:stream';
import type { WebSocket } from 'ws';
import { admitHost, isWelcome } from './cors';
import { CloudError, denied, notFound } from './errors';
import { sharerOf, type UpgradeService } from './http';
import { urlOf } from './router';
import { Latest } from './shares';

/** Of one address. The oldest may long have lost its device. */
const MOST_OPEN = 300;

/** Of one WebSocket. No print job has so many pieces. */
const MOST_MESSAGES = 10_000;

/** Ends a socket that sends messages or pings without end: each takes a moment, however short it is. */
export function boundMessages(socket: WebSocket) {
  let left = MOST_MESSAGES;
  const count = () => left-- > 0 || socket.terminate();
  socket.on('message', count).on('ping', count).on('pong', count);
}

/** Hands each request for a WebSocket to the first service that takes it. Gives back what ends them all. */
export function routeUpgrades(server: Server, services: readonly UpgradeService[], origins: readonly string[]) {
  const open = new Set<Duplex>();
  const latest = new Latest<Duplex>(MOST_OPEN, socket => socket.destroy());
  server.on('upgrade', (request, socket, head) => {
    const sharer = sharerOf(request);
    open.add(socket);
    latest.add(sharer, socket);
    socket.on('close', () => {
      open.delete(socket);
      latest.remove(sharer, socket);
    });
    socket.on('error', () => socket.destroy());
    try {
      admitHost(request, origins);
      const { origin, host = '' } = request.headers;
      if (origin !== undefined && !isWelcome(origin, host, origins)) throw denied();
      const url = urlOf(request);
      const service = services.find(candidate => candidate.matches(url));
      if (!service) throw notFound('There is nothing at this address.');
      service.upgrade({ request, socket, head, url });
    } catch (error) {
      if (!(error instanceof CloudError)) console.error('A WebSocket could not be opened.', error);
      const status = error instanceof CloudError ? error.httpStatus : 500;
      socket.end(`HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\nConnection: close\r\n\r\n`, () => socket.destroy());
    }
  });
  return () => open.forEach(socket => socket.destroy());
}
