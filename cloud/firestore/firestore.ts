import type { IncomingMessage } from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';
import type { Identify } from '../caller';
import type { Switches } from '../control/switches';
import type { Disk } from '../disk';
import { CloudError } from '../errors';
import {
  callerAddress,
  decodePath,
  MOST_BYTES_OF_STRANGERS,
  noteStaff,
  readJson,
  sendJson,
  sendList,
  type Exchange,
  type Service,
} from '../http';
import { Lines } from '../lines';
import { isStranger, type Workplaces } from '../sender';
import { workFor } from '../turns';
import type { WriteLimits } from '../write-limits';
import { Archive } from './archive';
import { calls } from './calls';
import { MOST_BYTES, type Outlet, type Stream } from './channel-session';
import { Client } from './client';
import { Documents } from './documents';
import type { Guard, Lookup } from './guard';
import { MissingIndexes } from './indexes';
import { Journal } from './journal';
import { ListenStream } from './listen-stream';
import { localIndexes } from './local-index';
import { parseDatabase } from './names';
import { type Change, Store } from './store';
import type { Micros } from './time';
import { Unfinished } from './unfinished';
import { WebChannel, type Handshake } from './webchannel';
import { WriteStream } from './write-stream';

interface Triggers {
  hasTrigger(change: Change): boolean;
  /** Told of each commit in any project, and calls `ended` once its triggers have run, if it has any. It must not commit before it returns. */
  startTriggers(project: string, changes: Change[], ended: () => void): Promise<unknown> | undefined;
}

interface FirestoreOptions {
  disk: Disk;
  identify: Identify;
  guard: Guard;
  workplaces: Workplaces;
  writeLimits: WriteLimits;
  switches: Switches;
  /** The path of the index file, from which the indexes are made and against which queries are checked; false for neither. */
  indexes: string | false;
  triggers: Triggers;
}

/** Of strangers: each holds megabytes until it is answered, and one machine can ask from hundreds of addresses. */
const SEARCHES_AT_ONCE = 20;

const channelPath = /^\/google\.firestore\.v1\.Firestore\/(Listen|Write)\/channel$/;
const callPath = /^\/v1\/((projects\/[^/]+\/databases\/[^/]+)\/documents(?:\/.*)?):(\w+)$/s;

function describeDevice(request: IncomingMessage, appId = 'app'): string {
  const system = /Android|iPhone|iPad|Windows|Mac|Linux/.exec(request.headers['user-agent'] ?? '')?.[0] ?? 'a device';
  return `${appId.slice(0, 80)} on ${system} at ${request.socket.remoteAddress?.replace('::ffff:', '')}`;
}

/** The database of the local cloud. Any project exists, and starts empty. */
export class Firestore implements Service {
  readonly journal = new Journal();
  readonly missingIndexes: MissingIndexes;
  private readonly archive: Archive;
  /** Data in memory have no restart. */
  private readonly unfinished?: Unfinished;
  private readonly stores = new Map<string, Store>();
  private readonly listening = new Set<ListenStream>();
  private readonly searches = new Lines();
  private searchesSoFar = 0;
  private isClosing = false;
  private readonly channel = new WebChannel((handshake, outlet) => this.openStream(handshake, outlet));

  constructor(private readonly options: FirestoreOptions) {
    this.missingIndexes = new MissingIndexes(options.indexes);
    if (!options.disk.memory) this.unfinished = new Unfinished(options.disk, change => options.triggers.hasTrigger(change));
    this.archive = new Archive(options.disk, localIndexes(this.missingIndexes.declared ?? {}), this.unfinished);
    options.switches.onAdded(added => this.listening.forEach(stream => stream.obey(added)));
  }

  project(id: string): Documents {
    return new Documents(this.store(parseDatabase(`projects/${id}/databases/(default)`).root));
  }

  /** A project's documents as the rules look them up. */
  lookup(project: string): Lookup {
    const store = this.store(parseDatabase(`projects/${project}/databases/(default)`).root);
    return path => store.get(path)?.fields;
  }

