import type { IncomingMessage } from 'node:http';
import { isIP, isIPv6 } from 'node:net';
import { denied } from './errors';
import type { Exchange } from './http';

const hostnameOf = (address: string) => (URL.canParse(address) ? new URL(address).hostname : '');

/** Refuses names that are not the cloud's. Whoever points a name of their own here would have their page count as the cloud's. */
export function admitHost({ headers }: IncomingMessage, listed: readonly string[]) {
  const name = hostnameOf(`http://${headers.host ?? ''}`);
  const isKnown = isIP(name.replace(/^\[|\]$/g, '')) || /(^|\.)localhost$/.test(name) || (name && listed.map(hostnameOf).includes(name));
  if (!isKnown) throw denied('The cloud does not answer to this name. Its operator can list the address in ORIGINS.');
}

/**
 * The address under which a request reached the cloud, fit to be sent to others as a link. `Host` only chooses among the cloud's
 * true addresses: it is the caller's word, and may name a machine of theirs.
 */
export function ownOrigin({ headers: { host = '' }, socket }: IncomingMessage, listed: readonly string[]): string {
  const known = listed.find(origin => /^https?:/.test(origin) && URL.parse(origin)?.host === host.toLowerCase());
  const address = (socket.localAddress ?? '').replace(/^::ffff:/, '');
  const name = /(^|\.)localhost$/.test(hostnameOf(`http://${host}`)) ? 'localhost' : isIPv6(address) ? `[${address}]` : address;
  return known ?? `http://${name}:${socket.localPort}`;
}

/** The page is the cloud's own, comes from this machine under another `localhost` name, or is on the list. */
export function isWelcome(origin: string, host: string, listed: readonly string[]): boolean {
  if (listed.includes(origin)) return true;
  if (!URL.canParse(origin)) return false;
  const withoutPrefix = (name: string) => name.replace(/^[\w.-]+\.(?=localhost(:|$))/, '');
  return withoutPrefix(new URL(origin).host) === withoutPrefix(host.toLowerCase());
}

/** Refuses the pages of foreign origins, since any page that a till opens could otherwise talk to its database. */
export function admitOrigin({ request, response }: Exchange, listed: readonly string[]) {
  const { origin, host = '' } = request.headers;
  response.setHeader('Vary', 'Origin');
  if (origin === undefined) return;
  if (!isWelcome(origin, host, listed)) throw denied('Pages of this origin may not use this cloud.');
  response.setHeader('Access-Control-Allow-Origin', origin);
  response.setHeader('Access-Control-Allow-Credentials', 'true');
  response.setHeader(
    'Access-Control-Expose-Headers',
    'X-HTTP-Session-Id, X-Goog-Upload-Status, X-Goog-Upload-URL, X-Goog-Upload-Size-Received',
  );
}

export function answerPreflight({ request, response }: Exchange) {
  response
    .writeHead(204, {
      'Access-Control-Allow-Methods': 'GET, POST, PUT, PATCH, DELETE',
      'Access-Control-Allow-Headers': request.headers['access-control-request-headers'] ?? '',
      'Access-Control-Max-Age': '7200',
    })
    .end();
}
