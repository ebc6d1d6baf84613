/*
 * Builds the Shell of the installed app on Capacitor plug-ins, which are loaded by a dynamic
 * import when first needed. Calls take one of two ways: withPlugins passes results and failures on
 * to the caller, while attempt turns a failure into a console warning. Plug-in events become
 * observables through events, which delivers each value inside the enter function it was given.
 * Sounds keep a counter that all playings share.
 */
import type { PluginListenerHandle } from '@capacitor/core';
import type { PushNotificationSchema } from '@capacitor/push-notifications';
import type { ShareOptions } from '@capacitor/share';
import { Observable } from 'rxjs';
import { pageSound } from './page-sound';
import type { Enter, Outside, Push, PushMessage, Scanner, Screen, Sounds } from './parts';
import type { Shell } from './shell';
import type { ShellPlatform } from './shell-kind';
import { coordinatesOf, launchId, openable, POSITION_OPTIONS, unclaimedBackPresses } from './web-view';

type Plugins = typeof import('./plugins');
const withPlugins = <T>(work: (plugins: Plugins) => T | Promise<T>) => import('./plugins').then(work);

/**
 * For commands whose caller need not know the outcome: the promise resolves to undefined even
 * after a failure.
 */
const attempt = (work: (plugins: Plugins) => Promise<unknown>) =>
  withPlugins(work).then(
    () => undefined,
    error => console.warn('The shell could not do what was asked of it.', error),
  );

/**
 * Each subscription adds a plug-in listener of its own. If that fails, the observable neither
 * errors nor completes; it stays silent after the warning.
 */
function events<T>(enter: Enter, listen: (plugins: Plugins, tell: (event: T) => void) => Promise<PluginListenerHandle>) {
  return new Observable<T>(subscriber => {
    const listening = withPlugins(plugins => listen(plugins, event => enter(() => subscriber.next(event))));
    listening.catch(error => console.warn('The shell does not report its events.', error));
    // Unsubscribing may come before the plug-in has handed over its listener, so the removal waits
    // for it.
    return () => void attempt(async () => (await listening).remove());
  });
}

export function nativeShell(platform: ShellPlatform, enter: Enter): Shell {
  return {
    native: true,
    platform,
    app: {
      paused$: events(enter, async ({ App }, tell) => {
        const handles = await Promise.all([App.addListener('pause', () => tell(true)), App.addListener('resume', () => tell(false))]);
        // Two listeners feed this one stream, so they are wrapped as a single handle that removes
        // both.
        return { remove: () => attempt(() => Promise.all(handles.map(handle => handle.remove()))) };
      }),
      links$: events(enter, ({ App }, tell) => App.addListener('appUrlOpen', ({ url }) => tell(url))),
      backPresses$: unclaimedBackPresses(enter),
      version: () => withPlugins(async ({ App }) => (await App.getInfo()).version),
      exit: () => attempt(({ App }) => App.exitApp()),
    },
    network: {
      changes$: events(enter, ({ Network }, tell) => Network.addListener('networkStatusChange', tell)),
      status: () => withPlugins(({ Network }) => Network.getStatus()),
    },
    screen: screen(platform),
    outside,
    device: {
      launchId: launchId(platform),
      info: () => withPlugins(async ({ Device }) => ({ ...(await Device.getInfo()), userAgent: navigator.userAgent })),
      id: () => withPlugins(async ({ Device }) => (await Device.getId()).identifier),
    },
    push: push(enter),
    sounds,
    scanner: scanner(platform),
    geolocation: { current: () => withPlugins(({ Geolocation }) => Geolocation.getCurrentPosition(POSITION_OPTIONS)).then(coordinatesOf) },
  };
}

const screen = (platform: ShellPlatform): Screen => ({
  hideSplash: () => attempt(({ SplashScreen }) => SplashScreen.hide()),
  useDarkStatusBar: () => attempt(({ StatusBar, Style }) => StatusBar.setStyle({ style: Style.Dark })),
  showStatusBar: shown => attempt(({ StatusBar }) => (shown ? StatusBar.show() : StatusBar.hide())),
  keepAwake: awake => attempt(({ KeepAwake }) => (awake ? KeepAwake.keepAwake() : KeepAwake.allowSleep())),
  // Android has no resize modes.
  resizeRootForKeyboard: () =>
    attempt(async ({ Keyboard, KeyboardResize }) => platform === 'ios' && Keyboard.setResizeMode({ mode: KeyboardResize.Ionic })),
  hideKeyboard: () => attempt(({ Keyboard }) => Keyboard.hide()),
});

// The plug-in tells a closed sheet by failing.
const share = (shared: ShareOptions) =>
  withPlugins(({ Share }) => Share.share(shared)).then(
    () => true,
    () => false,
  );

