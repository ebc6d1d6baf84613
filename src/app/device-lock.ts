import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { type CanMatchFn, Router } from '@angular/router';
import { DeviceStorage, Held, Shell, TabStorage } from '#platform';
import { deviceKeys } from './device-keys';
import { GlobalVarService } from './global-var.service';

/** The screens that a device can be locked to. If several keys are stored, the first of these wins. */
const SCREENS = {
  kiosk: { key: deviceKeys.lock_waitlist, address: '/queue' },
  tablet: { key: deviceKeys.lock_clientTablet, address: '/orderrecords/clienttablet' },
  secondScreen: { key: deviceKeys.lock_secondScreen, address: '/cview' },
  pickupBoard: { key: deviceKeys.lock_pickupBoard, address: '/oview' },
  promotions: { key: deviceKeys.lock_promotions, address: '/pview' },
  rewards: { key: deviceKeys.lock_rewards, address: '/loyalty-screen' },
};

export type LockedScreen = keyof typeof SCREENS;

const NAMES = Object.keys(SCREENS) as LockedScreen[];

/** In a browser's storage, a prefix stands before each key. */
const isLockKey = (stored: string | null) => NAMES.some(name => stored?.endsWith(`.${SCREENS[name].key.name}`));

/**
 * A device that is signed in as a member of a shop and stands where guests can touch it. While it is locked, every address leads
 * to its one screen, also after a restart, and drawer, swipes and the back button do nothing. Screens use it through `GuestScreen`.
 *
 * Often only one window of a browser is locked, and the till goes on in the others: for all but tablet and kiosk, which may be the till's
 * other monitor, and when the app was opened at the screen's address, to which any page can send a till.
 */
@Injectable({ providedIn: 'root' })
export class DeviceLock {
  private readonly gv = inject(GlobalVarService);
  private readonly storage = inject(DeviceStorage);
  private readonly tabStorage = inject(TabStorage);
  private readonly windowStorage = inject(Shell).native ? this.storage : this.tabStorage;
  private readonly held = new Held(inject(DestroyRef));
  private readonly lockedTo = signal<LockedScreen | null>(null);

  readonly screen = this.lockedTo.asReadonly();
  /** The shop that a device is locked for, whatever shop its account works in later. */
  shopkey: string | null = null;
  /** Once it has done so, the device does it each time: a kiosk opens anew every morning. */
  private locksAllWindows = false;
  /** The app shows no page before this. */
  readonly ready = this.read();

  constructor() {
    // The back button may wake a staff screen that the browser put aside before the device was locked.
    this.listen('pageshow', ({ persisted }) => persisted && void this.comeBack());
    this.listen('storage', ({ key, newValue }) => {
      if (!isLockKey(key)) return;
      // Another window was locked, and this one may still show a staff screen.
      if (newValue === 'true') void this.comeBack();
      // Staff have unlocked the device there. A kiosk that is still open here would lock them out again.
      else this.locksAllWindows = false;
    });
  }

  /** Where the device is locked to. */
  get address(): string | undefined {
    const screen = this.screen();
    return screen ? SCREENS[screen].address : undefined;
  }

  lock(screen: LockedScreen, shopkey: string | null = null) {
    const isLocked = this.screen() === screen && this.shopkey === shopkey;
    if (!isLocked) this.locksAllWindows ||= !this.wasOpenedAt(SCREENS[screen].address);
    // Staff may just have unlocked the device in another window, while this one was slow to load.
    else if (this.locksAllWindows) return;
    this.store(screen, shopkey);
  }

  /** Before a screen for guests opens another window: from there, they would get into the staff's app. */
  lockAllWindows(screen: LockedScreen) {
    this.locksAllWindows = true;
    this.store(screen, this.shopkey);
  }

  private store(screen: LockedScreen, shopkey: string | null) {
    this.lockedTo.set(screen);
    this.shopkey = shopkey;
    const storage = this.locksAllWindows ? this.storagesOf(screen)[0] : this.tabStorage;
    storage.save(SCREENS[screen].key, true);
    storage.save(deviceKeys.lock_shopkey, shopkey);
  }

  async unlock() {
    this.lockedTo.set(null);
    this.shopkey = null;
    const removals = NAMES.flatMap(name => this.storagesOf(name).map(storage => storage.remove(SCREENS[name].key)));
    await Promise.all([...removals, ...[this.storage, this.tabStorage].map(storage => storage.remove(deviceKeys.lock_shopkey))]);
  }

  /** No other screen has been shown before it, whatever follows the path in the addresses. */
  private wasOpenedAt(address: string) {
    const { prevScreenUrl, currentScreenUrl } = this.gv;
    return [prevScreenUrl, currentScreenUrl].every(shown => !shown || shown.split(/[?#;]/)[0] === address);
  }

  private storagesOf(screen: LockedScreen) {
    return screen === 'kiosk' || screen === 'tablet' ? [this.storage, this.tabStorage] : [this.windowStorage];
  }

  private listen<Name extends 'pageshow' | 'storage'>(name: Name, heard: (event: WindowEventMap[Name]) => void) {
    globalThis.addEventListener?.(name, heard);
    this.held.open(name, () => () => globalThis.removeEventListener?.(name, heard));
  }

  /** Goes by what is stored by now. */
  async comeBack() {
    await this.read();
    if (this.address && this.address !== location.pathname) location.reload();
  }

  private async read() {
    const isLocked = async (name: LockedScreen) =>
      (await Promise.all(this.storagesOf(name).map(storage => storage.get(SCREENS[name].key)))).some(Boolean);
    const locked = await Promise.all(NAMES.map(isLocked));
    const shopkey = await this.storage.get(deviceKeys.lock_shopkey);
    this.locksAllWindows ||= !!shopkey;
    this.shopkey = shopkey ?? (await this.tabStorage.get(deviceKeys.lock_shopkey));
    this.lockedTo.set(NAMES.find((_, at) => locked[at]) ?? null);
  }
}

/** For a first row of the route table that takes every address: it turns a locked device back before another page's script is fetched. */
export const backToLockedScreen: CanMatchFn = (_route, segments) => {
  const { address } = inject(DeviceLock);
  return !!address && address !== `/${segments.join('/')}` && inject(Router).parseUrl(address);
};
