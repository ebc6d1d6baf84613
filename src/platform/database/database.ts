import { inject, Injectable, InjectionToken, NgZone } from '@angular/core';
import * as sdk from 'firebase/firestore';
import { Subject } from 'rxjs';
import { type Changes, type CollectionPath, docIn, type DocPath, type Merged, type Query, type Written } from '#records';
import type { CacheUsers } from '../cache-users';
import { Cloud } from '../cloud';
import { pause, type Release } from '../held';
import { PATIENCE_MS, unlessSilent, within } from '../patience';
import { type AppZone, noZone } from '../zone';
import { readFewer } from './fewer';
import { dataOf, type Doc, docListener, type DocWatcher, queryListener, type QueryWatcher } from './live';
import { serverTime } from './marks';
import { toSdkQuery } from './query';
import { Reconnect } from './reconnect';
import { hasOwnUnsentWrites } from './unsent-writes';
import { Transaction, Writes } from './writes';

/** "queued": the device keeps the write and delivers it when the server can be reached again. */
export type WriteOutcome = 'stored' | 'queued';

export interface LateRefusal {
  paths: string[];
  /** What was lost, in the words of the person who did it: "order #123456". */
  subject?: string;
  error: unknown;
}

interface ReadOptions {
  /** Fail rather than answer with what the device knew last. */
  serverOnly?: boolean;
}

/** The SDK does nothing at all, not even on the device, until it has checked its sign-in. */
const DISK_PATIENCE_MS = 2000;
/** How long a dialog that is opening waits for the server before the device's copy will do. */
const OPENING_PATIENCE_MS = 2000;
/** How long, and how often, a tab looks whether a live query has brought what was stored. */
const HEARING_MS = 2000;
const LOOK_EVERY_MS = 30;

const silence = () => new Promise<never>(() => undefined);

/** The SDK's word for a failure: "permission-denied", "not-found", "unavailable" and so on. */
export const errorCode = (error: unknown) => (error as { code?: string } | undefined)?.code;

/** The read or transaction failed because the server could not be reached, not because it said no. */
export const isUnreachable = (error: unknown) => errorCode(error) === 'unavailable';

/** The app's one way to its documents. Paths come from the builders in `#records`, and say what may be read and written there. */
@Injectable({ providedIn: 'root', useFactory: () => open(cloud => cloud.openMainDatabase()) })
export class Database {
  /** Writes that were reported as queued and that the server refused when they reached it. */
  readonly refusedLater = new Subject<LateRefusal>();
  private readonly reconnect: Reconnect;
  private renewals = 0;
  private heardServer = false;
  /** A live query has lost the server. A hosted one cannot be looked for, so `offline` may not know of it. */
  private lostServer = false;
  private switchedOff = false;
  private closed = false;
  /** What the server has refused, and what is now done in its place. */
  private readonly recoveries = new Set<Promise<unknown>>();

  constructor(
    private readonly client: sdk.Firestore,
    serverOrigin?: string,
    private readonly zone: AppZone = noZone,
    private readonly cacheUsers?: CacheUsers,
  ) {
    this.reconnect = new Reconnect(serverOrigin, () => this.renewConnection());
  }

  /** The device knows that it cannot reach the server. */
  get offline() {
    return this.switchedOff || this.reconnect.serverAway || globalThis.navigator?.onLine === false;
  }

  /** Live queries bring what others do. For a moment after an outage, they do not yet. */
  get isLive() {
    return !this.offline && !this.lostServer;
  }

  /** Finds out whether the server answers; `offline` then says so. A line that dies silently is otherwise noticed only after minutes. */
  lookForServer() {
    void this.quietly(() => this.reconnect.suspect());
  }

  /** Starts the connection afresh. After a phone has slept, the old one may be dead although the server answers. */
  async renewConnection(): Promise<void> {
    if (this.switchedOff || this.closed) return;
    this.renewals++;
    await this.quietly(() => Promise.all([sdk.disableNetwork(this.client), sdk.enableNetwork(this.client)]));
  }

  /** The time for what belongs to the day on which it happens. The server's would be that of the arrival, perhaps a day later. */
  now() {
    return this.isLive ? serverTime() : sdk.Timestamp.now();
  }

  /** An id for a document that is yet to be written. */
  newId(): string {
    return sdk.doc(sdk.collection(this.client, 'new')).id;
  }

