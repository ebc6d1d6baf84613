import { type Observable, Subject } from 'rxjs';
import type { Coordinates } from '#records';
import type { Cloud } from '../../cloud';
import type { Database } from '../../database/database';
import type { AppLife, Device, Enter, Geolocation, Network, NetworkStatus, Outside, PushMessage, Scanner, Screen, Sounds } from '../parts';
import type { Shell } from '../shell';
import type { ShellPlatform } from '../shell-kind';
import { APP_VERSION, openable } from '../web-view';
import { Journal } from './journal';
import { SimulatedPush } from './simulated-push';

export interface Simulation {
  platform: ShellPlatform;
  deviceId: string;
  /** Whoever names it hears the phone's pushes. */
  pushToken?: string;
  version?: string;
  launchId?: string;
  /** Loses its connection when the phone does. */
  db?: Database;
  /** Keeps the phone's topics and sends it pushes. Without it only `receive` brings one. */
  cloud?: Cloud;
  /** For Node, which has no WebSocket of its own. */
  openSocket?: (url: string) => WebSocket;
  enter?: Enter;
  /** Answers in place of the browser's prompt when the app scans. */
  typeBarcode?: (prompt: string) => string | null;
  /** A page's dialogs get the first turn at the back button. */
  backButton?: { press(): void; unclaimed$: Observable<void> };
}

/** A phone that is played by hand: its methods are what people and the world do to it, `journal` is what the app did with it. */
export class SimulatedShell implements Shell {
  readonly native = true;
  readonly platform: ShellPlatform;
  readonly journal = new Journal();
  readonly state = { paused: false, connected: true, awake: false, statusBar: true, splash: true };
  /** The files that are looping now. */
  readonly ringing: string[] = [];
  /** Where the phone is, at first in the middle of Brisbane. Null refuses the app its position. */
  position: Coordinates | null = { latitude: -27.47, longitude: 153.02 };
  /** What went to the share sheet as a file. */
  readonly savedFiles: File[] = [];
  readonly app: AppLife;
  readonly device: Device;
  readonly push: SimulatedPush;

  private readonly enter: Enter;
  private readonly pauses = new Subject<boolean>();
  private readonly links = new Subject<string>();
  private readonly backPresses = new Subject<void>();
  private readonly networkChanges = new Subject<NetworkStatus>();

  readonly network: Network = { changes$: this.networkChanges, status: async () => ({ connected: this.state.connected }) };

  readonly screen: Screen = {
    hideSplash: async () => this.set({ splash: false }),
    useDarkStatusBar: async () => {},
    showStatusBar: async statusBar => this.set({ statusBar }),
    keepAwake: async awake => this.set({ awake }),
    resizeRootForKeyboard: async () => {},
    hideKeyboard: async () => {},
  };

  readonly outside: Outside = {
    share: async ({ title, url }) => {
      this.journal.note('shared', `${title}: ${url}`);
      return true;
    },
    saveFile: async file => {
      this.savedFiles.push(file);
      this.journal.note('shared', file.name);
      return true;
    },
    copy: async text => this.journal.note('copied', text),
    openInApp: async url => this.journal.note('opened', openable(url)),
    closeInApp: async () => this.journal.note('closed', 'in-app browser'),
    openInSystem: async url => this.journal.note('opened', openable(url)),
  };

  /** What is typed stands for what the camera sees. A word before a colon names the format, else a blank makes it CODE_128. */
  readonly scanner: Scanner = {
    scan: async prompt => {
      const typed = (this.simulation.typeBarcode ?? globalThis.prompt)(prompt);
      if (!typed) return undefined;
      const [, format = typed.includes(' ') ? 'CODE_128' : 'CODE_93', text] = /^(?:(\w+):)?(.*)$/s.exec(typed)!;
      return { text, format };
    },
  };

  readonly geolocation: Geolocation = {
    current: async () => this.position ?? Promise.reject(new Error('The person does not share their position.')),
  };

  readonly sounds: Sounds = {
    load: url => {
      const file = url.split('/').pop()!;
      let silence: (() => void) | undefined;
      return {
        play: () => {
          if (!silence) this.sounds.play(file);
        },
        repeat: () => void (silence ??= this.sounds.play(file, { loop: true })),
        stop: () => {
          silence?.();
          silence = undefined;
        },
      };
    },
    play: (file, { loop } = {}) => {
      let looping = !!loop;
      if (looping) this.ringing.push(file);
      this.journal.note('sound', file);
      return () => {
        if (!looping) return;
        looping = false;
        this.ringing.splice(this.ringing.indexOf(file), 1);
        this.journal.note('silenced', file);
      };
    },
  };

  constructor(private readonly simulation: Simulation) {
    const { platform, deviceId, launchId, version = APP_VERSION, backButton, enter = work => work() } = simulation;
    this.platform = platform;
    this.enter = enter;
    this.app = {
      paused$: this.pauses,
      links$: this.links,
      backPresses$: backButton?.unclaimed$ ?? this.backPresses,
      version: async () => version,
      exit: async () => this.journal.note('exit', 'The app closed.'),
    };
    // Phones that are played in one browser must not pass for the same device.
    const userAgent = `${globalThis.navigator?.userAgent ?? ''} Simulated/${deviceId}`.trim();
    this.device = {
      launchId,
      id: async () => deviceId,
      info: async () => ({ platform, model: `Simulated ${platform}`, manufacturer: 'Servora', osVersion: '17', userAgent }),
    };
    this.push = new SimulatedPush({ ...simulation, enter }, this.state, this.journal);
  }

  back() {
    if (this.simulation.backButton) this.simulation.backButton.press();
    else this.backPresses.next();
  }

  pause() {
    this.setPaused(true);
  }

  resume() {
    this.setPaused(false);
  }

  openLink(url: string) {
    this.resume();
    this.enter(() => this.links.next(url));
  }

  async setConnected(connected: boolean) {
    this.set({ connected });
    let switched: Promise<void> | undefined;
    this.enter(() => {
      switched = this.simulation.db?.setConnected(connected);
      this.networkChanges.next({ connected });
    });
    this.push.deliverWaiting();
    await switched;
  }

  /** A push arrives: the app hears of it in the foreground, otherwise it waits in `push.tray`. */
  receive(message: Partial<PushMessage>) {
    this.push.arrive({ data: {}, ...message });
  }

  /** Taps a notification; without one, the newest in the tray. */
  tap(message: Partial<PushMessage> | undefined = this.push.tray.at(-1)) {
    if (!message) return;
    this.resume();
    this.push.tap(message);
  }

  private setPaused(paused: boolean) {
    if (paused === this.state.paused) return;
    this.set({ paused });
    this.enter(() => this.pauses.next(paused));
  }

  private set(state: Partial<SimulatedShell['state']>) {
    Object.assign(this.state, state);
    this.journal.changed.next();
  }
}
