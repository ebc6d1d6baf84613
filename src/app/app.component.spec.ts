import { Location } from '@angular/common';
import { Platform } from '@ionic/angular/platform';
import { NEVER } from 'rxjs';
import { expect, it, onTestFinished, vi } from 'vitest';
import { DeviceStorage, environment } from '#platform';
import { deviceOn, projectWith } from '#testing';
import { AppComponent } from './app.component';
import { AuthDataService } from './session/auth-data.service';

async function start({ at = '/home', stored = {} } = {}) {
  const authdata = { inituser: vi.fn(), chkversion: vi.fn() };
  const device = await deviceOn(await projectWith(), { stored, shell: { db: undefined } });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  device.navigation.url = at;
  const app = device.make(AppComponent, {}, [
    { provide: AuthDataService, useValue: authdata },
    { provide: Location, useValue: { path: () => device.navigation.url } },
    { provide: Platform, useValue: { resize: NEVER } },
  ]);
  app.ngOnInit();
  await vi.advanceTimersByTimeAsync(0);
  const { gv, shell, person, navigation } = device;
  return { app, authdata, gv, shell, person, navigation, storage: device.get(DeviceStorage) };
}

it.each([
  { after: 2199, exits: 1, toasts: 1 },
  { after: 2200, exits: 0, toasts: 2 },
])('a second back press at home after $after ms exits $exits times', async ({ after, exits, toasts }) => {
  const { shell, person } = await start({ at: '/home?code=1' });
  shell.back();
  await vi.advanceTimersByTimeAsync(after);
  shell.back();
  expect(shell.journal.of('exit')).toHaveLength(exits);
  expect(person.toasts).toHaveLength(toasts);
});

it('keeps one offline notice up until the network is back, and looks again after its button', async () => {
  const { shell, person, gv } = await start({ at: '/kds' });
  await shell.setConnected(false);
  await person.tap('');
  expect(person.sees('toast')).toBe(false);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(person.sees('toast')).toBe(true);

  await shell.setConnected(false);
  await shell.setConnected(true);
  expect(person.sees('toast')).toBe(false);
  expect(gv.networkState).toEqual({ connected: true });
});

it('shows no offline notice on an unattended screen, also before the first navigation has ended', async () => {
  const { shell, person } = await start({ at: '/oview' });
  await shell.setConnected(false);
  expect(person.toasts).toEqual([]);
});

it('checks the version at each resume, and follows links of its own domains', async () => {
  const { shell, gv, authdata, navigation } = await start();
  shell.pause();
  expect(gv.isAppPaused()).toBe(true);
  shell.openLink('https://elsewhere.example/news');
  shell.openLink(`https://${environment.shortLinkDomain}/q/abc`);
  shell.openLink(`${environment.appWebOrigin}/news`);
  expect(authdata.chkversion).toHaveBeenCalledOnce();
  expect(navigation.visited).toEqual(['/q/abc', '/news']);
  // No other screen was shown before, or the link could lock the device.
  expect(gv).toMatchObject({ prevScreenUrl: undefined, currentScreenUrl: '/news', isAppPause: false });
});

it('knows which page is shown also after a link to that very page, or a kiosk that is opened next would be unlocked by a restart', async () => {
  const { shell, gv, navigation } = await start();
  gv.currentScreenUrl = '/home';
  navigation.navigate = async () => false;
  shell.openLink(`${environment.appWebOrigin}/home`);
  await vi.advanceTimersByTimeAsync(0);
  expect(gv.currentScreenUrl).toBe('/home');
});

it('stores only the last of several font steps', async () => {
  const { app, storage } = await start({ stored: { fontSize: 20, fontLevel: 3 } });
  app.fontsize();
  await vi.advanceTimersByTimeAsync(2999);
  app.fontsize();
  await vi.advanceTimersByTimeAsync(2999);
  expect(await storage.get('fontSize')).toBe(20);
  await vi.advanceTimersByTimeAsync(1);
  expect([await storage.get('fontSize'), await storage.get('fontLevel')]).toEqual([16, 1]);
});

it.each([
  { why: 'a first start', stored: {}, empty: true },
  { why: 'a later start', stored: { storageData: new Date(2026, 0, 1) }, empty: null },
])('at $why the storage is marked as empty: $empty', async ({ stored, empty }) => {
  const { storage } = await start({ stored });
  expect(await storage.get('emptyStorage')).toBe(empty);
  expect(await storage.get('storageData')).toEqual(stored.storageData ?? new Date());
});
