import { MessageChannel, type MessagePort, receiveMessageOnPort, Worker } from 'node:worker_threads';
import { Documents } from '../../firestore/documents';
import type { Query } from '../../firestore/query';
import type { Store } from '../../firestore/store';
import type { Fields } from '../../firestore/wire';

const host = process.env['FIRESTORE_EMULATOR_HOST'];
/** Set while `npm run test:hosted` runs. */
export const emulatorAddress = host ? `http://${host}` : undefined;

/** The emulator checks no signature, and takes only tokens that have none. */
export const unsigned = (token: string) => `${Buffer.from('{"alg":"none","typ":"JWT"}').toString('base64url')}.${token.split('.')[1]}.`;

const PATIENCE_MS = 60_000;

const COURIER = `
const { port, answered } = process.getBuiltinModule('node:worker_threads').workerData;
port.on('message', async ({ address, method, body }) => {
  const answer = await fetch(address, { method, headers: { authorization: 'Bearer owner' }, body })
    .then(async response => ({ ok: response.ok, text: await response.text() }))
    .catch(error => ({ ok: false, text: String(error) }));
  port.postMessage(answer);
  Atomics.store(answered, 0, 1);
  Atomics.notify(answered, 0);
});`;

const answered = new Int32Array(new SharedArrayBuffer(4));
let courier: MessagePort | undefined;

function startCourier() {
  const { port1, port2: port } = new MessageChannel();
  new Worker(COURIER, { eval: true, execArgv: [], workerData: { port, answered }, transferList: [port] }).unref();
  return port1;
}

/** Tests prepare and inspect documents without awaiting, so this thread stands still while another asks the emulator. */
function ask<Answer>(path: string, body?: object, method = 'POST'): Answer {
  courier ??= startCourier();
  Atomics.store(answered, 0, 0);
  courier.postMessage({ address: emulatorAddress + path, method, body: JSON.stringify(body) });
  Atomics.wait(answered, 0, 0, PATIENCE_MS);
  const { ok, text } = receiveMessageOnPort(courier)?.message ?? { text: 'It does not answer.' };
  if (!ok) throw new Error(`The emulator failed: ${text}`);
  return JSON.parse(text);
}

const rootOf = (project: string) => `projects/${project}/databases/(default)/documents`;

interface Found {
  name: string;
  fields?: Fields;
}

/** A project's documents in the emulator, as tests know those of the local cloud. */
export function emulatedDocuments(project: string, onCommit?: (time: string) => void): Documents {
  const root = rootOf(project);
  const stored = (found?: Found) => (found ? [{ path: found.name.slice(root.length + 1), fields: found.fields ?? {} }] : []);
  const store = {
    root,
    get: (path: string) => stored(ask<{ found?: Found }[]>(`/v1/${root}:batchGet`, { documents: [`${root}/${path}`] })[0].found)[0],
    run: ({ parent, structured }: Query) =>
      ask<{ document?: Found }[]>(`/v1/${root}${parent && `/${parent}`}:runQuery`, { structuredQuery: structured }).flatMap(
        ({ document }) => stored(document),
      ),
  };
  return new (class extends Documents {
    protected override commit(writes: object[]) {
      const { commitTime } = ask<{ commitTime: string }>(`/v1/${root}:commit`, { writes });
      onCommit?.(commitTime);
    }
  })(store as Store);
}

export const emptyEmulated = (project: string) => ask(`/emulator/v1/${rootOf(project)}`, undefined, 'DELETE');
