/*
 * Lets tests use a running cloud as its clients do, by bare HTTP requests or through the Firebase
 * SDK. A test usually starts with a project of its own, filled with documents, and from there
 * calls functions as any uid or opens devices that sign in for themselves. Folders, SDK apps and
 * the check for missing indexes are tied to the end of the current test, so these helpers have to
 * be called while one runs.
 */
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { type IncomingHttpHeaders, type IncomingMessage, request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { deleteApp, initializeApp } from 'firebase/app';
import { connectAuthEmulator, createUserWithEmailAndPassword, initializeAuth } from 'firebase/auth';
import { connectFunctionsEmulator, getFunctions, httpsCallable } from 'firebase/functions';
import { connectStorageEmulator, getStorage } from 'firebase/storage';
import { expect, onTestFinished } from 'vitest';
import { DeliveryStatus } from '#records';
import { newProject } from './firestore/sdk.fixture';
import type { LocalCloud } from './server';
import { settings } from './settings';
import { testCloud } from './testing';

export function temporaryFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
  // With `force`, a folder that the test has already removed is no error. The retries help where a
  // file in it is still busy for a moment.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 3 }));
  return folder;
}

/**
 * Without a body the method is GET, with one it is POST, unless named. An object that is no Buffer
 * goes out as JSON, but no content type is added for it.
 */
export interface Sending {
  method?: string;
  headers?: IncomingHttpHeaders;
  body?: string | Buffer | object;
}

/** A request exactly as given: `fetch` would tidy the path, set the host and unpack the answer. */
export async function send(port: number, path: string, { body, method = body === undefined ? 'GET' : 'POST', headers }: Sending = {}) {
  // Settles as soon as the headers are in, whatever the status, so a test can look at refusals.
  // Only a failed connection rejects. Without a shared agent, each request has a connection of its
  // own.
  const response = await new Promise<IncomingMessage>((answered, failed) =>
    request({ host: '127.0.0.1', port, path, method, headers, agent: false }, answered)
      .on('error', failed)
      .end(typeof body === 'object' && !Buffer.isBuffer(body) ? JSON.stringify(body) : body),
  );
  const bytes = await buffer(response);
  const text = bytes.toString();
  // Parsed only on demand, so that an answer that is not JSON can still be read as text or bytes.
  return { status: response.statusCode, headers: response.headers, bytes, text, json: <T>() => JSON.parse(text) as T };
}

/** The SDK's clients for sign-in, files and callables, as one device holds them. */
export function device({ origin, port }: Pick<LocalCloud, 'origin' | 'port'>, project: string) {
  // The random name keeps apps apart: two devices in one project can have different users signed
  // in at once.
  const app = initializeApp({ projectId: project, apiKey: project, storageBucket: project }, randomUUID());
  onTestFinished(() => deleteApp(app));
  const auth = initializeAuth(app);
  // Has to come before any other use of `auth`, or the SDK refuses to change the address.
  connectAuthEmulator(auth, origin, { disableWarnings: true });
  const storage = getStorage(app);
  connectStorageEmulator(storage, '127.0.0.1', port);
  const functions = getFunctions(app, settings.region);
  connectFunctionsEmulator(functions, '127.0.0.1', port);
  return {
    auth,
    storage,
    call: async (name: string, data: object = {}) => (await httpsCallable(functions, name)(data)).data,
    // Leaves the device signed in as the new user, so what it calls afterwards goes out under that
    // name.
    signUp: async (name: string) => (await createUserWithEmailAndPassword(auth, `${name}@example.com`, 'secret-1')).user,
  };
}

/** A project of its own in the shared cloud. Where a uid is asked for, "guest" is nobody. */
export async function projectWith(prepared: Record<string, object> = {}) {
  const cloud = await testCloud();
  onTestFinished(() => expect(cloud.firestore.missingIndexes.take(), 'queries that firestore.indexes.json has no entry for').toEqual([]));
  const project = newProject();
  const documents = cloud.firestore.project(project);
  for (const [path, data] of Object.entries(prepared)) documents.set(path, data);
  // The documents just set may have started triggers. Waiting for them keeps their writes from
  // mixing with what the test does next.
  await cloud.runner.idle();
  // Makes the token directly, so a test can act as any uid without signing in on a device.
  const headersOf = (uid: string) => (uid === 'guest' ? {} : { authorization: `Bearer ${cloud.accounts.idToken(project, uid)}` });
  const functionPath = (name: string) => `/${project}/${settings.region}/${name}`;
  return {
    cloud,
    project,
    documents,
    headersOf,
    functionPath,
    newDevice: () => device(cloud, project),
    get: (uid: string, name: string, query: Record<string, string> = {}) =>
      send(cloud.port, `${functionPath(name)}?${new URLSearchParams(query)}`, { headers: headersOf(uid) }),
    post: (uid: string, name: string, body: object) => send(cloud.port, functionPath(name), { headers: headersOf(uid), body }),
  };
}

/** An approved shop and one that is not, their people, a customer of both with a delivery under way from the first, and somebody who claims to belong. */
export const twoShops = {
  'list/cafe': { name: 'Cafe', uid: 'olive', members: ['olive', 'sam'], status: 6, POS_options: { QRcallattendant: true } },
  'list/rival': { uid: 'rita', members: ['rita'], status: 0 },
  'user/rita': { shopkey: 'rival' },
  'user/sam': { shopkey: 'cafe' },
  'user/mallory': { shopkey: 'cafe', shopowner: 'owner' },
  'user/ada': { admin: true },
  'user/cleo': {},
  'order/first': { orderinfo: { uid: 'cleo', orderdate: new Date() }, detail: { shopkey: 'cafe' } },
  'order/second': { orderinfo: { uid: 'cleo' }, detail: { shopkey: 'rival' } },
  'delivery/first': { customer: { uid: 'cleo', contact: null }, delivery: { uid: 'dan' }, status: DeliveryStatus.onTheWay },
};
