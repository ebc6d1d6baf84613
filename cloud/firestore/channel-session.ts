import { randomBytes } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import { CloudError, invalid } from '../errors';
import { MOST_BYTES_OF_STRANGERS, MOST_KEPT, parseObject } from '../http';
import { isStranger, type Sender } from '../sender';
import { Latest } from '../shares';
import { turnOf, workFor } from '../turns';
import { type FrameWriter, openFrames } from './frame-writer';
import type { Origin } from './journal';

/** The server's end of a stream of messages. */
export interface Stream {
  readonly client: { readonly sender: Sender; readonly origin: Origin };
  receive(message: Record<string, unknown>): void | Promise<void>;
  close(): void;
}

export interface Outlet {
  send(message: object): void;
  /** Tells the client why the stream ends; nothing more that it sends is looked at. */
  fail(error: unknown): void;
  /** Settles in a later turn of the event loop, for one caller a turn, and not before the client has taken most of what was sent. */
  roomForMore(): Promise<void>;
  readonly isOpen: boolean;
}

/** Of one commit. Everybody waits while it is read. */
export const MOST_BYTES = 11 * 2 ** 20;

export const keepAliveMs = 30_000;
/** Long enough for a device that comes back from a gap in the Wi-Fi to find the answers to its writes. */
const abandonedMs = 90_000;
/** A client that only reads acknowledges nothing until it has to open a new request, so it is made to after this many characters. */
const charactersPerRequest = 2 ** 20;
/** Packing more at once would hold up the other clients. */
const charactersPerFrame = 2 ** 19;
const comfortablyUnacknowledged = 2 ** 22;
/** By the characters that wait in them, in either direction. */
const waiting = new Latest<ChannelSession>(MOST_KEPT.each, session => void setImmediate(() => session.end()), MOST_KEPT.all);
const maxMessagesAhead = 1000;

export const channelHeaders = {
  'Content-Type': 'text/plain; charset=utf-8',
  'Cache-Control': 'no-cache, no-store',
  // Without it a browser holds back the first bytes to guess their type.
  'X-Content-Type-Options': 'nosniff',
  'X-Accel-Buffering': 'no',
};

/** A frame's length counts characters; in ASCII none can be torn between two chunks. */
function toAscii(value: unknown): string {
  const json = JSON.stringify(value);
  if (!/[\x7f-\uffff]/.test(json)) return json;
  // By hand, since a replacement takes half a second for a long text.
  const bytes = Buffer.allocUnsafe(json.length * 6);
  let size = 0;
  for (let at = 0; at < json.length; at++) {
    const unit = json.charCodeAt(at);
    if (unit < 0x7f) bytes[size++] = unit;
    else for (const byte of [92, 117, HEX[unit >> 12], HEX[(unit >> 8) & 15], HEX[(unit >> 4) & 15], HEX[unit & 15]]) bytes[size++] = byte;
  }
  return bytes.toString('latin1', 0, size);
}
const HEX = Buffer.from('0123456789abcdef');

export const frame = (json: string) => `${json.length}\n${json}`;

/** Anything unforeseen is the request's fault: told as INTERNAL, a write would be sent again for ever and block all behind it. */
export function asRefusal(error: unknown): CloudError {
  if (error instanceof CloudError) return error;
  console.error('The database could not process a request.', error);
  return invalid('The request could not be processed.');
}

/** Carries numbered messages both ways, each once and in order, over requests that may break at any time. */
export class ChannelSession implements Outlet {
  readonly id = randomBytes(16).toString('hex');
  isOpen = true;
  private hasEnded = false;
  private stream?: Stream;
  /** Whoever opened it. */
  sender: Sender;

  private nextIncoming = 0;
  private readonly early = new Map<number, string>();
  private work = Promise.resolve();

  private lastOutgoing = 0;
  private unacknowledged: { number: number; json: string }[] = [];
  private unacknowledgedSize = 0;
  private back?: { frames: FrameWriter; lastSent: number; room: number; idleMs: number };
  private timer?: NodeJS.Timeout;
  private flushIsDue = false;
  private lastInLine = Promise.resolve();
  /** Wakes the first of those who wait for room. */
  private wake?: () => void;

  constructor(
    address: string,
    open: (outlet: Outlet) => Stream,
    private readonly onEnd: (session: ChannelSession) => void,
  ) {
    this.sender = { countedAs: address };
    this.restartTimer();
    try {
      this.stream = open(this);
      this.sender = this.stream.client.sender;
    } catch (error) {
      this.fail(error);
    }
  }

  send(message: object) {
    this.enqueue([message]);
  }

  roomForMore() {
    return (this.lastInLine = this.lastInLine.then(async () => {
      while (this.isOpen && this.unacknowledgedSize > comfortablyUnacknowledged) await new Promise<void>(wake => (this.wake = wake));
      await turnOf(this.sender.countedAs);
    }));
  }

