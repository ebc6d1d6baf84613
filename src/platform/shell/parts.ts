import type { Observable } from 'rxjs';
import type { Coordinates } from '#records';
import type { Release } from '../held';

export interface AppLife {
  /** True when the app goes to the background, false when it is back. */
  readonly paused$: Observable<boolean>;
  /** The full address of each link that opens the app. */
  readonly links$: Observable<string>;
  /** Presses of Android's back button that no open dialog or drawer took. */
  readonly backPresses$: Observable<void>;
  /** Three numbers joined by points; in a browser with "Web " before them. */
  version(): Promise<string>;
  exit(): Promise<void>;
}

export interface NetworkStatus {
  connected: boolean;
}

export interface Network {
  readonly changes$: Observable<NetworkStatus>;
  status(): Promise<NetworkStatus>;
}

/** None of these ever fails: a device that cannot do it goes on without. */
export interface Screen {
  hideSplash(): Promise<void>;
  useDarkStatusBar(): Promise<void>;
  showStatusBar(shown: boolean): Promise<void>;
  keepAwake(awake: boolean): Promise<void>;
  /** The on-screen keyboard then shrinks the app's root view, not the document or the native view. */
  resizeRootForKeyboard(): Promise<void>;
  hideKeyboard(): Promise<void>;
}

export interface Shared {
  title: string;
  text?: string;
  url: string;
  dialogTitle?: string;
}

/** The ways in which something leaves the app for another one. */
export interface Outside {
  /** False when the person closed the share sheet, or the device has none. */
  share(shared: Shared): Promise<boolean>;
  /** To the share sheet, with `text` beside it; in a browser, as a download. False when the person closed the sheet. */
  saveFile(file: File, text?: string): Promise<boolean>;
  copy(text: string): Promise<void>;
  /** Shows a web page over the app; in a browser, in a new tab. */
  openInApp(url: string): Promise<void>;
  /** Takes that page away again, where the device can. Never fails. */
  closeInApp(): Promise<void>;
  /** Hands an address to the system: its browser, or the app that owns the address (store, phone, maps). */
  openInSystem(url: string): Promise<void>;
}

export interface DeviceInfo {
  platform: 'android' | 'ios' | 'web';
  model: string;
  manufacturer: string;
  osVersion: string;
  /** The web view's. */
  userAgent: string;
}

export interface Device {
  /** The id that the shell put into the app's start address, if it did. It is not the platform's `id()`. */
  readonly launchId?: string;
  info(): Promise<DeviceInfo>;
  /** Stays the same for one installation; "web" in a browser. */
  id(): Promise<string>;
}

export interface PushMessage {
  title?: string;
  body?: string;
  sound?: string;
  data: { type?: string; [key: string]: string | undefined };
}

export interface PushChannel {
  id: string;
  name: string;
  sound?: string;
  importance: 1 | 2 | 3 | 4 | 5;
}

export interface LocalNotice {
  id: number;
  title: string;
  body: string;
  at?: Date;
  sound?: string;
}

/** In a browser permission is never given and nothing ever arrives. */
export interface Push {
  /** Every successful registration, also one that the platform repeats by itself. */
  readonly registered$: Observable<void>;
  readonly registrationErrors$: Observable<unknown>;
  /** Messages that arrive while the app is in the foreground. */
  readonly received$: Observable<PushMessage>;
  readonly tapped$: Observable<PushMessage>;
  /** Asks for permission and registers; false when it is refused. Follow `registered$` first. */
  register(): Promise<boolean>;
  token(): Promise<string | undefined>;
  /** Android only. */
  createChannel(channel: PushChannel): Promise<void>;
  subscribe(topic: string): Promise<void>;
  unsubscribe(topic: string): Promise<void>;
  /** A notification of the device's own making. */
  notify(notice: LocalNotice): Promise<void>;
}

export interface Sounds {
  /** Plays a file of `assets/sounds/` until it ends or is released. A sound that cannot play is only logged. */
  play(file: string, options?: { loop?: boolean }): Release;
  /** Fetches a sound of a page ahead, so that it plays at once and without a network. `url` as in "assets/kds.mp3". */
  load(url: string): PageSound;
}

/** A sound that is playing goes on when it is told to play again. Stop it when its page goes. */
export interface PageSound {
  play(): void;
  /** Until `stop`. */
  repeat(): void;
  stop(): void;
}

/** Brings a callback from outside into Angular's zone, so that the screen follows what it changes. */
export type Enter = (work: () => void) => void;

export interface Geolocation {
  /** Where the device is now. Fails when the person or the device refuses, or no position comes in time. */
  current(): Promise<Coordinates>;
}

export interface Barcode {
  text: string;
  /** "CODE_128", "CODE_93", "QR_CODE" … */
  format: string;
}

export interface Scanner {
  /** Opens the camera. Nothing when the person closes it; fails when there is none, or it is refused. */
  scan(prompt: string): Promise<Barcode | undefined>;
}
