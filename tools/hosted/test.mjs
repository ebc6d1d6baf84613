// npm run test:hosted: starts the vendor's Firestore emulator, and runs the access table and the functions' tests against it.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { createServer } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { root } from '../ready.mjs';

const EMULATOR = 'com.google.cloud.datastore.emulator.firestore.CloudFirestore';

function fail(why) {
  console.error(why);
  process.exit(1);
}

async function freePort() {
  const probe = createServer();
  await once(probe.listen(0, '127.0.0.1'), 'listening');
  const { port } = probe.address();
  await once(probe.close(), 'close');
  return port;
}

/** Gives its host and port once it answers. It ends with this process. */
async function startEmulator(jar) {
  const port = await freePort();
  const options = ['--host=127.0.0.1', `--port=${port}`, '--rules=firestore.rules'];
  const emulator = spawn('java', ['-cp', jar, EMULATOR, 'start', ...options], { cwd: root, stdio: ['ignore', 'ignore', 'pipe'] });
  let said = '';
  emulator.stderr.on('data', chunk => (said = (said + chunk).slice(-3000)));
  emulator.on('error', error => fail(`The emulator needs Java: ${error.message}`)).on('exit', () => fail(`The emulator ended.\n${said}`));
  process.on('exit', () => emulator.kill('SIGKILL'));
  while (!(await fetch(`http://127.0.0.1:${port}`).catch(() => undefined))) await pause(200);
  return `127.0.0.1:${port}`;
}

const jar = process.env.FIRESTORE_EMULATOR_JAR;
if (!jar || !existsSync(jar)) fail('Set FIRESTORE_EMULATOR_JAR to the path of cloud-firestore-emulator.jar.');
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => process.exit(1));

// The emulator needs no credentials, so the SDK is not to look for the machine's.
const env = { ...process.env, METADATA_SERVER_DETECTION: 'none', FIRESTORE_EMULATOR_HOST: await startEmulator(jar) };
const vitest = ['node_modules/vitest/vitest.mjs', 'run', '-c', 'tools/hosted/vitest.config.mts', ...process.argv.slice(2)];
const [code] = await once(spawn(process.execPath, vitest, { cwd: root, env, stdio: 'inherit' }), 'exit');
process.exit(code ?? 1);
