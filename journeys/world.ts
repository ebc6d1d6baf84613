import { join } from 'node:path';
import type { Browser, BrowserContext, BrowserContextOptions, Page } from 'playwright-core';
import { seed, signIns } from '../cloud/seed';
import { type CloudOptions, type LocalCloud, startCloud } from '../cloud/server';
import { browser as findChromium, root } from '../tools/ready.mjs';

export const PROJECT = 'servora';

/** No name but this machine's can be looked up, so no journey ever reaches the internet. */
const ONLY_THIS_MACHINE = '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE localhost, EXCLUDE *.localhost, EXCLUDE 127.0.0.1';

/** Chromium draws its own address bar as web pages in every profile, seen or not, which costs a third of a journey's processor time. */
const OWN_PAGES = 'WebUIOmniboxPopup,WebUIOmniboxAimPopup,WebUIOmniboxFullPopup,InitialWebUI,WebUIReloadButton,PreloadTopChromeWebUI';
/** A process that is started for a page which never comes. */
const SPARE = 'SpareRendererForSitePerProcess';
/** A second list of features takes the place of the driver's, so these of its list are named again. */
const DRIVERS_OWN = [
  'AvoidUnnecessaryBeforeUnloadCheckSync,DestroyProfileOnBrowserClose,HttpsUpgrades,HttpsFirstBalancedModeAutoEnable,LensOverlay',
  'MediaRouter,PaintHolding,ThirdPartyStoragePartitioning,AvoidCorsURLLoaderRestartOnRedirect,OptimizationHints',
  'NetworkTimeServiceQuerying,AimEnabled,PreconnectToSearch',
].join();

export const launchOptions = () => ({
  executablePath: findChromium(),
  args: ['--disable-background-networking', '--disable-quic', `--disable-features=${OWN_PAGES},${SPARE},${DRIVERS_OWN}`, ONLY_THIS_MACHINE],
});

/** Journeys tap faster than anybody can look at a new screen, which the app takes for double taps. So each tap says that it came a second later, and the second of a double tap that it came at once. */
export function tapUnhurriedly() {
  const { get } = Object.getOwnPropertyDescriptor(Event.prototype, 'timeStamp')!;
  const times = new WeakMap<Event, number>();
  let taps = 0;
  Object.defineProperty(MouseEvent.prototype, 'timeStamp', {
    get(this: UIEvent) {
      if (this.type !== 'click') return get!.call(this);
      if (!times.has(this)) times.set(this, this.detail === 2 ? taps * 1000 + 100 : ++taps * 1000);
      return times.get(this);
    },
  });
}

const screens = { phone: { width: 390, height: 844 }, tablet: { width: 1180, height: 820 } };

export interface Visit {
  /** Who is signed in already: a role of the seed data, or any account. Nobody unless told. */
  as?: string | { email: string; password: string };
  screen?: keyof typeof screens | { width: number; height: number };
  /** Plays the phone shell: `android`, or with more of its settings, `android&device=till-2`. */
  shell?: string;
  /** What the device's storage holds at the start. */
  stored?: Record<string, unknown>;
  /** Sets the device's clock, which `page.clock` can then run forward. On a page without it, that would take Angular's timers away. */
  time?: Date;
  /** Where the device is; in Brisbane unless told. */
  zone?: string;
  /** What the browser answers when it is asked where it is; it refuses unless told. */
  position?: { latitude: number; longitude: number };
  animated?: boolean;
  /** Taps count as fast as they are. */
  hurried?: boolean;
  /** Draws the page, instead of the world's own browser: one browser draws all its pages in turn. */
  browser?: Browser;
}

/** A seeded local cloud with the built app, and the browsers of the people who use it. */
export class World {
  /** Console errors, uncaught errors and requests to other hosts, from all browsers. */
  readonly problems: string[] = [];
  /** How new devices differ from a browser's usual settings. */
  settings: BrowserContextOptions = {};
  /** New devices show this process's time, which is not the real one. */
  setsClocks = false;
  private readonly profiles: BrowserContext[] = [];

  private constructor(
    private readonly browser: Browser,
    private readonly options: CloudOptions,
    public cloud: LocalCloud,
  ) {}

