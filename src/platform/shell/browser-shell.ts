/*
 * Builds the Shell for a page in an ordinary browser tab, from web APIs. Where a tab has no
 * counterpart, the member still exists: commands resolve without doing anything, streams stay
 * silent, and the scanner rejects. The wake lock keeps state between calls; the other helpers work
 * from their arguments and the page.
 */
import { fromEvent, map, merge, NEVER } from 'rxjs';
import { pageSound } from './page-sound';
import type { DeviceInfo, Push, Sounds } from './parts';
import type { Shell } from './shell';
import { APP_VERSION, coordinatesOf, openable, POSITION_OPTIONS } from './web-view';

const nothing = async () => {};

export function browserShell(): Shell {
  const status = () => ({ connected: navigator.onLine });
  const open = async (url: string) => void window.open(openable(url), '_blank', 'noopener');
  return {
    native: false,
    platform: 'web',
    app: {
      paused$: fromEvent(document, 'visibilitychange').pipe(map(() => document.hidden)),
      links$: NEVER,
      backPresses$: NEVER,
      version: async () => `Web ${APP_VERSION}`,
      exit: nothing,
    },
    network: { changes$: merge(fromEvent(window, 'online'), fromEvent(window, 'offline')).pipe(map(status)), status: async () => status() },
    screen: {
      hideSplash: nothing,
      useDarkStatusBar: nothing,
      showStatusBar: nothing,
      keepAwake: wakeLock(),
      resizeRootForKeyboard: nothing,
      hideKeyboard: async () => (document.activeElement as HTMLElement | null)?.blur(),
    },
    outside: { share: async () => false, saveFile: download, copy, openInApp: open, closeInApp: nothing, openInSystem: open },
    device: { info: async () => describe(navigator.userAgent, navigator.vendor), id: async () => 'web' },
    push: noPush,
    sounds: browserSounds,
    scanner: { scan: () => Promise.reject(new Error('A browser has no scanner.')) },
    geolocation: {
      current: () =>
        new Promise<GeolocationPosition>((found, failed) => navigator.geolocation.getCurrentPosition(found, failed, POSITION_OPTIONS)).then(
          coordinatesOf,
        ),
    },
  };
}

const noPush: Push = {
  registered$: NEVER,
  registrationErrors$: NEVER,
  received$: NEVER,
  tapped$: NEVER,
  // Answers as if permission was not granted, which goes with a token that is undefined.
  register: async () => false,
  token: async () => undefined,
  createChannel: nothing,
  subscribe: nothing,
  unsubscribe: nothing,
  notify: nothing,
};

const browserSounds: Sounds = {
  load: pageSound,
  play(file, { loop = false } = {}) {
    const audio = Object.assign(new Audio(`assets/sounds/${file}`), { loop });
    // Pausing before playback has begun rejects play() with an AbortError. That is what the
    // returned function may cause, so it is not worth a warning.
    audio.play().catch((error: Error) => error.name === 'AbortError' || console.warn(`The sound "${file}" did not play.`, error));
    return () => audio.pause();
  },
};

/** A browser gives up the lock whenever the tab is hidden, so it is asked for again on return. */
function wakeLock() {
  let wanted = false;
  let lock: Promise<WakeLockSentinel | undefined> | undefined;
  // Brings the lock into line with what is wanted and whether the tab is visible. The new request
  // is stored before the old one is awaited, so quick calls do not lose a lock: if awake is
  // followed at once by not awake, the second call finds the first request, waits for it and
  // releases it.
  const follow = async () => {
    const before = lock;
    // Without the API, or when the request is refused, there is simply no lock.
    lock = wanted && !document.hidden ? navigator.wakeLock?.request().catch(() => undefined) : undefined;
    await (await before)?.release();
  };
  return (awake: boolean) => {
    wanted = awake;
    // Adding the same function again has no effect, so repeated calls leave one listener.
    document.addEventListener('visibilitychange', follow);
    return follow();
  };
}

const DOWNLOAD_KEPT_MS = 60_000;

async function download(file: File) {
  const href = URL.createObjectURL(file);
  Object.assign(document.createElement('a'), { href, download: file.name }).click();
  // Some browsers read the file only after they have asked where it goes.
  setTimeout(() => URL.revokeObjectURL(href), DOWNLOAD_KEPT_MS);
  // Says that the download was started; whether the person kept the file is not known here.
  return true;
}

/** A page served over plain http, as on a shop's own network, has no clipboard object. */
async function copy(text: string) {
  if (navigator.clipboard) return navigator.clipboard.writeText(text);
  const fill = (event: ClipboardEvent) => {
    event.clipboardData?.setData('text/plain', text);
    // Without this the browser would copy the page's current selection instead of the text.
    event.preventDefault();
  };
  document.addEventListener('copy', fill);
  // The copy event is handled during this call, so the listener can go right after it.
  const copied = document.execCommand('copy');
  document.removeEventListener('copy', fill);
  if (!copied) throw new Error('The browser refused to copy.');
}

/** A user agent names the device in its first brackets: "(Linux; Android 14; Pixel 8)", "(iPad; CPU OS 17_4 like Mac OS X)". */
function describe(userAgent: string, manufacturer: string): DeviceInfo {
  const [first, second = '', third] = /\(([^)]*)\)/.exec(userAgent)?.[1].split('; ') ?? ['unknown'];
  // "(Linux; Android 14; Pixel 8)" gives Pixel 8, "(X11; Linux x86_64)" gives Linux x86_64, and
  // "(iPad; CPU OS 17_4 like Mac OS X)" gives iPad.
  const model = second.startsWith('Android') ? (third ?? 'Android') : first === 'X11' ? second : first;
  // Underscores become dots: "OS 17_4" gives 17.4.
  const osVersion = /(?:Android|OS X|OS|NT) ([\d._]+)/.exec(userAgent)?.[1].replaceAll('_', '.') ?? 'unknown';
  return { platform: 'web', model, manufacturer, osVersion, userAgent };
}
