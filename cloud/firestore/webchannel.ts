import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';
import { CloudError, invalid } from '../errors';
import { callerAddress, noteStaff, readBody, type Exchange } from '../http';
import { Lines } from '../lines';
import { isStranger } from '../sender';
import { channelHeaders, ChannelSession, frame, keepAliveMs, type Outlet, type Stream } from './channel-session';

export interface Handshake {
  request: IncomingMessage;
  url: URL;
  /** The headers that travel in the first request's body, by their names in lower case. */
  headers: Map<string, string>;
}

/** Form encoding about triples the JSON of the largest commit. */
const maxRequestBytes = 32 * 2 ** 20;
const maxRequestBytesOfStrangers = 2 ** 21;
const maxMessages = 1000;
/** A client's first request names its database and its first queries. */
const maxHandshakeBytes = 2 ** 20;
/** As much as HTTP's own headers may have: longer ones take too long to read. */
const maxHeaderCharacters = 2 ** 14;
/** Of one address: a wedding's phones have one or two each, and each tab of a till up to four. As many again may be without a listener. */
const maxSessions = 1500;
/** Between two new ones at an address that has its share. Else a script that comes back at once would end all others there every second. */
const paceWhenFullMs = 20;

function wholeNumber(text: string | null | undefined, what: string, max = Number.MAX_SAFE_INTEGER): number {
  const number = Number(text ?? 0);
  if (!Number.isInteger(number) || number < 0 || number > max) throw invalid(`"${what}" must be a whole number from 0 to ${max}.`);
  return number;
}

async function readForm(request: IncomingMessage, maxBytes: number) {
  // Millions of other fields would take seconds.
  const fields = (await readBody(request, maxBytes)).toString().split('&', maxMessages + 3);
  const form = new Map(new URLSearchParams(fields.join('&')));
  const length = wholeNumber(form.get('count'), 'count', maxMessages);
  const lines = (form.get('headers') ?? '')
    .slice(0, maxHeaderCharacters)
    .split('\r\n', 100)
    .map(line => line.split(':'));
  return {
    offset: wholeNumber(form.get('ofs'), 'ofs'),
    messages: Array.from({ length }, (_, at) => form.get(`req${at}___data__`) ?? ''),
    headers: new Map(lines.map(([name, ...value]) => [name.toLowerCase(), value.join(':').trim()])),
  };
}

const answer = (response: ServerResponse, body: unknown) => void response.writeHead(200, channelHeaders).end(frame(JSON.stringify(body)));

/** Two-way streams over plain HTTP: short POSTs carry the client's messages, one hanging GET the server's. */
export class WebChannel {
  private readonly sessions = new Map<string, ChannelSession>();
  private readonly newcomers = new Lines();
  private isClosing = false;

  constructor(private readonly open: (handshake: Handshake, outlet: Outlet) => Stream) {}

  async serve(exchange: Exchange) {
    const { request, response, url } = exchange;
    const query = url.searchParams;
    const id = query.get('SID');
    if (id === null) return this.shakeHands(exchange);
    const session = this.sessions.get(id);
    if (query.get('TYPE') === 'terminate') {
      session?.end();
      return void response.writeHead(200, channelHeaders).end();
    }
    // The client looks for these very words, and not at the start.
    if (!session) return void response.writeHead(400, channelHeaders).end('Error: Unknown SID');
    noteStaff(request, session.sender);
    const maxBytes = isStranger(session.sender) ? maxRequestBytesOfStrangers : maxRequestBytes;
    const form = request.method === 'POST' ? await readForm(request, maxBytes) : undefined;
    session.acknowledge(wholeNumber(query.get('AID'), 'AID'));
    if (form) {
      session.receive(form.offset, form.messages);
      return answer(response, session.status());
    }
    const wishedMs = wholeNumber(query.get('TO'), 'TO') || keepAliveMs;
    session.attach(response, { polls: query.get('CI') === '1', idleMs: Math.max(1000, Math.min(wishedMs, keepAliveMs)) });
    this.makeRoomFor(session);
  }

  disconnect(project: string, uid: string) {
    const signedOut = new CloudError('UNAUTHENTICATED', 'This account was signed out.');
    for (const session of this.sessions.values())
      if (session.origin?.uid === uid && session.origin.project === project) session.fail(signedOut);
  }

  /** New sessions are refused first, or clients would come straight back to a process that is about to end. */
  close() {
    this.isClosing = true;
    for (const session of this.sessions.values()) session.stop();
  }

  /**
   * An address that has its share gives up its oldest channel, whose client opens another. A new one is never refused, or one guest could keep
   * all others on a café's Wi-Fi from the menu. Those on which nobody listens are counted apart.
   */
  private makeRoomFor(session: ChannelSession) {
    const alike = this.alike(session, session.isUsed);
    if (alike.length > maxSessions) alike[0].stop();
  }

  private alike({ sender }: ChannelSession, isUsed: boolean) {
    return [...this.sessions.values()].filter(other => other.sender.countedAs === sender.countedAs && other.isUsed === isUsed);
  }

  private async shakeHands({ request, response, url }: Exchange) {
    if (request.method !== 'POST') throw invalid('A channel is opened with POST.');
    const { offset, messages, headers } = await readForm(request, maxHandshakeBytes);
    const session = new ChannelSession(
      callerAddress(request),
      outlet => this.open({ request, url, headers }, outlet),
      ({ id }) => this.sessions.delete(id),
    );
    if (this.isClosing) {
      session.end();
      throw new CloudError('UNAVAILABLE', 'No channel can be opened now.');
    }
    this.sessions.set(session.id, session);
    noteStaff(request, session.sender, [session.id]);
    this.makeRoomFor(session);
    session.receive(offset, messages);
    if (this.alike(session, true).length >= maxSessions) await this.newcomers.join(session.sender.countedAs, () => pause(paceWhenFullMs));
    // A browser opens six connections to a host, over all its tabs; so each hanging GET gets a host name of its own.
    const hostPrefix = /^localhost(:|$)/.test(request.headers.host ?? '') ? `s${session.id.slice(0, 8)}` : '';
    response.setHeader('X-HTTP-Session-Id', session.id);
    answer(response, [[0, ['c', session.id, hostPrefix, 8, 14, keepAliveMs]]]);
  }
}
