/*
 * Runs cloud/main.ts as a child process and talks to it over HTTP and the Firebase client, so that
 * settings, seeding, greeting and shutdown are tried together. Each of these tests calls start
 * with a data folder and reads the port from the printed greeting. A folder handed to a second
 * start carries the state from one process to the next. The last test starts no process and calls
 * the data-folder functions directly.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { getDownloadURL, ref, uploadString } from 'firebase/storage';
import { signInWithEmailAndPassword } from 'firebase/auth';
import { expect, it, onTestFinished } from 'vitest';
import { beginIfNew, markFinished } from './data-folder';
import { signIns } from './seed';
import { projectFile } from './server';
import { device, send, temporaryFolder } from './services.fixture';
import { projects, settings } from './settings';

/**
 * Resolves with the first output on stdout, which is the whole greeting because main.ts logs it in
 * one call after the cloud is up. PORT 0 lets the system choose a free port, so that several
 * clouds can run side by side.
 */
async function start(DATA: string, more: NodeJS.ProcessEnv = {}) {
  const child = spawn(process.execPath, ['--import', 'tsx', 'cloud/main.ts'], {
    cwd: projectFile('.'),
    env: { ...process.env, PORT: '0', DATA, ...more },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // SIGKILL also ends a child that hangs while closing, so a failed test leaves no process behind.
  onTestFinished(() => void child.kill('SIGKILL'));
  // This also rejects when a test ends the child later; the race below has handled the promise by
  // then, so no unhandled rejection follows.
  const failed = once(child, 'exit').then(() => Promise.reject(new Error('The cloud did not start.')));
  const printed = String(await Promise.race([once(child.stdout, 'data'), failed]));
  // The greeting's first line holds nothing but the localhost address. The anchors pass over the
  // network line, which has words after its port.
  const port = Number(/^http:\/\/localhost:(\d+)$/m.exec(printed)?.[1]);
  // Gives the exit code, or null when the signal itself ended the process.
  const end = async (signal: NodeJS.Signals) => child.kill(signal) && ((await once(child, 'exit'))[0] as number | null);
  return { port, origin: `http://127.0.0.1:${port}`, printed, end };
}

it('keeps accounts, sign-ins, files and topics when it is killed, and ends in order when asked', { timeout: 60_000 }, async () => {
  const { project, region } = settings;
  const folder = temporaryFolder();
  const first = await start(folder);
  const [{ email, password }] = signIns;
  expect(first.printed).toContain(email);
  const { storage, signUp } = device(first, project);
  const user = await signUp('ann');
  const headers = { authorization: `Bearer ${await user.getIdToken()}` };
  await uploadString(ref(storage, 'menu/tea.png'), 'tea', 'raw', { contentType: 'image/png', customMetadata: { uid: user.uid } });
  // Only the path and query are kept, since the second cloud listens on another port.
  const address = (await getDownloadURL(ref(storage, 'menu/tea.png'))).slice(first.origin.length);
  await send(first.port, `/push/${project}/topics`, { headers, body: { token: 'phone', topic: user.uid, subscribed: true } });
  // No closing code runs on SIGKILL, so whatever the second cloud finds was stored while the first
  // was still serving.
  await first.end('SIGKILL');

  // The password is the public one here too, but without HOST only this computer can connect.
  expect(first.printed).not.toContain('WARNING');
  // The administrator's password is still the one that everybody can read up.
  const second = await start(folder, { HOST: '127.0.0.1', SEED_PASSWORD: 'too late' });
  // HOST is set now, and SEED_PASSWORD came too late: accounts are seeded only while the folder is
  // new. The sign-in below with the first password shows the same.
  expect(second.printed).toContain('WARNING');
  const { auth } = device(second, project);
  await signInWithEmailAndPassword(auth, email, password);
  expect((await signInWithEmailAndPassword(auth, 'ann@example.com', 'secret-1')).user.uid).toBe(user.uid);
  // The refresh token was issued by the killed process, so it has to outlive that process.
  const renewed = await send(second.port, `/securetoken.googleapis.com/v1/token?key=${project}`, {
    body: `refresh_token=${user.refreshToken}`,
  });
  expect(renewed.json()).toMatchObject({ user_id: user.uid });
  expect((await send(second.port, address)).text).toBe('tea');
  expect((await send(second.port, `/${project}/${region}/getNotiToken?fcmToken=phone`, { headers })).text).toContain(user.uid);
  // 0 comes from the SIGTERM handler, which exits only after the cloud has closed; a child killed
  // by the signal would give null.
  expect(await second.end('SIGTERM')).toBe(0);
});

it(
  'has no token with every right, serves its own projects only, and names its control page and its address for others',
  { timeout: 60_000 },
  async () => {
    // The trailing slash is deliberate: the origin is expected without it at the end of this test.
    const { port, printed } = await start(temporaryFolder(), { WEB_ORIGIN: 'https://order.example.com/' });
    const read = async (project: string, headers = {}) => {
      const database = `projects/${project}/databases/(default)/documents`;
      return (await send(port, `/v1/${database}:batchGet`, { headers, body: { documents: [`${database}/news/a`] } })).status;
    };
    expect(await read(settings.project, { authorization: 'Bearer owner' })).toBe(401);
    // Without a token the news can be read in both own projects, while an unknown project is not
    // found.
    expect(await Promise.all([...projects, 'other'].map(project => read(project)))).toEqual([200, 200, 404]);
    const body = { email: 'ann@example.com', password: 'secret-1' };
    expect((await send(port, '/identitytoolkit.googleapis.com/v1/accounts:signUp?key=other', { body })).status).toBe(404);
    expect(printed).toContain((await send(port, '/control')).headers.location);

    const path = `/${settings.project}/${settings.region}/getWebOrigin`;
    const told = await send(port, path, { headers: { host: 'order.example.com' } });
    expect(told.json(), 'whoever opens a printed code is let in').toEqual({ origin: 'https://order.example.com', isChosen: true });
  },
);

it("opens without example shops, and then with a password of one's own", { timeout: 60_000 }, async () => {
  const folder = temporaryFolder();
  // This start fails after the folder was begun but before it was marked finished, so the next
  // start in the same folder still counts as new and seeds it.
  await expect(start(folder, { EXAMPLES: 'off' })).rejects.toThrow();
  const cloud = await start(folder, { EXAMPLES: 'off', SEED_PASSWORD: 'long-enough', HOST: '127.0.0.1' });
  expect(cloud.printed).toMatch(/developer@example\.com/);
  // HOST is set, yet there is no warning, because the password is not the example one. Nor may the
  // greeting show the chosen password.
  expect(cloud.printed).not.toMatch(/owner@|WARNING|long-enough/);

  const { project } = settings;
  const { user } = await signInWithEmailAndPassword(device(cloud, project).auth, 'developer@example.com', 'long-enough');
  const headers = { authorization: `Bearer ${await user.getIdToken()}` };
  const database = `projects/${project}/databases/(default)/documents`;
  const documents = ['list/wattle', 'user/owner', 'user/developer'].map(path => `${database}/${path}`);
  const answers = (await send(cloud.port, `/v1/${database}:batchGet`, { headers, body: { documents } })).json<object[]>();
  // The answer covers missing documents too; of the three, only the developer's may be found.
  expect(answers.filter(answer => 'found' in answer)).toMatchObject([{ found: { name: documents[2] } }]);
});

// The child exits before it prints to stdout, so start rejects with its own message; the child's
// reason goes to stderr.
it('does not open with half a service', () =>
  expect(start(temporaryFolder(), { SMS_SERVER: 'https://sms.example.com' })).rejects.toThrow('did not start'));

it('begins again after an interrupted first start, but never after a finished one', () => {
  const folder = temporaryFolder();
  const has = (name: string) => existsSync(join(folder, name));
  expect(beginIfNew(folder)).toBe(true);
  for (const name of ['documents.sqlite', 'notes.txt']) writeFileSync(join(folder, name), '');
  // The array is evaluated from left to right, so the files are looked up after beginIfNew has
  // cleared the half-made database and left the foreign file alone.
  expect([beginIfNew(folder), has('documents.sqlite'), has('notes.txt')]).toEqual([true, false, true]);

  writeFileSync(join(folder, 'documents.sqlite'), '');
  markFinished(folder);
  expect([beginIfNew(folder), has('documents.sqlite')]).toEqual([false, true]);
});
