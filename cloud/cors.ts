import type { IncomingMessage } from 'node:http';
import { isIP } from 'node:net';
import { denied } from './errors';
import type { Exchange } from './http';
import { isLoopback, originAt } from './network-address';

const hostnameOf = (address: string) => (URL.canParse(address) ? new URL(address).hostname : '');
const isLocalhost = (name: string) => /(^|\.)localhost$/.test(name);

/** Refuses names that are not the cloud's. Whoever points a name of their own here would have their page count as the cloud's. */
export function admitHost({ headers }: IncomingMessage, listed: readonly string[]) {
  const name = hostnameOf(`http://${headers.host ?? ''}`);
  const isKnown = isIP(name.replace(/^\[|\]$/g, '')) || isLocalhost(name) || (name && listed.map(hostnameOf).includes(name));
  if (!isKnown) throw denied('The cloud does not answer to this name. Its operator can list the address in ORIGINS.');
}

/**
 * The address under which a request reached the cloud, fit to be sent to others as a link. `Host` only chooses among the cloud's
 * true addresses: it is the caller's word, and may name a machine of theirs. Others cannot open this computer's own name, so whoever
 * works at this computer gets the address that is listed, or the one on its network.
 */
export async function ownOrigin(
  { headers: { host = '' }, socket }: IncomingMessage,
  listed: readonly string[],
  networkOrigin: () => Promise<string | undefined>,
): Promise<string> {
  const { localPort, localAddress = '' } = socket;
  const address = localAddress.replace(/^::ffff:/, '');
  const forOthers = listed.filter(origin => /^https?:/.test(origin) && !isLocalhost(hostnameOf(origin)));
  const known = forOthers.find(origin => URL.parse(origin)?.host === host.toLowerCase());
  if (known) return known;
  const forAll = isLoopback(address) ? (forOthers.at(0) ?? (await networkOrigin())) : undefined;
  return forAll ?? originAt(isLocalhost(hostnameOf(`http://${host}`)) ? 'localhost' : address, localPort);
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
