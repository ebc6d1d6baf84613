import { deleteApp, initializeApp } from 'firebase/app';
import { connectFirestoreEmulator, initializeFirestore } from 'firebase/firestore';
import { randomUUID } from 'node:crypto';
import { expect, onTestFinished } from 'vitest';
import { Database } from '#platform';
import { hashPassword } from '../../cloud/auth/passwords';
import type { Activity, Switch } from '../../cloud/control/switches';
import { type Bounds, deviceBounds } from '../../cloud/firestore/search';
import type { LocalCloud } from '../../cloud/server';
import { testCloud } from '../../cloud/testing';
import type { TestDatabase } from './untyped';

/** Documents by path. */
export type Prepared = Record<string, object>;

/** Each takes a while, and nearly all tests have the same password. */
const hashes: Record<string, Promise<string>> = {};

/** An empty project of the local cloud, for one test. */
export class TestProject {
  readonly id = `test-${randomUUID()}`;
  /** Has every right: for preparing documents, playing other devices and looking at what was stored. */
  readonly db: TestDatabase;
  private readonly accounts = new Map<string, Promise<unknown>>();

  constructor(readonly cloud: LocalCloud) {
    const app = initializeApp({ projectId: this.id, apiKey: this.id }, `${this.id}-owner`);
    const client = initializeFirestore(app, { ignoreUndefinedProperties: true });
    connectFirestoreEmulator(client, '127.0.0.1', cloud.port, { mockUserToken: 'owner' });
    this.db = new Database(client) as TestDatabase;
    onTestFinished(async () => {
      cloud.switches.clear(this.id);
      await this.db.close();
      await deleteApp(app);
      expect(cloud.firestore.missingIndexes.take(), 'queries that firestore.indexes.json has no entry for').toEqual([]);
    });
  }

  /** Makes the cloud misbehave until the function that is given back is called. */
  misbehave(activity: Activity, target: string, how: Pick<Switch, 'outcome' | 'delayMs' | 'times'>): () => void {
    const id = this.cloud.switches.add({ project: this.id, activity, target, ...how });
    return () => this.cloud.switches.remove(id);
  }

  refuse(activity: Activity, target: string) {
    return this.misbehave(activity, target, { outcome: 'refuse' });
  }

  /** Has the cloud read less for staff, until the test ends: to store more than it usually reads takes a test many seconds. */
  readAtMost(bounds: Partial<Bounds>) {
    const usual = { ...deviceBounds };
    Object.assign(deviceBounds, bounds);
    onTestFinished(() => void Object.assign(deviceBounds, usual));
  }

  /** Makes the account when it is first asked for, and gives its e-mail address. */
  async accountOf(uid: string, password: string) {
    const email = `${uid.toLowerCase()}@example.com`;
    const passwordHash = await (hashes[password] ??= hashPassword(password));
    if (!this.accounts.has(uid)) this.accounts.set(uid, this.cloud.accounts.create(this.id, { uid, email, passwordHash }));
    await this.accounts.get(uid);
    return email;
  }

  get writes() {
    return this.cloud.firestore.journal.writes(this.id);
  }

  get liveQueries() {
    return this.cloud.firestore.journal.liveQueries(this.id);
  }
}

export async function projectWith(documents: Prepared = {}): Promise<TestProject> {
  const project = new TestProject(await testCloud());
  await project.db.batch(writes => Object.entries(documents).forEach(([path, data]) => writes.set(path, data)));
  // A batch that the cloud is slow to store counts as queued, and the test would begin without it.
  await project.db.delivered();
  return project;
}

/** The real database service, with every right, on a project that holds these documents. */
export const databaseWith = async (documents: Prepared) => (await projectWith(documents)).db;
