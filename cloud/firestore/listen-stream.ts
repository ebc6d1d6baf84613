import { covers, type Switch } from '../control/switches';
import { CloudError, denied, invalid } from '../errors';
import { isStranger } from '../sender';
import { Latest } from '../shares';
import { onOwnAccount } from '../turns';
import { asRefusal, type Outlet, type Stream } from './channel-session';
import type { Client } from './client';
import type { Change, StoredDocument } from './store';
import { type Difference, parseTarget, type Target } from './targets';
import { toTimestamp, type Micros } from './time';
import { asObject } from './value-parser';

/**
 * What each address follows, by the length of its live queries: every commit is compared with all of them. A till has dozens, a phone a few.
 * A device whose channel fails asks for its own again.
 */
const followed = new Latest<Outlet>(2 ** 23, outlet => void setImmediate(() => outlet.fail(new CloudError('UNAVAILABLE', 'Come again.'))));
const LENGTH_OF_EACH = 2 ** 10;
const WEIGHT_OF_STRANGERS = 8;
/** Live queries on one channel. */
const MOST_OF_TILL = 100;

function parseTargetId(input: unknown): number {
  if (typeof input !== 'number' || !Number.isInteger(input)) throw invalid("A target's id must be a whole number.");
  return input;
}

interface Running {
  target: Target;
  consulted: Set<string>;
  strikeOut: () => void;
  weight: number;
  /** While its first result is still going out, or what fills it up: the paths of the documents that are in it so far. */
  loaded?: Set<string>;
}

/** The live queries of one client. */
export class ListenStream implements Stream {
  private readonly running = new Map<number, Running>();
  /** Targets that a switch holds back. */
  private readonly delayed = new Map<number, NodeJS.Timeout>();
  private readonly stopFollowing: () => void;
  /** Commits that concern a target and wait for this client's turn. */
  private missed: { changes: Change[]; time: Micros }[] = [];

  constructor(
    readonly client: Client,
    private readonly outlet: Outlet,
    private readonly onClose: () => void,
  ) {
    // Whoever commits waits for nobody who follows: a stranger can follow an order a thousand times.
    this.stopFollowing = client.store.onCommit((changes, time) => {
      if (!this.concernedBy(changes)) return;
      this.missed.push({ changes, time });
      // Tills hear of it before the commit is answered.
      if (!isStranger(client.sender) && this.running.size <= MOST_OF_TILL) this.catchUp();
      else if (this.missed.length === 1) void onOwnAccount(client.sender, () => this.catchUp());
    });
  }

  receive({ addTarget, removeTarget }: Record<string, unknown>) {
    if (addTarget === undefined) return this.remove(parseTargetId(removeTarget));
    const request = asObject(addTarget, 'A target');
    const id = parseTargetId(request['targetId']);
    this.catchUp();
    if (this.running.has(id) || this.delayed.has(id)) throw invalid(`Target ${id} exists already.`);
    this.refusing(id, () => this.add(id, request));
  }

  close() {
    this.stopFollowing();
    this.missed = [];
    for (const id of [...this.running.keys(), ...this.delayed.keys()]) this.forget(id);
    this.onClose();
  }

  /** Ends the running targets that a new switch refuses. One that counts its uses waits for reads to come. */
  obey({ project, activity, target: pattern, outcome, times }: Switch) {
    if (project !== this.client.origin.project || activity !== 'read' || outcome !== 'refuse' || times !== undefined) return;
    for (const [id, { target }] of this.running) if (covers(pattern, target.path)) this.refuse(id, denied());
  }

  private add(id: number, request: Record<string, unknown>) {
    const target = parseTarget(this.client, request);
    const { delayMs, outcome } = this.client.takeReadSwitch(target.path) ?? {};
    const start = () => {
      this.delayed.delete(id);
      const consulted = new Set<string>();
      if (outcome === 'refuse' || !target.isAllowed(consulted)) throw denied();
      const { sender } = this.client;
      const weight = (LENGTH_OF_EACH + JSON.stringify(request).length) * (isStranger(sender) ? WEIGHT_OF_STRANGERS : 1);
      followed.add(sender.countedAs, this.outlet, weight);
      this.start(id, { target, consulted, weight, strikeOut: this.client.noteLiveQuery(target.description) }, request);
    };
    if (delayMs) this.delayed.set(id, setTimeout(() => this.refusing(id, start), delayMs).unref());
    else start();
  }

  private start(id: number, running: Running, { resumeToken, readTime }: Record<string, unknown>) {
    const token = resumeToken ?? readTime;
    const since = running.target.isResumable ? this.timeOf(token) : undefined;
    this.running.set(id, running);
    this.tell('ADD', [id]);
    if (token && !since) this.tell('RESET', [id]);
    void this.load(id, running, since);
  }

  /** Sends a target's first result. A small one goes at once; a large one lets other clients have their turn, and waits for a slow reader. */
  private async load(id: number, running: Running, since?: Micros) {
    const loaded = (running.loaded = new Set<string>());
    const { clock } = this.client.store.archive;
    try {
      for (const { documents, isLast } of running.target.start()) {
        for (const document of documents) {
          loaded.add(document.path);
          if (document.updated > (since ?? 0)) this.sendDocument(document, { targetIds: [id] });
        }
        if (isLast) break;
        await this.outlet.roomForMore();
        this.catchUp();
        if (this.running.get(id) !== running) return;
      }
      // A client that counts more documents than this has missed a removal, and asks again from the start.
      if (since) this.outlet.send({ filter: { targetId: id, count: loaded.size } });
      this.tell('CURRENT', [id], this.asOf(clock.now()));
    } catch (error) {
      this.refuse(id, error);
    } finally {
      running.loaded = undefined;
      if (running.target.isShort && this.running.get(id) === running) void this.refill(id, running);
      else if (this.outlet.isOpen) this.letShow(clock.now());
    }
  }

