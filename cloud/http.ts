import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { addressOf } from './address';
import { invalid } from './errors';
import { isObject } from './input';
import { isLoopback } from './network-address';
import { isStranger, type Sender } from './sender';
import { Latest } from './shares';
import { nextTurn, turnOf } from './turns';

export interface Exchange {
  request: IncomingMessage;
  response: ServerResponse;
  url: URL;
}

/** One of the things the cloud serves. The server answers whatever `serve` throws. */
export interface Service {
  matches(url: URL): boolean;
  serve(exchange: Exchange): void | Promise<void>;
}

export interface Upgrade {
  request: IncomingMessage;
  socket: Duplex;
  head: Buffer;
  url: URL;
}

/** Something the cloud serves over WebSockets. The server answers whatever `upgrade` throws, and ends the sockets with itself. */
export interface UpgradeService {
  matches(url: URL): boolean;
  upgrade(upgrade: Upgrade): void;
}

export function decodePath(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    throw invalid('The address is not well encoded.');
  }
}

export const hangUp = ({ socket }: IncomingMessage) => void socket.destroy();

/** Bytes that are kept for one address, a dozen large pictures, and for all of them. */
export const MOST_KEPT = { each: 2 ** 27, all: 2 ** 29 };

/** By the bytes of their bodies, which have not arrived whole. */
const unfinished = new Latest(MOST_KEPT.each, hangUp, MOST_KEPT.all);

/** `review` sees what has arrived, until it says that it has seen enough. It may throw to refuse the rest. */
export async function readBody(request: IncomingMessage, maxBytes: number, review?: (begun: Buffer) => boolean): Promise<Buffer> {
  const address = callerAddress(request);
  const chunks: Buffer[] = [];
  let size = 0;
  try {
    // The stream has to outlive a refusal, or the refusal could not be answered.
    for await (const chunk of request.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
      unfinished.add(address, request, chunk.length);
      size += chunk.length;
      if (size > maxBytes) throw invalid(`The request is larger than ${maxBytes} bytes.`);
      chunks.push(chunk);
      if (review?.(Buffer.concat(chunks))) review = undefined;
    }
    await turnOf(sharerOf(request));
    return Buffer.concat(chunks);
  } finally {
    unfinished.remove(address, request);
  }
}

export function parseObject(text: string): Record<string, unknown> {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    throw invalid('The request is not JSON.');
  }
  if (!isObject(value)) throw invalid('The request is not a JSON object.');
  return value;
}

/** In one message. To read a megabyte of small things takes up to a second, in which nobody else gets an answer. */
export const MOST_BYTES_OF_STRANGERS = 2 ** 18;

/** The body as a JSON object, whatever its content type says; an empty body is an empty object. */
export async function readJson(request: IncomingMessage, maxBytes = 2 ** 20) {
  return parseObject((await readBody(request, maxBytes)).toString() || '{}');
}

export const sendJson = (response: ServerResponse, body: unknown, status?: number) => sendText(response, JSON.stringify(body), status);

/** The same for a list that may be large: others go first after each megabyte. */
export async function sendList(response: ServerResponse, list: unknown[]) {
  const texts: string[] = [];
  let size = 0;
  for (const element of list) {
    const text = JSON.stringify(element);
    texts.push(text);
    if ((size += text.length) < 2 ** 20) continue;
    size = 0;
    await nextTurn();
  }
  sendText(response, `[${texts.join()}]`);
}

function sendText(response: ServerResponse, text: string, status = 200) {
  countAnswer(response, text.length);
  response.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8', 'Cache-Control': 'no-store' }).end(text);
}

/** By the bytes of their answers, which were not taken yet. */
const untaken = new Latest(MOST_KEPT.each, hangUp, MOST_KEPT.all);
const LARGE_ANSWER = 2 ** 16;

export function countAnswer(response: ServerResponse, bytes: number) {
  if (bytes < LARGE_ANSWER) return;
  const address = callerAddress(response.req);
  untaken.add(address, response.req, bytes);
  response.on('close', () => untaken.remove(address, response.req));
}

/** The caller's network address. Only a proxy on this machine is believed about whom it forwards. */
export const callerAddress = ({ socket, headers }: IncomingMessage) =>
  addressOf((isLoopback(socket.remoteAddress) && headers['x-forwarded-for']) || socket.remoteAddress);

/** The device's own secret, by which it is known again among all that share its address. */
export const deviceIn = ({ headers }: IncomingMessage) => /(?:^|; )device=([\da-f-]{36})(?:;|$)/.exec(headers.cookie ?? '')?.[1];

/** Also the signature of a sign-in token and the id of a database channel: not every request has the cookie. Nobody can make these up. */
const secretsIn = (request: IncomingMessage) =>
  [
    deviceIn(request),
    /\.([\w-]{43})$/.exec(request.headers.authorization ?? '')?.[1],
    /[?&]SID=([\da-f]{32})/.exec(request.url ?? '')?.[1],
  ].filter(secret => secret !== undefined);

/** As what the staff count whose devices have sent these secrets. */
const staff = new Map<string, string>();
/** Of each account, with which all tills of a shop may be signed in. One waiter with made-up devices must not have the others forgotten. */
const knownOfStaff = new Latest<string>(200, secret => staff.delete(secret));

/** Its sender has just proved who they are. */
export function noteStaff(request: IncomingMessage, sender: Sender, secrets = secretsIn(request)) {
  if (isStranger(sender)) return;
  for (const secret of secrets) {
    knownOfStaff.remove(staff.get(secret) ?? '', secret);
    staff.set(secret, sender.countedAs);
    knownOfStaff.add(sender.countedAs, secret);
  }
}

/**
 * Whose requests take turns, and share what may be under way: all behind one address, but each member of a shop's staff apart. Or one guest
 * could cut off the tills on his Wi-Fi, before anybody has asked who sends what.
 */
export const sharerOf = (request: IncomingMessage) =>
  secretsIn(request)
    .map(secret => staff.get(secret))
    .find(known => known !== undefined) ?? callerAddress(request);

/**
 * The request comes from this machine itself. The address alone does not prove it: a proxy in front of the cloud has it too,
 * and so has a foreign page in this machine's browser whose name was pointed here.
 */
export const isFromThisMachine = ({ socket, headers }: IncomingMessage) =>
  isLoopback(socket.remoteAddress) &&
  /^(([\w-]+\.)*localhost|127(\.\d+){3}|\[::1\])(:\d+)?$/i.test(headers.host ?? '') &&
  !headers['x-forwarded-for'] &&
  !headers.forwarded;