  fail(error: unknown) {
    if (this.isOpen) this.send({ error: asRefusal(error) });
    this.closeStream();
  }

  /** Takes the messages numbered from `offset` on; those of a repeated request are dropped. */
  receive(offset: number, messages: string[]) {
    if (offset > this.nextIncoming + maxMessagesAhead) throw invalid('Too many messages are missing before these.');
    for (const [at, message] of messages.entries()) {
      if (this.hasEnded || offset + at < this.nextIncoming || this.early.has(offset + at)) continue;
      waiting.add(this.sender.countedAs, this, message.length);
      this.early.set(offset + at, message);
    }
    for (let next; (next = this.early.get(this.nextIncoming)) !== undefined; this.early.delete(this.nextIncoming++)) {
      const message = next;
      this.work = this.work.then(() => this.handle(message));
    }
  }

  acknowledge(last: number) {
    const before = this.unacknowledgedSize;
    this.unacknowledged = this.unacknowledged.filter(({ number }) => number > last);
    this.unacknowledgedSize = this.unacknowledged.reduce((size, { json }) => size + json.length, 0);
    waiting.remove(this.sender.countedAs, this, before - this.unacknowledgedSize);
    this.wake?.();
  }

  get origin() {
    return this.stream?.client.origin;
  }

  /** The client is listening. */
  get isUsed() {
    return !!this.back;
  }

  /** The answer to a request that brought messages. */
  status() {
    return [this.back ? 1 : 0, this.lastOutgoing, this.unacknowledgedSize];
  }

  /** Makes this response the way back to the client. When it polls, the response ends after one frame. */
  attach(response: ServerResponse, { polls, idleMs }: { polls: boolean; idleMs: number }) {
    this.detach();
    const frames = openFrames(response, channelHeaders);
    response.on('close', () => this.back?.frames === frames && this.detach());
    this.back = { frames, lastSent: 0, room: polls ? 0 : charactersPerRequest, idleMs };
    this.restartTimer();
    // A client that gets no first byte at once takes the way for a buffering proxy.
    if (!polls && !this.unacknowledged.length) this.enqueue(['noop']);
    this.flush();
  }

  /** Ends the session so that the client opens a new one soon. */
  stop() {
    this.enqueue(['stop']);
    this.flush();
    this.end();
  }

  end() {
    this.hasEnded = true;
    this.closeStream();
    this.detach();
    clearTimeout(this.timer);
    this.acknowledge(this.lastOutgoing);
    for (const message of this.early.values()) waiting.remove(this.sender.countedAs, this, message.length);
    this.early.clear();
    this.onEnd(this);
  }

  private async handle(message: string) {
    waiting.remove(this.sender.countedAs, this, message.length);
    try {
      if (message.length > (isStranger(this.sender) ? MOST_BYTES_OF_STRANGERS : MOST_BYTES)) throw invalid('The message is too long.');
      await workFor(this.sender, () => this.stream?.receive(parseObject(message)));
    } catch (error) {
      this.fail(error);
    }
    // Other clients get their turn between the messages of one.
    await turnOf(this.sender.countedAs);
  }

  private closeStream() {
    this.isOpen = false;
    this.stream?.close();
    this.stream = undefined;
    this.wake?.();
  }

  private enqueue(payload: unknown[]) {
    if (this.hasEnded) return;
    const number = this.lastOutgoing + 1;
    const json = toAscii([number, payload]);
    waiting.add(this.sender.countedAs, this, json.length);
    this.lastOutgoing = number;
    this.unacknowledged.push({ number, json });
    this.unacknowledgedSize += json.length;
    if (this.flushIsDue) return;
    this.flushIsDue = true;
    queueMicrotask(() => this.flush());
  }

  private flush() {
    this.flushIsDue = false;
    const { back } = this;
    if (!back) return;
    const unsent = this.unacknowledged.slice(this.unacknowledged.findLastIndex(({ number }) => number <= back.lastSent) + 1);
    if (!unsent.length) return;
    let size = 0;
    const taken = unsent.filter(({ json }) => (size += json.length) - json.length < charactersPerFrame);
    const text = frame(`[${taken.map(({ json }) => json).join()}]`);
    back.frames.write(text);
    back.lastSent = taken.at(-1)!.number;
    back.room -= text.length;
    if (back.room < 0) this.detach();
    else this.timer?.refresh();
    if (taken.length < unsent.length) setImmediate(() => this.flush());
  }

  private detach() {
    if (!this.back) return;
    this.back.frames.end();
    this.back = undefined;
    this.restartTimer();
  }

  private restartTimer() {
    clearTimeout(this.timer);
    this.timer = this.back ? setTimeout(() => this.enqueue(['noop']), this.back.idleMs) : setTimeout(() => this.end(), abandonedMs);
    this.timer.unref();
  }
}
