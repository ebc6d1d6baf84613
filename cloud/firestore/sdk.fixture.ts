import { randomUUID } from 'node:crypto';
import { deleteApp, initializeApp } from 'firebase/app';
import { connectFirestoreEmulator, initializeFirestore, onSnapshot, setLogLevel, terminate } from 'firebase/firestore';
import type { DocumentData, Firestore, FirestoreSettings, Query } from 'firebase/firestore';
import { onTestFinished } from 'vitest';
import { startCloud, type LocalCloud } from '../server';

// These tests provoke refusals, and the SDK would print each.
setLogLevel('silent');

export const newProject = () => `test-${randomUUID().slice(0, 13)}`;

/** A client of the real SDK that lasts as long as the test, unless it is `lasting`. */
export function connect(
  origin: string,
  projectId: string,
  { guest = false, lasting = false, token = 'owner', settings = {} as FirestoreSettings } = {},
): Firestore {
  const app = initializeApp({ projectId, apiKey: projectId, appId: 'till' }, randomUUID());
  const db = initializeFirestore(app, settings);
  const { hostname, port } = new URL(origin);
  connectFirestoreEmulator(db, hostname, Number(port), guest ? {} : { mockUserToken: token });
  if (!lasting) onTestFinished(() => terminate(db).then(() => deleteApp(app)));
  return db;
}

let shared: Promise<LocalCloud> | undefined;

/** A cloud that asks for no indexes, since these tests run queries that the app never will. No trigger changes what they store. */
export const plainCloud = () =>
  (shared ??= startCloud({ indexes: false, ownerToken: true, backend: { functions: {}, triggers: {}, jobs: {} } }));

/** Makes clients of one empty project. `CLOUD_ADDRESS`, such as http://127.0.0.1:8080, points them at another server. */
export async function emptyProject() {
  const origin = process.env['CLOUD_ADDRESS'] ?? (await plainCloud()).origin;
  const project = newProject();
  return (settings?: FirestoreSettings) => connect(origin, project, { settings });
}

/** Collects what a live query is told by the server. */
export function follow(query: Query) {
  const seen = { results: [] as Record<string, DocumentData>[], ids: undefined as string[] | undefined, failure: '' };
  const stop = onSnapshot(
    query,
    { includeMetadataChanges: true },
    {
      next: ({ docs, metadata }) => {
        if (metadata.fromCache) return;
        seen.results.push(Object.fromEntries(docs.map(document => [document.id, document.data()])));
        seen.ids = docs.map(({ id }) => id);
      },
      error: ({ code }) => (seen.failure = code),
    },
  );
  return Object.assign(seen, { stop });
}

/** The same numbers from 0 up to `below` in every run. */
export function dice(seed: number) {
  return (below: number) => (seed = (seed * 48271) % 2147483647) % below;
}