  static async start(browser: Browser, options: CloudOptions = {}) {
    const settings = { webRoot: join(root, 'dist/browser'), ...options };
    const cloud = await startCloud(settings);
    await seed(cloud, PROJECT);
    return new World(browser, { ...settings, port: cloud.port }, cloud);
  }

  /** By name, not by number: only then does each live connection get a host name of its own. */
  get address() {
    return `http://localhost:${this.cloud.port}`;
  }

  /** The stored documents, with every right. */
  get documents() {
    return this.cloud.firestore.project(PROJECT);
  }

  /** A device of its own: nothing is shared with the other browsers. */
  async profile({
    as,
    screen = 'phone',
    stored = {},
    time,
    zone = 'Australia/Brisbane',
    position,
    browser = this.browser,
  }: Visit = {}): Promise<BrowserContext> {
    const localStorage = Object.entries(stored).map(([key, value]) => ({ name: `CapacitorStorage.${key}`, value: JSON.stringify(value) }));
    if (as) localStorage.push({ name: `firebase:authUser:${PROJECT}:[DEFAULT]`, value: JSON.stringify(await this.storedSignIn(as)) });
    const profile = await browser.newContext({
      ...this.settings,
      baseURL: this.address,
      viewport: typeof screen === 'string' ? screens[screen] : screen,
      locale: 'en-AU',
      timezoneId: zone,
      permissions: ['clipboard-read', 'clipboard-write', ...(position ? ['geolocation'] : [])],
      geolocation: position,
      storageState: { cookies: [], origins: [{ origin: this.address, localStorage }] },
    });
    this.profiles.push(profile);
    profile.setDefaultTimeout(20_000);
    profile.on('weberror', failure => this.problems.push(failure.error().stack ?? failure.error().message));
    profile.on('console', message => message.type() === 'error' && this.problems.push(`${message.text()} ${message.location().url}`));
    profile.on('request', request => {
      const { protocol, hostname } = new URL(request.url());
      if (protocol.startsWith('http') && !/(^|\.)localhost$/.test(hostname)) this.problems.push(`Request to ${request.url()}`);
    });
    if (time ?? this.setsClocks) await profile.clock.install({ time: time ?? new Date() });
    return profile;
  }

  /** Opens an address of the app on a new device. */
  async open(path: string, visit: Visit = {}): Promise<Page> {
    const profile = await this.profile(visit);
    if (!visit.hurried) await profile.addInitScript(tapUnhurriedly);
    if (!visit.animated) await profile.addInitScript('window.Ionic = { config: { animated: false } }');
    const page = await profile.newPage();
    if (visit.shell) page.once('dialog', question => void question.accept());
    await page.goto(visit.shell ? `${path}${path.includes('?') ? '&' : '?'}shell=${visit.shell}` : path);
    return page;
  }

  /** Only a world with a `dataDir` finds its data again. */
  async restartCloud(awayMs = 0) {
    await this.cloud.close();
    await new Promise(resolve => setTimeout(resolve, awayMs));
    this.cloud = await startCloud(this.options);
  }

  async close() {
    await Promise.all(this.profiles.map(profile => profile.close()));
    await this.cloud.close();
  }

  /** What the SDK would have left in the browser had this person signed in earlier. */
  private async storedSignIn(as: NonNullable<Visit['as']>) {
    const account = typeof as === 'string' ? signIns.find(({ role }) => role === as) : as;
    if (!account) throw new Error(`The seed data have no ${JSON.stringify(as)}.`);
    const { email, password } = account;
    const response = await fetch(`${this.cloud.origin}/identitytoolkit.googleapis.com/v1/accounts:signInWithPassword?key=${PROJECT}`, {
      method: 'POST',
      body: JSON.stringify({ email, password, returnSecureToken: true }),
    });
    if (!response.ok) throw new Error(`${email} cannot sign in: ${await response.text()}`);
    const { localId, idToken, refreshToken } = await response.json();
    const stsTokenManager = { accessToken: idToken, refreshToken, expirationTime: Date.now() + 3_600_000 };
    return { uid: localId, email, emailVerified: false, isAnonymous: false, providerData: [], stsTokenManager };
  }
}
