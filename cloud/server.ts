import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { Accounts } from './auth/accounts';
import { identifyBy } from './auth/identify';
import { phoneCodeService, signInService } from './auth/service';
import { boundIdleConnections } from './connections';
import { controlService, controlSignpost } from './control/service';
import { Switches } from './control/switches';
import { openDisk, watchRoom } from './disk';
import { Firestore } from './firestore/firestore';
import { backend } from './functions';
import { worksForApprovedShop } from './functions/access';
import { callerAddress, type Service, type UpgradeService } from './http';
import { Limits, Uses } from './limits';
import { networkOrigin } from './network-address';
import { Outbox } from './outbox';
import { PaperPrinter } from './printers/paper-printer';
import { type MayPrint, PrinterRelay } from './printers/relay';
import { serving } from './projects';
import { Push } from './push/push';
import { pushStream, topicService } from './push/service';
import { realServices } from './real-services';
import { route } from './router';
import { loadFileGuard, loadGuard } from './rules';
import { Carrier } from './runner/carrier';
import { localOutside } from './runner/outside';
import { Runner } from './runner/runner';
import { FunctionService } from './runner/service';
import { Terminals } from './runner/terminals';
import { Workplaces } from './sender';
import { settings } from './settings';
import { Files } from './storage/files';
import { type FileAccess, StorageService } from './storage/service';
import { routeUpgrades } from './upgrades';
import { WebApp } from './web';
import { type Visit, WriteLimits } from './write-limits';

export interface CloudOptions {
  /** 0 takes any free port. */
  port?: number;
  /** The address to listen on; this machine alone unless told otherwise. */
  host?: string;
  /** The paper printer's loopback port. Without it, or when it is taken, any free one. */
  paperPort?: number;
  /** The same for the control page and the phone codes. */
  controlPort?: number;
  /** The only projects to serve; any unless told. */
  projects?: string[];
  /** For tests and the bench: on this machine, the bearer token "owner" has every right. */
  ownerToken?: boolean;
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
  /** What pages have to know of the connected vendors that take cards. */
  cardVendors?: object;
  /** Origins beside the cloud's own whose pages may use it, and under whose host names it answers. */
  origins?: string[];
}

export interface LocalCloud {
  origin: string;
  port: number;
  controlPort: number;
  controlAddress: string;
  /** How other devices on the network reach the cloud. Nothing where only this computer can. */
  networkOrigin(): Promise<string | undefined>;
  firestore: Firestore;
  runner: Runner;
  switches: Switches;
  accounts: Accounts;
  files: Files;
  outbox: Outbox;
  terminals: Terminals;
  push: Push;
  paperPrinter: PaperPrinter;
  web?: WebApp;
  close(): Promise<void>;
}

export const projectFile = (name: string) => join(import.meta.dirname, '..', name);

const LOOPBACK = '127.0.0.1';

/** How long the answers under way get when the cloud ends. */
const farewellMs = 200;

async function shutDown(server: Server) {
  const impatience = setTimeout(() => server.closeAllConnections(), farewellMs);
  await new Promise(closed => server.close(closed));
  clearTimeout(impatience);
}

/** Connections that wait to be taken. With fewer, a machine that opens thousands has new phones wait for seconds. */
const MOST_WAITING = 4096;

/** Gives the port that it got. */
async function listen(server: Server, port: number, host: string) {
  await once(server.listen(port, host, MOST_WAITING), 'listening');
  return (server.address() as AddressInfo).port;
}