  /** Undefined only when the server says that the document does not exist; an empty cache makes the read fail. */
  async get<T>(path: DocPath<T>, { serverOnly }: ReadOptions = {}): Promise<T | undefined> {
    return dataOf<T | undefined>(await this.read(() => (serverOnly ? sdk.getDocFromServer : sdk.getDoc)(sdk.doc(this.client, path))));
  }

  /** The device's copy with its queued writes, without asking the server. Fails when the device knows nothing of the document. */
  async cached<T>(path: DocPath<T>): Promise<T | undefined> {
    return dataOf<T | undefined>(await this.ask(() => sdk.getDocFromCache(sdk.doc(this.client, path))));
  }

  /**
   * Empty only when the server says so; an empty cache makes the read fail. With a limit, it gives fewer where those are too large to be read
   * at once, so that a few large documents never close a list.
   */
  async list<T>(query: Query<T>, options?: ReadOptions): Promise<Doc<T>[]> {
    if (query.limit === undefined) return this.readList(query, options);
    return (await this.page({ ...query, limit: query.limit }, options)).docs;
  }

  /** The same for a list that is read on from its last document: fewer than its limit need not be the last. */
  async page<T>(query: Query<T> & { limit: number }, options?: ReadOptions): Promise<{ docs: Doc<T>[]; mayHaveMore: boolean }> {
    const { result: docs, size } = await readFewer(query.limit, limit => this.readList({ ...query, limit }, options));
    return { docs, mayHaveMore: docs.length === size };
  }

  private readList<T>(query: Query<T>, { serverOnly }: ReadOptions = {}): Promise<Doc<T>[]> {
    return this.read(async () => {
      const snapshot = await (serverOnly ? sdk.getDocsFromServer : sdk.getDocs)(toSdkQuery(this.client, query));
      if (snapshot.empty && snapshot.metadata.fromCache)
        throw Object.assign(new Error(`"${query.collection}" cannot be read without a connection.`), { code: 'unavailable' });
      return snapshot.docs.map(doc => ({ id: doc.id, data: dataOf<T>(doc) }));
    });
  }

  /** How many documents match, without fetching them. Needs the server. */
  async count<T>(query: Query<T>): Promise<number> {
    return (await this.ask(() => sdk.getCountFromServer(toSdkQuery(this.client, query)))).data().count;
  }

  /** What a dialog starts from: the stored document, or, when the server is away or slow, the device's copy with its queued writes. */
  current<T>(path: DocPath<T>): Promise<T | undefined> {
    return this.orCached(this.get(path), () => this.cached(path));
  }

  /** As `current`. The device's copy is whole only while a live query covers it. */
  currentList<T>(query: Query<T>): Promise<Doc<T>[]> {
    return this.orCached(this.list(query), async () => {
      const { docs } = await this.ask(() => sdk.getDocsFromCache(toSdkQuery(this.client, query)));
      if (!docs.length) throw new Error(`The device knows nothing of "${query.collection}".`);
      return docs.map(doc => ({ id: doc.id, data: dataOf<T>(doc) }));
    });
  }

  watch<T>(query: Query<T>, watcher: QueryWatcher<T>): Release {
    return this.listen(watcher, queryListener(watcher), observer =>
      sdk.onSnapshot(toSdkQuery(this.client, query), { includeMetadataChanges: true }, observer),
    );
  }

  watchDoc<T>(path: DocPath<T>, watcher: DocWatcher<T>): Release {
    return this.listen(watcher, docListener(watcher), observer =>
      sdk.onSnapshot(sdk.doc(this.client, path), { includeMetadataChanges: true }, observer),
    );
  }

  set<T>(path: DocPath<T>, data: NoInfer<Written<T>>) {
    return this.batch(writes => writes.set(path, data));
  }

  merge<T>(path: DocPath<T>, data: NoInfer<Merged<T>>) {
    return this.batch(writes => writes.merge(path, data));
  }

  update<T>(path: DocPath<T>, changes: NoInfer<Changes<T>>) {
    return this.batch(writes => writes.update(path, changes));
  }

  delete(path: DocPath<unknown>) {
    return this.batch(writes => writes.delete(path));
  }

  async add<T>(collection: CollectionPath<T>, data: NoInfer<Written<T>>): Promise<{ id: string; outcome: WriteOutcome }> {
    const id = this.newId();
    return { id, outcome: await this.set(docIn(collection, id), data) };
  }

