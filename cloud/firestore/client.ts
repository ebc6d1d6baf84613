import type { Caller } from '../caller';
import type { Switches } from '../control/switches';
import { denied } from '../errors';
import { MOST_BYTES_OF_STRANGERS } from '../http';
import { isStranger, type Sender } from '../sender';
import type { WriteLimits } from '../write-limits';
import type { Attempt, Guard, Lookup } from './guard';
import type { Journal, Origin } from './journal';
import type { Query } from './query';
import { type Bounds, deviceBounds, functionsBounds, strangersBounds } from './search';
import type { CommitResult, CommitReview, Store } from './store';
import { textOf } from './texts';
import { fieldsHoldTrap } from './value-parser';
import type { Write } from './write-parser';

interface Oversight {
  guard: Guard;
  switches: Switches;
  journal: Journal;
  writeLimits: WriteLimits;
}

const fieldsNamedBy = (write: Write) =>
  write.kind === 'update'
    ? [...(write.mask?.map(({ text }) => text) ?? Object.keys(write.fields)), ...write.transforms.map(({ field }) => field.text)]
    : [];

/** A database as one caller from outside meets it: behind the access rules and the switches, and written into the journal. */
export class Client {
  /** How much it may read in one go. */
  readonly bounds: Bounds;

  constructor(
    readonly store: Store,
    readonly origin: Origin,
    private readonly caller: Caller,
    readonly sender: Sender,
    private readonly oversight: Oversight,
  ) {
    this.bounds = isStranger(sender) ? strangersBounds : deviceBounds;
  }

  /** `consulted` gains the paths of the documents on which the answer rests. */
  mayGet(paths: string[], consulted?: Set<string>): boolean {
    const attempt = this.attempt(new Date(), consulted);
    return this.caller.kind === 'owner' || paths.every(path => this.oversight.guard.mayGet(attempt, path));
  }

  mayList({ parent, structured }: Query, consulted?: Set<string>): boolean {
    return this.caller.kind === 'owner' || this.oversight.guard.mayList(this.attempt(new Date(), consulted), parent, structured);
  }

  search(query: Query) {
    return this.store.search(query, this.searchBounds);
  }

  runInTurns(query: Query) {
    return this.store.runInTurns(query, this.searchBounds);
  }

  private get searchBounds() {
    return this.caller.kind === 'owner' ? functionsBounds : this.bounds;
  }

  /** The switch that this read of documents or collections runs into, if any. */
  takeReadSwitch(...paths: string[]) {
    return this.oversight.switches.take(this.origin.project, 'read', ...paths);
  }

  async passReadSwitches(...paths: string[]) {
    if ((await this.oversight.switches.pass(this.origin.project, 'read', ...paths)) === 'refuse') throw denied();
  }

  noteLiveQuery(description: string) {
    return this.oversight.journal.noteLiveQuery({ ...this.origin, description });
  }

  /** `isWanted` is asked after a delay: a device that has left meanwhile sends its write again, and it must not count twice. */
  async commit(writes: Write[], isWanted: () => boolean): Promise<CommitResult | undefined> {
    const { switches, journal } = this.oversight;
    const paths = [...new Set(writes.filter(({ kind }) => kind !== 'verify').map(({ path }) => path))];
    const outcome = paths.length ? await switches.pass(this.origin.project, 'write', ...paths) : undefined;
    if (!isWanted()) return undefined;
    let refused = true;
    try {
      if (outcome === 'refuse') throw denied();
      const verified = new Set(writes.flatMap(({ kind, path }) => (kind === 'verify' ? path : [])));
      const review: CommitReview = (after, time) => {
        for (const path of verified) if (!this.mayGet([path])) throw denied();
        if (this.caller.kind !== 'owner') this.reviewWrites(paths, after, new Date(time / 1000));
      };
      const result = this.store.commit(writes, review, this.caller.kind === 'owner' ? undefined : this.bounds.sizeAtOnce);
      refused = false;
      return result;
    } finally {
      const fields = [...new Set(writes.flatMap(fieldsNamedBy))];
      if (paths.length) journal.noteWrite({ ...this.origin, time: new Date(), paths, fields, refused });
    }
  }

  /** Each is counted before the next is judged, so that a stranger's commit is judged no further than he may write. */
  private reviewWrites(paths: string[], after: Lookup, now: Date) {
    const attempt = this.attempt(now);
    const visit = { ...attempt, project: this.origin.project, address: this.sender.countedAs };
    for (const path of paths) {
      if (!this.oversight.guard.mayWrite(attempt, path, after)) throw denied();
      const written = after(path);
      if (written && fieldsHoldTrap(written) && !fieldsHoldTrap(this.store.get(path)?.fields ?? {}))
        throw denied('A field has a name that is reserved.');
      // By small changes too, no document of a stranger's becomes larger than a message: everybody waits while functions read it.
      if (written && isStranger(this.sender) && textOf(written).length > MOST_BYTES_OF_STRANGERS)
        throw denied('This document is too large.');
      this.oversight.writeLimits.countWrite(visit, path, written);
    }
  }

  private attempt(now: Date, consulted?: Set<string>): Attempt {
    const stored = (path: string) => {
      consulted?.add(path);
      return this.store.get(path)?.fields;
    };
    return { caller: this.caller, now, stored };
  }
}
