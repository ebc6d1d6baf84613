import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { Accounts } from './auth/accounts';
import { identifyBy } from './auth/identify';
import { phoneCodeService, signInService } from './auth/service';
import { controlService } from './control/service';
import { Switches } from './control/switches';
import { openDisk } from './disk';
import { Firestore } from './firestore/firestore';
import { backend } from './functions';
import type { Service, UpgradeService } from './http';
import { Limits } from './limits';
import { Outbox } from './outbox';
import { PaperPrinter } from './printers/paper-printer';
import { PrinterRelay } from './printers/relay';
import { Push } from './push/push';
import { pushStream, topicService } from './push/service';
import { route } from './router';
import { loadFileGuard, loadGuard } from './rules';
import { localOutside } from './runner/outside';
import { Runner } from './runner/runner';
import { FunctionService } from './runner/service';
import { settings } from './settings';
import { Files } from './storage/files';
import { type FileAccess, StorageService } from './storage/service';
import { routeUpgrades } from './upgrades';
import { WebApp } from './web';

export interface CloudOptions {
  /** 0 takes any free port. */
  port?: number;
  /** The address to listen on; this machine alone unless told otherwise. */
  host?: string;
  /** The paper printer's loopback port. Without it, or when it is taken, any free one. */
  paperPort?: number;
  /** Without a folder all data live in memory. */
  dataDir?: string;
  /** The path of the access rules. */
  rules?: string;
  /** The path of the index file, or false to take any query without a word. */
  indexes?: string | false;
  /** Functions, triggers and jobs in place of the system's own. */
  backend?: typeof backend;
  /** The folder of the built app. */
  webRoot?: string;
  /** Origins beside the cloud's own whose pages may use it. */
  origins?: string[];
}

export interface LocalCloud {
  origin: string;
  port: number;
  firestore: Firestore;
  runner: Runner;
  switches: Switches;
  accounts: Accounts;
  files: Files;
  outbox: Outbox;
  push: Push;
  paperPrinter: PaperPrinter;
  web?: WebApp;
  close(): Promise<void>;
}

export const projectFile = (name: string) => join(import.meta.dirname, '..', name);

/** How long the answers under way get when the cloud ends. */
const farewellMs = 200;

async function shutDown(server: Server) {
  const impatience = setTimeout(() => server.closeAllConnections(), farewellMs);
  await new Promise(closed => server.close(closed));
  clearTimeout(impatience);
}

export async function startCloud(options: CloudOptions = {}): Promise<LocalCloud> {
  const { port = 0, host = '127.0.0.1', dataDir, rules = process.env['RULES'] || projectFile('firestore.rules'), origins = [] } = options;
  const [guard, fileGuard] = [loadGuard(rules), loadFileGuard(projectFile('storage.rules'))];
  const [documentDisk, serviceDisk] = [openDisk(dataDir, 'documents'), openDisk(dataDir, 'services')];
  const switches = new Switches();
  const limits = new Limits();
  const outbox = new Outbox();
  const accounts = new Accounts(serviceDisk);
  const files = new Files(serviceDisk, dataDir && join(dataDir, 'files'));
  const push = new Push(serviceDisk, outbox);
  const paperPrinter = new PaperPrinter();
  const web = options.webRoot ? new WebApp(options.webRoot) : undefined;
  const identify = identifyBy(accounts);
  const runner: Runner = new Runner(options.backend ?? backend, {
    disk: serviceDisk,
    limits,
    engineOf: project => firestore.project(project),
    outsideOf: project => localOutside(project, { outbox, push }),
  });
  const indexes = options.indexes ?? projectFile('firestore.indexes.json');
  const firestore = new Firestore({
    disk: documentDisk,
    identify,
    guard,
    switches,
    indexes,
    onCommit: (project, changes) => runner.startTriggers(project, changes),
  });
  const fileAccess: FileAccess = (request, asked) => {
    const caller = identify(request.headers.authorization, asked.bucket, request);
    return caller.kind === 'owner' || fileGuard.may({ caller, now: new Date(), stored: firestore.lookup(asked.bucket) }, asked);
  };

  const services: Service[] = [
    firestore,
    signInService(accounts, limits),
    phoneCodeService(accounts),
    new StorageService(files, fileAccess, switches),
    topicService(push, identify, project => runner.resources(project).documents),
    controlService(() => cloud),
    new FunctionService(runner, { identify, switches }),
    ...(web ? [web] : []),
  ];
  const upgrades: UpgradeService[] = [pushStream(push), new PrinterRelay(paperPrinter)];

  // Idle connections outlast the minute for which a browser keeps them.
  const server = createServer({ keepAliveTimeout: 75_000 }, route(services, origins));
  const endWebSockets = routeUpgrades(server, upgrades, origins);
  await once(server.listen(port, host), 'listening');
  await paperPrinter.switchOn(options.paperPort);
  runner.keepSchedule(settings.project);
  const address = server.address() as AddressInfo;

  const cloud: LocalCloud = {
    origin: `http://127.0.0.1:${address.port}`,
    port: address.port,
    firestore,
    runner,
    switches,
    accounts,
    files,
    outbox,
    push,
    paperPrinter,
    web,
    async close() {
      firestore.close();
      endWebSockets();
      await Promise.all([shutDown(server), paperPrinter.switchOff()]);
      await runner.close();
      documentDisk.close();
      serviceDisk.close();
    },
  };
  return cloud;
}