  /**
   * Stores all the writes or none. Like every write it never hangs: it is stored, queued, or fails.
   * When the server refuses them, now or later, `recover` may reach the same end by another way; only its failure is told.
   */
  async batch(fill: (writes: Writes) => void, recover?: (error: unknown) => Promise<unknown>, subject?: string): Promise<WriteOutcome> {
    if (this.closed) return silence();
    const batch = sdk.writeBatch(this.client);
    const writes = new Writes(this.client, batch);
    fill(writes);
    const stored = this.ask(() => batch.commit())
      .catch(recover && ((error: unknown) => this.recovering(recover(error))))
      .then(() => 'stored' as const);

    let timer: ReturnType<typeof setTimeout> | undefined;
    const queued = new Promise<'queued'>(resolve => (timer = setTimeout(resolve, this.offline ? 0 : PATIENCE_MS, 'queued')));
    const outcome = await Promise.race([stored, queued]).finally(() => clearTimeout(timer));
    if (this.closed) return silence();
    if (outcome === 'queued') {
      stored.catch(error => this.refusedLater.next({ paths: writes.paths, subject, error }));
      this.lookForServer();
      await this.keptOnDevice(writes.paths);
    }
    return outcome;
  }

  /** Needs the server. `work` may run several times, so it must change nothing but through its transaction. */
  transaction<T>(work: (transaction: Transaction) => Promise<T>): Promise<T> {
    const run = () => sdk.runTransaction(this.client, transaction => work(new Transaction(this.client, transaction)));
    // When another device was a moment faster, it may be the access rules that say no, after which the SDK does not start over by itself.
    return this.unlessClosed(() => run().catch(error => (errorCode(error) === 'permission-denied' ? run() : Promise.reject(error))));
  }

  /**
   * A transaction that knows of all that this device has written before. Nothing when the server is away or silent. What has not run by then
   * never will, so the caller may queue its change instead.
   */
  async transactionNow<T>(work: (transaction: Transaction) => Promise<T>): Promise<T | undefined> {
    if (this.offline) return undefined;
    let isAwaited = true;
    const run = async (transaction: Transaction) => {
      if (isAwaited) return work(transaction);
      throw new Error('Nobody waits for this any more.');
    };
    try {
      const isInStep = await unlessSilent(this.delivered().then(() => true));
      return isInStep ? await unlessSilent(this.transaction(run)) : undefined;
    } catch (error) {
      if (isUnreachable(error)) return undefined;
      throw error;
    } finally {
      isAwaited = false;
    }
  }

  /**
   * Gets what a transaction or a function has just stored. False when the connection broke before: the screens then go on showing what
   * was there, and a person would do the same again. `isIt` recognises the news of a document that a live query follows.
   */
  async learn<T>(path: DocPath<T>, isIt?: (data: T) => unknown): Promise<boolean> {
    if (isIt && this.cacheUsers && (await this.hears(path, isIt))) return true;
    const reading = this.get(path, { serverOnly: true }).then(
      // Where a live query follows the document, the SDK answers with what that has brought so far.
      data => !isIt || !data || !!isIt(data) || this.hears(path, isIt),
      error => !isUnreachable(error),
    );
    return !!(await unlessSilent(reading));
  }

  /**
   * Waits for the live query. Of several tabs only one talks to the server, and in the others a read that finds the news first
   * keeps it from the live queries: the SDK takes it for told. A look into the cache does not.
   */
  private async hears<T>(path: DocPath<T>, isIt: (data: T) => unknown): Promise<boolean> {
    for (const end = Date.now() + HEARING_MS; Date.now() < end && !this.offline; await pause(LOOK_EVERY_MS)) {
      const data = await this.cached(path).catch(() => undefined);
      if (data && isIt(data)) return true;
    }
    return false;
  }

  /**
   * Settles once the server has answered every write that this person has made so far, also where a refused one is made in another way;
   * without a connection, that is when it is back.
   */
  async delivered(): Promise<void> {
    await this.ask(() => Promise.race([sdk.waitForPendingWrites(this.client), this.onlyOthersWait()]));
    await Promise.allSettled(this.recoveries);
  }

  /** Cuts the connection or allows it again, as losing and finding the network would. */
  async setConnected(connected: boolean): Promise<void> {
    // Allowed while it is on, the SDK would ask for every watch twice and break at the second answer.
    if (connected === !this.switchedOff) return;
    this.switchedOff = !connected;
    await this.quietly(() => (connected ? sdk.enableNetwork : sdk.disableNetwork)(this.client));
  }