  /** Many limited queries may have lost a row by one commit. Each searches in a turn of its own. */
  private async refill(id: number, running: Running) {
    running.loaded = new Set();
    await this.outlet.roomForMore();
    this.catchUp();
    const { clock } = this.client.store.archive;
    this.refusing(id, () => {
      if (this.running.get(id) !== running) return;
      if (!running.target.isAllowed(running.consulted)) throw denied();
      this.sendNews(new Map([[id, running.target.refill!()]]), clock.now());
    });
    running.loaded = undefined;
    if (this.outlet.isOpen) this.letShow(clock.now());
  }

  /** The client shows nothing before this message, so it sees a commit whole, and never half a result. */
  private letShow(time: Micros) {
    if (![...this.running.values()].some(({ loaded }) => loaded)) this.tell('NO_CHANGE', [], this.asOf(time));
  }

  private remove(id: number) {
    // The client counts an answer to each of its requests.
    if (this.delayed.has(id)) this.tell('ADD', [id]);
    if (this.forget(id)) this.tell('REMOVE', [id]);
  }

  private concernedBy(changes: Change[]) {
    for (const { target, consulted } of this.running.values())
      if (changes.some(({ path }) => target.covers(path) || consulted.has(path))) return true;
    return false;
  }

  /** Comes before all that tells the client how things stand now: it never asks again for what is older than that. */
  private catchUp() {
    const missed = this.missed.splice(0);
    try {
      for (const { changes, time } of missed) this.follow(changes, time);
    } catch (error) {
      this.outlet.fail(error);
    }
  }

  private follow(changes: Change[], time: Micros) {
    const differences = new Map<number, Difference>();
    for (const [id, running] of this.running)
      this.refusing(id, () => {
        const { target, consulted, loaded } = running;
        const difference = target.follow(changes);
        const { present, gone } = difference;
        const hasNews = present.length > 0 || gone.length > 0;
        // A right may have been taken away, by this very commit or by the passing of time.
        if ((hasNews || changes.some(({ path }) => consulted.has(path))) && !target.isAllowed(consulted)) throw denied();
        if (hasNews) differences.set(id, difference);
        for (const { path } of present) loaded?.add(path);
        for (const { path } of gone) loaded?.delete(path);
        if (target.isShort && !loaded) void this.refill(id, running);
      });
    this.sendNews(differences, time);
    if (differences.size) this.letShow(time);
  }

  /** Sends each document once, however many targets it concerns. */
  private sendNews(differences: Map<number, Difference>, time: Micros) {
    const news = new Map<string, { document?: StoredDocument; targetIds: number[]; removedTargetIds: number[] }>();
    const newsOf = (path: string, document?: StoredDocument) => {
      const known = news.get(path) ?? { document, targetIds: [], removedTargetIds: [] };
      news.set(path, known);
      return known;
    };
    for (const [id, { present, gone }] of differences) {
      for (const document of present) newsOf(document.path, document).targetIds.push(id);
      for (const { path, after } of gone) newsOf(path, after).removedTargetIds.push(id);
    }
    for (const [path, { document, ...targets }] of news) {
      // The new content spares the client a look-up, if it may still see it.
      if (document && (targets.targetIds.length || this.client.mayGet([path]))) this.sendDocument(document, targets);
      else this.sendRemoval(path, !!document, targets.removedTargetIds, time);
    }
  }

  private sendDocument(document: StoredDocument, targets: { targetIds: number[]; removedTargetIds?: number[] }) {
    this.outlet.send({ documentChange: { document: document.toWire(this.client.store.root), ...targets } });
  }

  private sendRemoval(path: string, isThere: boolean, removedTargetIds: number[], time: Micros) {
    const removal = { document: `${this.client.store.root}/${path}`, readTime: toTimestamp(time), removedTargetIds };
    this.outlet.send(isThere ? { documentRemove: removal } : { documentDelete: removal });
  }

  private refusing(id: number, step: () => void) {
    try {
      step();
    } catch (error) {
      this.refuse(id, error);
    }
  }

  private refuse(id: number, error: unknown) {
    const { grpcCode, message } = asRefusal(error);
    this.forget(id);
    this.tell('REMOVE', [id], { cause: { code: grpcCode, message } });
  }

  private forget(id: number): boolean {
    clearTimeout(this.delayed.get(id));
    const running = this.running.get(id);
    running?.strikeOut();
    if (running) followed.remove(this.client.sender.countedAs, this.outlet, running.weight);
    return this.running.delete(id) || this.delayed.delete(id);
  }

  private tell(targetChangeType: 'ADD' | 'RESET' | 'CURRENT' | 'NO_CHANGE' | 'REMOVE', targetIds: number[], more?: object) {
    this.outlet.send({ targetChange: { targetChangeType, targetIds, ...more } });
  }

  private asOf(time: Micros) {
    const { opening } = this.client.store.archive;
    opening.noteTold(time);
    return { readTime: toTimestamp(time), resumeToken: btoa(`${opening.id}.${time}`) };
  }

  /** The time of a token that was given out since these data were opened. */
  private timeOf(resumeToken: unknown): Micros | undefined {
    if (typeof resumeToken !== 'string') return undefined;
    const [opening, time] = Buffer.from(resumeToken, 'base64').toString().split('.');
    return opening === this.client.store.archive.opening.id ? Number(time) : undefined;
  }
}