export async function startCloud(options: CloudOptions = {}): Promise<LocalCloud> {
  const { port = 0, host = LOOPBACK, dataDir, rules = process.env['RULES'] || projectFile('firestore.rules'), origins = [] } = options;
  const [guard, fileGuard] = [loadGuard(rules), loadFileGuard(projectFile('storage.rules'))];
  const [documentDisk, serviceDisk] = [openDisk(dataDir, 'documents'), openDisk(dataDir, 'services')];
  const switches = new Switches();
  const limitsDisk = openDisk(dataDir, 'limits');
  const uses = new Uses(limitsDisk);
  const limits = new Map<string, Limits>();
  const limitsOf = (project: string) => {
    const change: Uses['change'] = (key, more) => uses.change(`${project}/${key}`, more);
    const known = limits.get(project) ?? new Limits(change, () => runner.now(project).getTime());
    limits.set(project, known);
    return known;
  };
  const workplaces = new Workplaces(guard);
  const hasRoom = watchRoom(dataDir);
  const writeLimits = new WriteLimits(workplaces, limitsOf, hasRoom);
  const outbox = new Outbox();
  const terminals = new Terminals();
  const accounts = new Accounts(serviceDisk);
  const files = new Files(serviceDisk, dataDir && join(dataDir, 'files'));
  const push = new Push(serviceDisk, outbox);
  const paperPrinter = new PaperPrinter();
  const web = options.webRoot ? new WebApp(options.webRoot, options.cardVendors) : undefined;
  const checkProject = serving(options.projects);
  const identify = identifyBy(accounts, checkProject, options.ownerToken ?? false);
  const carrier = new Carrier(serviceDisk, outbox);
  const runner: Runner = new Runner(options.backend ?? backend, {
    disk: serviceDisk,
    limitsOf,
    hasRoom,
    engineOf: project => firestore.project(project),
    outsideOf: project =>
      localOutside(project, { documents: () => runner.resources(project).documents, accounts, carrier, outbox, push, terminals, switches }),
  });
  const indexes = options.indexes ?? projectFile('firestore.indexes.json');
  const firestore = new Firestore({
    disk: documentDisk,
    identify,
    guard,
    workplaces,
    writeLimits,
    switches,
    indexes,
    triggers: runner,
  });
  const visitOf = (request: IncomingMessage, project: string): Visit => ({
    project,
    address: callerAddress(request),
    caller: identify(request.headers.authorization, project, request),
    now: new Date(),
    stored: firestore.lookup(project),
  });
  const fileAccess: FileAccess = (request, asked) => {
    const visit = visitOf(request, asked.bucket);
    return visit.caller.kind === 'owner' || fileGuard.may(visit, asked);
  };

  const services: Service[] = [
    firestore,
    signInService(accounts, limitsOf, checkProject, () => realServices().sms),
    new StorageService(
      files,
      fileAccess,
      (request, bucket, { metadata }, size) => writeLimits.countPicture(visitOf(request, bucket), metadata?.['shopkey'], size),
      switches,
    ),
    topicService(push, identify, runner),
    controlSignpost(() => cloud),
    new FunctionService(runner, {
      identify,
      senderOf: (request, project) => workplaces.senderOf(visitOf(request, project), callerAddress(request)),
      switches,
      origins,
      networkOrigin: () => cloud.networkOrigin(),
    }),
    ...(web ? [web] : []),
  ];
  const mayPrint: MayPrint = (authorization, project, request) =>
    worksForApprovedShop({ caller: identify(authorization, project, request), documents: runner.resources(project).documents });
  const relay = new PrinterRelay(paperPrinter, mayPrint, () => [cloud.port, cloud.controlPort], origins.length > 0);
  const upgrades: UpgradeService[] = [pushStream(push), relay];

  // Idle connections outlast the minute for which a browser keeps them.
  const server = createServer({ keepAliveTimeout: 75_000 }, route(services, origins));
  boundIdleConnections(server);
  const endWebSockets = routeUpgrades(server, upgrades, origins);
  // A listener of its own, because behind a proxy every request to the other one comes from this machine.
  const control = createServer(route([controlService(() => cloud), phoneCodeService(accounts)], []));
  const controlPort = await listen(control, options.controlPort ?? 0, LOOPBACK).catch(() => listen(control, 0, LOOPBACK));
  await paperPrinter.switchOn(options.paperPort);
  const ownPort = await listen(server, port, host).catch(async error => {
    await Promise.all([shutDown(control), paperPrinter.switchOff()]);
    throw error;
  });
  // A full disk refuses this, and must not keep the cloud from starting.
  void runner.track('The repetition of triggers', firestore.resumeTriggers());
  runner.keepSchedule(settings.project);

  const cloud: LocalCloud = {
    origin: `http://${LOOPBACK}:${ownPort}`,
    port: ownPort,
    controlPort,
    controlAddress: `http://localhost:${controlPort}/control`,
    networkOrigin: () => networkOrigin(server.address() as AddressInfo),
    firestore,
    runner,
    switches,
    accounts,
    files,
    outbox,
    terminals,
    push,
    paperPrinter,
    web,
    async close() {
      firestore.close();
      endWebSockets();
      await Promise.all([shutDown(server), shutDown(control), paperPrinter.switchOff()]);
      await runner.close();
      documentDisk.close();
      serviceDisk.close();
      limitsDisk.close();
    },
  };
  return cloud;
}
