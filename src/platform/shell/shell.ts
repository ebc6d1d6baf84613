/*
 * Settles, when the app first injects `Shell`, which implementation it gets; the abstract class is
 * both the type and the injection token. The factory prefers the real phone, then a simulated one,
 * then the plain browser, and hands the first two a way back into Angular's zone.
 */
import { inject, Injectable, NgZone } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Cloud } from '../cloud';
import { Database } from '../database/database';
import { browserShell } from './browser-shell';
import { nativeShell } from './native-shell';
import type { AppLife, Device, DeviceInfo, Enter, Geolocation, Network, Outside, Push, Scanner, Screen, Sounds } from './parts';
import { simulatedPlatform } from './shell-kind';
import { simulateInTab } from './simulated/in-tab';

/** What the app runs in: the phone shell, a browser that plays one (`?shell=android`), or a plain browser. */
@Injectable({ providedIn: 'root', useFactory: shellOfThisDevice })
export abstract class Shell {
  /** Inside the phone shell, real or simulated. */
  abstract readonly native: boolean;
  abstract readonly platform: DeviceInfo['platform'];
  abstract readonly app: AppLife;
  abstract readonly network: Network;
  abstract readonly screen: Screen;
  abstract readonly outside: Outside;
  abstract readonly device: Device;
  abstract readonly push: Push;
  abstract readonly sounds: Sounds;
  abstract readonly scanner: Scanner;
  abstract readonly geolocation: Geolocation;
}

function shellOfThisDevice(): Shell {
  const zone = inject(NgZone);
  const enter: Enter = work => zone.run(work);
  if (Capacitor.isNativePlatform()) return nativeShell(Capacitor.getPlatform() === 'ios' ? 'ios' : 'android', enter);
  // Asked only outside the real phone, because it may open a confirm dialog and write to session
  // storage. `Cloud` and `Database` are injected just for a simulated phone.
  const platform = simulatedPlatform();
  return platform ? simulateInTab(platform, inject(Cloud), inject(Database), enter) : browserShell();
}
