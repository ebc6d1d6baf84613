// The tests' cloud while `npm run test:hosted` runs: documents, limits and triggers are the hosted side's, on the vendor's emulator.
// Sign-in and the services outside stay the local stand-ins, which the tests look into.
import { type DocumentSnapshot, Firestore, Timestamp } from 'firebase-admin/firestore';
import type { Documents } from '../../functions/documents';
import type { Resources, Trigger } from '../../functions/function';
import { type LocalCloud, startCloud } from '../../server';
import { paramsOf } from '../../runner/runner';
import { hostedDocuments } from '../documents';
import { hostTrigger } from '../endpoints';
import { storedLimits } from '../limits';
import { emulatedDocuments } from './documents.fixture';

const WRITES = ['set', 'create', 'merge', 'update', 'delete', 'batch', 'transaction'] as const;

/** Calls `written` after each write. */
function watched(documents: Documents, written: () => void): Documents {
  const watching =
    (write: (...given: never[]) => Promise<unknown>) =>
    (...given: never[]) =>
      write(...given).finally(written);
  return { ...documents, ...Object.fromEntries(WRITES.map(name => [name, watching(documents[name])])) };
}

/** The emulator alone sends no events, so after each write this looks for what has changed where triggers listen. */
class EmulatedProject {
  private readonly db: Firestore;
  private readonly known = new Map<string, DocumentSnapshot>();
  private looking: Promise<unknown> = Promise.resolve();
  private isLookDue = false;
  private seenUntil?: Timestamp;
  readonly hosted: Pick<Resources, 'documents' | 'limits'>;

  constructor(
    private readonly id: string,
    private readonly cloud: LocalCloud,
    private readonly track: (work: Promise<unknown>) => void,
  ) {
    this.db = new Firestore({ projectId: id });
    const documents = hostedDocuments(this.db);
    const limits = storedLimits(documents, () => cloud.runner.now(id).getTime());
    this.hosted = { documents: watched(documents, this.written), limits };
  }

  written = () => {
    if (this.isLookDue) return;
    this.isLookDue = true;
    this.inTurn(() => {
      this.isLookDue = false;
      return this.look();
    });
  };

  /** A test's writes follow each other without a pause, so each is looked at as of its own time. */
  writtenAt = (time: string) => {
    const nanoseconds = Number(/\.\d+/.exec(time)?.[0] ?? 0) * 1e9;
    const now = this.cloud.runner.now(this.id);
    this.inTurn(() => this.look(new Timestamp(Math.floor(Date.parse(time) / 1000), Math.round(nanoseconds)), now));
  };

  private inTurn(look: () => Promise<void>) {
    this.track((this.looking = this.looking.then(look)));
  }

  private async look(readTime?: Timestamp, now = this.cloud.runner.now(this.id)) {
    if (readTime && this.seenUntil && readTime.valueOf() <= this.seenUntil.valueOf()) return;
    const triggers = Object.values(this.cloud.runner.backend.triggers);
    const groups = [...new Set(triggers.map(({ collection }) => collection.split('/').at(-1)!))].map(name => this.db.collectionGroup(name));
    const found = await this.db.runTransaction(past => Promise.all(groups.map(group => past.get(group))), { readOnly: true, readTime });
    this.seenUntil = readTime ?? found[0].readTime;
    const present = new Map(found.flatMap(({ docs }) => docs.map(snapshot => [snapshot.ref.path, snapshot])));
    for (const path of new Set([...this.known.keys(), ...present.keys()])) {
      const [before, after] = [this.known.get(path), present.get(path)];
      if (after && before?.updateTime?.isEqual(after.updateTime)) continue;
      if (after) this.known.set(path, after);
      else this.known.delete(path);
      for (const trigger of triggers) this.tell(trigger, path, { before, after }, now);
    }
  }

  private tell(trigger: Trigger<object>, document: string, data: object, now: Date) {
    const params = paramsOf(`${trigger.collection}/{document}`, document);
    if (!params) return;
    const endpoint = hostTrigger(trigger, { resources: () => this.cloud.runner.resources(this.id) });
    this.track(Promise.resolve(endpoint.run({ document, params, data, time: now.toISOString() } as never)));
  }
}

async function startEmulatedCloud(): Promise<LocalCloud> {
  const cloud = await startCloud({ ownerToken: true });
  const { runner, firestore } = cloud;
  const projects = new Map<string, EmulatedProject>();
  const projectOf = (id: string) =>
    projects.get(id) ?? projects.set(id, new EmulatedProject(id, cloud, work => runner.track('A trigger', work))).get(id)!;
  const localResources = runner.resources.bind(runner);
  runner.resources = id => ({
    ...localResources(id),
    ...projectOf(id).hosted,
    supportDocuments: () => projectOf(`${id}-support`).hosted.documents,
  });
  firestore.project = id => emulatedDocuments(id, projectOf(id).writtenAt);
  return cloud;
}

let shared: Promise<LocalCloud> | undefined;

export const testCloud = () => (shared ??= startEmulatedCloud());