  matches({ pathname }: URL) {
    return channelPath.test(pathname) || /^\/v1\/projects\/[^/]+\/databases\//.test(pathname);
  }

  async serve(exchange: Exchange) {
    const { request, response, url } = exchange;
    if (channelPath.test(url.pathname)) return this.channel.serve(exchange);
    const [, parent, database, name] = callPath.exec(decodePath(url.pathname)) ?? [];
    if (request.method !== 'POST' || !Object.hasOwn(calls, name)) {
      throw new CloudError('NOT_FOUND', `The database answers POST to :${Object.keys(calls).join(', :')}.`);
    }
    const client = this.admit(database, request, header => request.headers[header]?.toString());
    await workFor(client.sender, async () => {
      const body = await readJson(request, isStranger(client.sender) ? MOST_BYTES_OF_STRANGERS : MOST_BYTES);
      const answer = async () => {
        const found: unknown = await calls[name as keyof typeof calls]({ client, parent, body });
        if (Array.isArray(found)) await sendList(response, found);
        else sendJson(response, found);
      };
      await (name === 'runQuery' && isStranger(client.sender) ? this.searchInLine(answer) : answer());
    });
  }

  /** In as many lines as may search at once, each in the next one. */
  private searchInLine(search: () => Promise<void>) {
    const line = this.searchesSoFar++ % SEARCHES_AT_ONCE;
    return this.searches.join(String(line), search);
  }

  get clock() {
    return this.archive.clock;
  }

  /** Runs the triggers again that the end of the last process has cut off: one commit's after the other's, behind all other requests. */
  async resumeTriggers() {
    for (const { root, changes, time } of this.unfinished?.left() ?? []) {
      const upToDate = changes.map(({ path, before }) => ({ path, before, after: this.archive.get(root, path) }));
      const ended = this.startTriggers(root, upToDate, time) ?? this.unfinished?.end(time);
      // One that waits for somebody else's answer does not keep the others back.
      await Promise.race([ended, pause(1000, undefined, { ref: false })]);
      if (this.isClosing) return;
    }
  }

  /** Ends the streams of somebody whose sign-ins have ended. */
  disconnect(project: string, uid: string) {
    this.channel.disconnect(project, uid);
  }

  /** Ends all streams in a way that makes their clients try again soon. */
  close() {
    this.isClosing = true;
    this.channel.close();
    this.archive.opening.end();
  }

  private store(root: string): Store {
    const known = this.stores.get(root);
    if (known) return known;
    const store = new Store(root, this.archive, (query, isBlind) => this.missingIndexes.check(query, isBlind));
    this.stores.set(root, store);
    store.onCommit((changes, time) => this.startTriggers(root, changes, time));
    return store;
  }

  private startTriggers(root: string, changes: Change[], time: Micros) {
    return this.options.triggers.startTriggers(root.split('/')[1], changes, () => this.unfinished?.end(time));
  }

  private admit(database: unknown, request: IncomingMessage, header: (name: string) => string | undefined): Client {
    const { identify, guard, switches, workplaces, writeLimits } = this.options;
    const { project, root } = parseDatabase(database);
    const caller = identify(header('authorization'), project, request);
    const sender = workplaces.senderOf({ caller, now: new Date(), stored: this.lookup(project) }, callerAddress(request));
    noteStaff(request, sender);
    const origin = { project, client: describeDevice(request, header('x-firebase-gmpid')), uid: sender.uid };
    return new Client(this.store(root), origin, caller, sender, { guard, switches, writeLimits, journal: this.journal });
  }

  private openStream({ request, url, headers }: Handshake, outlet: Outlet): Stream {
    const client = this.admit(url.searchParams.get('database'), request, name => headers.get(name));
    if (url.pathname.includes('/Write/')) return new WriteStream(client, outlet);
    const stream: ListenStream = new ListenStream(client, outlet, () => this.listening.delete(stream));
    this.listening.add(stream);
    return stream;
  }
}
