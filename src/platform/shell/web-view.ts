// What the shells have in common because each of them shows a web page.
import { Observable } from 'rxjs';
import type { Coordinates } from '#records';
import type { Enter } from './parts';
import type { ShellPlatform } from './shell-kind';

export const APP_VERSION = '9.0.0';

/** Without a time limit, a device that finds no satellite never answers. */
export const POSITION_OPTIONS = { timeout: 15_000 };

export const coordinatesOf = ({ coords: { latitude, longitude } }: { coords: Coordinates }) => ({ latitude, longitude });

/** Below dialogs and the drawer, but above Ionic's own handler at 0, which would go back a page at every press. */
const BACK_PRIORITY = 1;

/** Ionic passes the press on when a dialog cannot be dismissed, and leaving the page beneath would lose what was typed in it. */
const dialogIsOpen = () => document.body.classList.contains('backdrop-no-scroll');

export const unclaimedBackPresses = (enter: Enter) =>
  new Observable<void>(presses => {
    const offer = (event: Event) =>
      (event as CustomEvent<{ register(priority: number, handler: () => void): void }>).detail.register(BACK_PRIORITY, () => {
        if (!dialogIsOpen()) enter(() => presses.next());
      });
    document.addEventListener('ionBackButton', offer);
    return () => document.removeEventListener('ionBackButton', offer);
  });

/** To be read before the first navigation, which drops the query. */
export const launchId = (platform: ShellPlatform) =>
  new URLSearchParams(location.search).get(platform === 'ios' ? 'uuid' : 'device_id') ?? undefined;

/** Addresses come from stored data, and one that starts with "javascript:" would run as the app. */
export function openable(url: string): string {
  const { protocol } = new URL(url, 'https://relative.invalid');
  if (/^(javascript|data|vbscript|file):$/.test(protocol)) throw new Error(`An address that starts with "${protocol}" is not opened.`);
  return url;
}