  /** As when the device is switched off: no watch, read or write hears anything more, not even of an error. */
  close(): Promise<void> {
    this.closed = true;
    this.reconnect.stop();
    return sdk.terminate(this.client);
  }

  /** Without a copy on the device there is nothing for it but to wait. */
  private orCached<T>(reading: Promise<T>, cached: () => Promise<T>): Promise<T> {
    let timer: ReturnType<typeof setTimeout>;
    const impatience = new Promise(resolve => (timer = setTimeout(resolve, this.offline ? 0 : OPENING_PATIENCE_MS)));
    return Promise.race([reading, impatience.then(cached).catch(() => reading)]).finally(() => clearTimeout(timer));
  }

  private recovering<T>(recovery: Promise<T>): Promise<T> {
    this.recoveries.add(recovery);
    return recovery.finally(() => this.recoveries.delete(recovery));
  }

  /** The SDK does not tell when a write is on the device's disk. But it works in order, so a read of its cache ends only after that. */
  private async keptOnDevice([path]: string[]) {
    if (path) await within(DISK_PATIENCE_MS, sdk.getDocFromCache(sdk.doc(this.client, path))).catch(() => undefined);
  }

  /** The SDK also waits for what somebody else has left unsent on this device, and they may come back next week. */
  private async onlyOthersWait() {
    if (!this.cacheUsers?.areSeveral) return silence();
    // The SDK works in order, so it has every earlier write on disk when it answers this.
    await sdk.getDocFromCache(sdk.doc(this.client, 'user/nobody')).catch(() => undefined);
    const isOwn = await hasOwnUnsentWrites(this.client).catch(() => true);
    // A write that was made only now would have the SDK go on waiting for the others'.
    if (isOwn) await sdk.waitForPendingWrites(this.client);
  }

  /** Renewing the connection breaks off what is being read, although the server is there. */
  private async read<T>(question: () => Promise<T>): Promise<T> {
    const { renewals } = this;
    try {
      return await this.ask(question);
    } catch (error) {
      if (renewals === this.renewals || !isUnreachable(error)) throw error;
      return this.read(question);
    }
  }

  private ask<T>(question: () => Promise<T>): Promise<T> {
    return this.unlessClosed(() => this.quietly(question));
  }

  private async unlessClosed<T>(work: () => Promise<T>): Promise<T> {
    try {
      return await work();
    } catch (error) {
      if (this.closed) return silence();
      throw error;
    }
  }

  /** The timers and connections that `work` starts do not have the app checked; whoever awaits it goes on inside the zone. */
  private quietly<T>(work: () => T): T {
    return this.zone.runOutsideAngular(work);
  }

  private listen<S extends { metadata: sdk.SnapshotMetadata }>(
    watcher: { error(error: Error): void },
    deliver: (snapshot: S) => void,
    start: (observer: { next(snapshot: S): void; error(error: Error): void }) => Release,
  ): Release {
    let live = false;
    let wasCached = false;
    const next = (snapshot: S) => {
      const { fromCache } = snapshot.metadata;
      if (!fromCache) this.lostServer = false;
      else if (live || !this.heardServer) {
        this.lostServer = true;
        void this.reconnect.suspect();
      }
      // Only this change shows that the server has answered: a live query stays live for a while on a line that has died.
      if (wasCached && !fromCache) this.reconnect.heard();
      wasCached = fromCache;
      live = !fromCache;
      this.heardServer ||= live;
      this.zone.run(() => deliver(snapshot));
    };
    try {
      return this.quietly(() => start({ next, error: error => this.closed || this.zone.run(() => watcher.error(error)) }));
    } catch (error) {
      // Told like any other failure: after the caller has its release in hand.
      const timer = setTimeout(() => watcher.error(error as Error));
      return () => clearTimeout(timer);
    }
  }
}

/** The support project's database, which holds the help chat. */
export const servoraSupport = new InjectionToken<Database>('servoraSupport', {
  providedIn: 'root',
  factory: () => open(cloud => cloud.openSupportDatabase()),
});

function open(client: (cloud: Cloud) => sdk.Firestore): Database {
  const cloud = inject(Cloud);
  return new Database(client(cloud), cloud.settings.cloudOrigin, inject(NgZone), cloud.cacheUsers);
}
