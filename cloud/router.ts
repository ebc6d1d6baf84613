import type { IncomingMessage, ServerResponse } from 'node:http';
import { admitHost, admitOrigin, answerPreflight } from './cors';
import { CloudError, invalid } from './errors';
import { hangUp, sendJson, type Service, sharerOf } from './http';
import { Latest } from './shares';
import { turnOf } from './turns';

export function answerFailure(request: IncomingMessage, response: ServerResponse, error: unknown) {
  if (request.socket.destroyed) return;
  if (!(error instanceof CloudError)) console.error(`${request.method} ${request.url?.split('?')[0]} failed.`, error);
  if (response.headersSent) return void response.destroy();
  const told = error instanceof CloudError ? error : new CloudError('INTERNAL', 'Something went wrong in the cloud.');
  // A client reads the answer only when it has got rid of its body.
  request.resume();
  sendJson(response, { error: told }, told.httpStatus);
}

export function urlOf(request: IncomingMessage): URL {
  const address = `http://${request.headers.host ?? 'localhost'}${request.url}`;
  if (!request.url?.startsWith('/') || !URL.canParse(address)) throw invalid('The address is not valid.');
  return new URL(address);
}

/** Under way from one address. Most wait for news: a phone has one or two of these, and each tab of a till up to four. */
const MOST_REQUESTS = 2000;

/** Hands each request to the first service that takes it, and answers whatever that throws. */
export function route(services: readonly Service[], origins: readonly string[]) {
  const underWay = new Latest(MOST_REQUESTS, hangUp);
  async function serve(request: IncomingMessage, response: ServerResponse) {
    const sharer = sharerOf(request);
    underWay.add(sharer, request);
    response.on('close', () => underWay.remove(sharer, request));
    const isGone = () => request.socket.destroyed;
    await turnOf(sharer, isGone);
    if (isGone()) return;
    const exchange = { request, response, url: urlOf(request) };
    admitHost(request, origins);
    admitOrigin(exchange, origins);
    if (request.method === 'OPTIONS') return answerPreflight(exchange);
    const service = services.find(candidate => candidate.matches(exchange.url));
    if (!service) throw new CloudError('NOT_FOUND', 'There is nothing at this address.');
    await service.serve(exchange);
  }
  return (request: IncomingMessage, response: ServerResponse) => {
    // One at a time on a connection, as browsers ask: those that wait in line never close when it breaks, and would stay in the memory.
    if (!response.socket) return void request.socket.destroy();
    // No browser sends a body without its length. It could come in millions of tiny pieces, and each takes as long as a large one.
    if (request.headers['transfer-encoding']) return void response.writeHead(411).end(() => request.socket.destroy());
    void serve(request, response).catch((error: unknown) => answerFailure(request, response, error));
  };
}
