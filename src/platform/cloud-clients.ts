import { type FirebaseApp, initializeApp } from 'firebase/app';
import {
  type Auth,
  browserLocalPersistence,
  connectAuthEmulator,
  indexedDBLocalPersistence,
  initializeAuth,
  onAuthStateChanged,
} from 'firebase/auth';
import {
  clearIndexedDbPersistence,
  type Firestore,
  type FirestoreSettings,
  initializeFirestore,
  persistentLocalCache,
  persistentMultipleTabManager,
} from 'firebase/firestore';
import { CacheUsers } from './cache-users';
import { type Environment, environment } from './environment';
import { runsInShell } from './shell/shell-kind';

const STAFF_DEVICE = 'servora.staffDevice';

/** From its next start on, this browser keeps what it has read and what it could not yet send, as the shell always does. */
export function rememberStaffDevice() {
  try {
    globalThis.localStorage?.setItem(STAFF_DEVICE, 'true');
  } catch (error) {
    console.warn('This browser keeps nothing for the time without a network.', error);
  }
}

function keepsDataOffline() {
  try {
    return runsInShell() || localStorage.getItem(STAFF_DEVICE) !== null;
  } catch {
    // A browser that is set to block site data throws at the very look.
    return false;
  }
}

let ofThisDevice: CloudClients | undefined;

export const clientsOfThisDevice = () => (ofThisDevice ??= new CloudClients(environment, { persistent: keepsDataOffline() }));

/** The SDK's clients of both projects. They know nothing of Angular, which a phone fetches while they connect. */
export class CloudClients {
  readonly app: FirebaseApp;
  readonly auth: Auth;
  /** The cache has to be chosen now: once a query has run, the SDK refuses to change it. */
  private readonly persistent: boolean;
  private mainDatabase?: Firestore;
  /** Only a lasting cache has them; the other kind forgets a document as soon as no screen follows it. */
  readonly cacheUsers?: CacheUsers;

  constructor(
    readonly settings: Environment,
    options: { persistent?: boolean; name?: string } = {},
  ) {
    this.persistent = options.persistent ?? false;
    this.app = initializeApp(settings.servora, options.name);
    this.auth = initializeAuth(
      this.app,
      typeof window === 'undefined' ? {} : { persistence: [indexedDBLocalPersistence, browserLocalPersistence] },
    );
    if (settings.cloudOrigin) connectAuthEmulator(this.auth, settings.cloudOrigin, { disableWarnings: true });
    if (!this.persistent) return;
    const users = (this.cacheUsers = new CacheUsers(localStorage));
    onAuthStateChanged(this.auth, user => user && users.enter(user.uid));
    users.onEmptiedByOtherTab(() => location.reload());
  }

  /** The browser has become a staff device in this run, whose unsent writes would still end with the page. */
  get needsRestart() {
    return !this.persistent && keepsDataOffline();
  }

  /** Where a client of the SDK is pointed to, unless it talks to the hosted services. */
  get address(): { host: string; port: number; ssl: boolean } | undefined {
    if (!this.settings.cloudOrigin) return undefined;
    const { hostname, port, protocol } = new URL(this.settings.cloudOrigin);
    const ssl = protocol === 'https:';
    return { host: hostname, port: Number(port) || (ssl ? 443 : 80), ssl };
  }

  openMainDatabase() {
    return (this.mainDatabase ??= this.openMain());
  }

  private openMain() {
    const client = this.openDatabase(this.app, {
      ignoreUndefinedProperties: true,
      ...(this.persistent && { localCache: persistentLocalCache({ tabManager: persistentMultipleTabManager() }) }),
    });
    // The client works in order, so its first read waits for this.
    if (this.cacheUsers?.haveAllLeft) {
      clearIndexedDbPersistence(client).then(
        () => this.cacheUsers?.noteEmptied(),
        error => console.warn('The cache keeps what it held until the next start.', error),
      );
    }
    return client;
  }

  openSupportDatabase() {
    return this.openDatabase(initializeApp(this.settings.servoraSupport, `${this.settings.supportInstanceName}-${this.app.name}`), {});
  }

  private openDatabase(app: FirebaseApp, settings: FirestoreSettings) {
    const address = this.address;
    return initializeFirestore(app, { ...settings, ...(address && { host: `${address.host}:${address.port}`, ssl: address.ssl }) });
  }
}
