import type { Cloud } from '../../cloud';
import type { Database } from '../../database/database';
import type { Enter } from '../parts';
import type { ShellPlatform } from '../shell-kind';
import { launchId, unclaimedBackPresses } from '../web-view';
import { SimulatedShell } from './simulated-shell';

declare global {
  interface Window {
    /** The simulated phone, in a tab that was opened with `?shell=android` or `?shell=ios`. */
    shell: SimulatedShell;
  }
}

/** Makes this tab a phone. `&device=till-2` and `&version=2.3.9` choose its id and version, and hold over reloads. */
export function simulateInTab(platform: ShellPlatform, cloud: Cloud, db: Database, enter: Enter): SimulatedShell {
  const deviceId = setting('device', () => idOfThisBrowser(platform, 'shell.device'))!;
  const shell = new SimulatedShell({
    platform,
    deviceId,
    // A link may have chosen the device's id, and all staff read it in the shop's list of devices, also who leaves: they must not hear its pushes.
    pushToken: `push-${deviceId}-${idOfThisBrowser(platform, 'shell.push')}`,
    version: setting('version'),
    launchId: launchId(platform),
    cloud,
    db,
    enter,
    backButton: { press: () => document.dispatchEvent(new Event('backbutton')), unclaimed$: unclaimedBackPresses(enter) },
  });
  for (const event of ['online', 'offline']) window.addEventListener(event, () => void shell.setConnected(navigator.onLine));
  window.shell = shell;
  void import('./panel').then(({ showPanel }) => showPanel(shell));
  return shell;
}

function setting(name: string, otherwise?: () => string) {
  const key = `shell.${name}`;
  const value = new URLSearchParams(location.search).get(name) ?? sessionStorage.getItem(key) ?? otherwise?.();
  if (value) sessionStorage.setItem(key, value);
  return value;
}

function idOfThisBrowser(platform: ShellPlatform, key: string) {
  const id = localStorage.getItem(key) ?? Math.random().toString(36).slice(2, 10);
  localStorage.setItem(key, id);
  return `${platform}-${id}`;
}