const outside: Outside = {
  share,
  saveFile: (file, text) =>
    withPlugins(async ({ Directory, Filesystem }) => {
      // btoa wants one character per byte: the bytes 72 and 105 become "Hi", then "SGk=". Building
      // the string through an array avoids passing a large file as function arguments, whose
      // number is limited.
      const data = btoa(Array.from(new Uint8Array(await file.arrayBuffer()), byte => String.fromCharCode(byte)).join(''));
      // Slashes in the name would be read as folders: "a/b.pdf" is written as "a_b.pdf". Without
      // an encoding, writeFile takes the data as base64.
      const { uri } = await Filesystem.writeFile({ directory: Directory.Cache, path: file.name.replace(/[/\\]/g, '_'), data });
      // The share sheet lets the person choose where the file goes. A closed sheet gives false,
      // whereas a failed write rejects.
      return share({ title: file.name, dialogTitle: file.name, text, files: [uri] });
    }),
  copy: text => withPlugins(({ Clipboard }) => Clipboard.write({ string: text })),
  openInApp: url =>
    withPlugins(({ Browser }) => Browser.open({ url: openable(url), presentationStyle: 'fullscreen', toolbarColor: '#000000' })),
  // A failure is passed over without even a warning.
  closeInApp: () => withPlugins(({ Browser }) => Browser.close()).catch(() => undefined),
  openInSystem: async url => void window.open(openable(url), '_system', 'location=no'),
};

// The plug-in shows the system's own scanner, which takes no prompt, and tells that it was closed by failing.
const scanner = (platform: ShellPlatform): Scanner => ({
  // Undefined stands both for a scan without a barcode and for an error whose message contains
  // "cancel"; other errors reach the caller.
  scan: () =>
    withPlugins(async ({ BarcodeScanner }) => {
      // On Android the scanner is a separate Google module that the device may lack, so it is
      // requested before the scan.
      if (platform === 'android' && !(await BarcodeScanner.isGoogleBarcodeScannerModuleAvailable()).available)
        await BarcodeScanner.installGoogleBarcodeScannerModule();
      const [found] = (await BarcodeScanner.scan()).barcodes;
      return found && { text: found.rawValue ?? found.displayValue, format: found.format };
    }).catch((error: Error) => (/cancel/i.test(error.message) ? undefined : Promise.reject(error))),
});

/**
 * A notification without data gets an empty object, so readers can look up keys without a check.
 */
const messageOf = ({ title, body, data }: PushNotificationSchema): PushMessage => ({ title, body, data: data ?? {} });

const push = (enter: Enter): Push => ({
  registered$: events(enter, ({ PushNotifications }, tell) => PushNotifications.addListener('registration', () => tell())),
  registrationErrors$: events(enter, ({ PushNotifications }, tell) => PushNotifications.addListener('registrationError', tell)),
  received$: events(enter, ({ PushNotifications }, tell) =>
    PushNotifications.addListener('pushNotificationReceived', notification => tell(messageOf(notification))),
  ),
  tapped$: events(enter, ({ PushNotifications }, tell) =>
    PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) => tell(messageOf(notification))),
  ),
  register: () =>
    withPlugins(async ({ PushNotifications }) => {
      const granted = (await PushNotifications.requestPermissions()).receive === 'granted';
      // Registration is requested only after permission. Its outcome arrives through registered$
      // or registrationErrors$, not through this result, which tells only of the permission.
      if (granted) await PushNotifications.register();
      return granted;
    }),
  // On iOS the registration event carries Apple's token, not the one of Firebase, so the token is
  // asked of FCM.
  token: () => withPlugins(async ({ FCM }) => (await FCM.getToken()).token),
  createChannel: channel => withPlugins(({ PushNotifications }) => PushNotifications.createChannel(channel)),
  subscribe: topic => withPlugins(({ FCM }) => FCM.subscribeTo({ topic })).then(() => {}),
  unsubscribe: topic => withPlugins(({ FCM }) => FCM.unsubscribeFrom({ topic })).then(() => {}),
  // Without a time the schedule is undefined, and the notice appears at once.
  notify: ({ at, ...notice }) =>
    attempt(({ LocalNotifications }) => LocalNotifications.schedule({ notifications: [{ ...notice, schedule: at && { at } }] })),
});

let soundsPlayed = 0;

const sounds: Sounds = {
  load: pageSound,
  play(file, { loop } = {}) {
    // Each playing is an asset of its own, so that ending one never silences a later one.
    const assetId = `${file}-${++soundsPlayed}`;
    let released = false;
    let ending: PluginListenerHandle | undefined;
    // attempt does not reject, so release can wait for this promise even when loading or playing
    // failed.
    const started = attempt(async ({ NativeAudio }) => {
      await NativeAudio.preload({ assetId, assetPath: `public/assets/sounds/${file}`, volume: 1 });
      // The sound may have been stopped while it was loading; then it must not start.
      if (released) return;
      if (loop) return NativeAudio.loop({ assetId });
      // The listener is in place before play, so the end of a very short sound is not missed. The
      // event also reports other assets, hence the comparison. A loop has no such end and runs
      // until release is called.
      ending = await NativeAudio.addListener('complete', ended => ended.assetId === assetId && release());
      await NativeAudio.play({ assetId });
    });
    // Runs when the sound ends or when the caller stops it, whichever comes first; the flag makes
    // the second call do nothing.
    function release() {
      if (released) return;
      released = true;
      // Waiting for the start keeps unload from overtaking preload, and by then ending is set if a
      // listener was added.
      void started.then(() => attempt(({ NativeAudio }) => Promise.all([ending?.remove(), NativeAudio.unload({ assetId })])));
    }
    return release;
  },
};
