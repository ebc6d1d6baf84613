import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { Identify } from './caller';
import { Switches } from './control/switches';
import { openDisk } from './disk';
import { Firestore } from './firestore/firestore';
import { isLoopback, type Service } from './http';
import { route } from './router';
import { loadGuard } from './rules';

export interface CloudOptions {
  /** 0 takes any free port. */
  port?: number;
  /** The address to listen on; this machine alone unless told otherwise. */
  host?: string;
  /** Without a folder all data live in memory. */
  dataDir?: string;
  /** The path of the access rules. */
  rules?: string;
  /** The folder of the built app. */
  webRoot?: string;
  /** Origins beside the cloud's own whose pages may use it. */
  origins?: string[];
}

export interface LocalCloud {
  origin: string;
  port: number;
  firestore: Firestore;
  switches: Switches;
  close(): Promise<void>;
}

const projectFile = (name: string) => join(import.meta.dirname, '..', name);

/** How long the answers under way get when the cloud ends. */
const farewellMs = 200;

async function shutDown(server: Server) {
  const impatience = setTimeout(() => server.closeAllConnections(), farewellMs);
  await new Promise(closed => server.close(closed));
  clearTimeout(impatience);
}

export async function startCloud(options: CloudOptions = {}): Promise<LocalCloud> {
  const { port = 0, host = '127.0.0.1', dataDir, rules = process.env['RULES'] || projectFile('firestore.rules'), origins = [] } = options;
  const switches = new Switches();
  const identify: Identify = (authorization, _project, request) => ({
    kind: authorization === 'Bearer owner' && isLoopback(request) ? 'owner' : 'guest',
  });
  const guard = loadGuard(rules);
  const disk = openDisk(dataDir, 'documents');
  const firestore = new Firestore({ disk, identify, guard, switches });
  const services: Service[] = [firestore];

  // Idle connections outlast the minute for which a browser keeps them.
  const server = createServer({ keepAliveTimeout: 75_000 }, route(services, origins));
  await once(server.listen(port, host), 'listening');
  const address = server.address() as AddressInfo;

  return {
    origin: `http://127.0.0.1:${address.port}`,
    port: address.port,
    firestore,
    switches,
    async close() {
      firestore.close();
      await shutDown(server);
      disk.close();
    },
  };
}
