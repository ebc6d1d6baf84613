import { Injector, runInInjectionContext } from '@angular/core';
import { Router, UrlSegment } from '@angular/router';
import { expect, it, onTestFinished, vi } from 'vitest';
import { DeviceStorage, Held, TabStorage } from '#platform';
import { deviceOn, projectWith, shop, user } from '#testing';
import { backToLockedScreen, DeviceLock } from '../device-lock';
import { AuthDataService } from '../session/auth-data.service';
import { GuestScreen } from './guest-screen';

const TABLET = '/orderrecords/clienttablet';
const cafe = { 'list/cafe1': shop({ members: ['sam'] }), 'user/sam': user({ shopkey: 'cafe1' }), 'user/casey': user() };

it.each([
  { stored: {}, address: '/orderrecords', sentTo: false },
  { stored: { lock_clientTablet: true }, address: '/', sentTo: TABLET },
  { stored: { lock_clientTablet: true }, address: '/orderrecords', sentTo: TABLET },
  { stored: { lock_clientTablet: true }, address: TABLET, sentTo: false },
  { stored: { lock_waitlist: true }, address: '/queue/setting', sentTo: '/queue' },
  { stored: { lock_waitlist: true, lock_clientTablet: true }, address: TABLET, sentTo: '/queue' },
])('a device with $stored is sent from $address to $sentTo', async ({ stored, address, sentTo }) => {
  const providers = [{ provide: Router, useValue: { parseUrl: String } }];
  const device = await deviceOn(await projectWith(), { stored, providers });
  await device.get(DeviceLock).ready;
  const segments = address.split('/').flatMap(path => (path ? new UrlSegment(path, {}) : []));
  expect(runInInjectionContext(device.get(Injector), () => backToLockedScreen({}, segments, undefined as never))).toBe(sentTo);
});

async function lockedDevice(uid: string, codes = {}) {
  const project = await projectWith({ ...cafe, 'list/cafe1/private/codes': codes });
  const device = await deviceOn(project, { uid, stored: { lock_clientTablet: true } });
  const screen = device.get(GuestScreen);
  const started: string[] = [];
  onTestFinished(screen.open(shopkey => started.push(shopkey)));
  return { project, device, screen, started, key: () => device.get(DeviceStorage).get('lock_clientTablet') };
}

it('waits for the session, and takes no code before it knows the right one', async () => {
  const { device, screen, started, key } = await lockedDevice('sam', { password_manage: 1234 });
  expect([started, screen.verify(''), device.shell.state.awake]).toEqual([[], expect.any(String), true]);
  await device.startSession();
  await expect.poll(() => screen.verify('1234')).toBe(true);
  expect([screen.verify(''), screen.verify('0000')]).toEqual([false, false]);
  expect([started, device.navigation.visited, await key()]).toEqual([['cafe1'], [], true]);
});

it('tells staff of a shop without a code how to leave a screen for guests, and keeps their device signed in', async () => {
  const { device, screen } = await lockedDevice('sam');
  await device.startSession();
  await expect.poll(() => screen.hint).toContain('Leave this empty');
  void screen.leaveWithCode(new Held());
  await device.person.fill('');
  expect(device.person.saw('alert')).toMatchObject([{ message: screen.hint }]);
  await device.person.tap('Confirm');
  await expect.poll(() => device.navigation.visited.at(-1)).toBe('/home');
  expect((await device.get(AuthDataService).knownUser())?.uid).toBe('sam');
});

it('takes one code a minute after five wrong ones, also once it was reloaded, while staff unlock the other tablets', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const { project, device, screen } = await lockedDevice('sam', { password_manage: '1234' });
  await device.startSession();
  await expect.poll(() => screen.verify('1234')).toBe(true);
  for (const guess of ['0', '1', '2', '3', '4']) expect(screen.verify(guess)).toBe(false);

  const wrongExitCodes = await device.get(DeviceStorage).get('wrongExitCodes');
  const [reloaded, other] = await Promise.all(
    [{ wrongExitCodes }, {}].map(async stored => (await deviceOn(project, { uid: 'sam', session: true, stored })).get(GuestScreen)),
  );
  await expect.poll(() => [reloaded.verify('1234'), other.verify('1234')]).toEqual([expect.stringMatching('Too many'), true]);
  vi.advanceTimersByTime(60_000);
  expect([reloaded.verify('5'), reloaded.verify('1234')]).toEqual([false, expect.stringMatching('Too many')]);
  vi.advanceTimersByTime(60_000);
  expect([reloaded.verify('1234'), reloaded.verify('6'), reloaded.verify('1234')]).toEqual([true, false, true]);
});

it('shows nothing of the shop that its account moves to, until the account is back or staff of its own shop unlock it', async () => {
  const { project, device, screen, started, key } = await lockedDevice('sam', { password_manage: '1234' });
  await device.startSession();
  await expect.poll(() => started).toEqual(['cafe1']);
  screen.lock('tablet', 'cafe1');
  const moveTo = (shopkey: string) => project.db.update('user/sam', { shopkey });
  const { person } = device;
  const isAsked = () => person.sees('alert');

  await moveTo('cafe2');
  await expect.poll(isAsked).toBe(true);
  await moveTo('cafe1');
  await expect.poll(() => started).toEqual(['cafe1', 'cafe1']);
  expect(isAsked()).toBe(false);

  await moveTo('cafe2');
  for (const code of ['', '1234']) {
    await person.fill(code);
    await person.tap('Unlock');
  }
  await expect.poll(key).toBe(null);
  expect(started).toHaveLength(2);
});

it('leads nobody into the other shop of whoever set it up and has left', async () => {
  const { project, device, screen, started, key } = await lockedDevice('sam');
  await device.startSession();
  await expect.poll(() => started).toEqual(['cafe1']);
  screen.lock('tablet', 'cafe1');
  await project.db.update('user/sam', { shopkey: 'cafe2', shoplist: [{ shopkey: 'cafe2' }] });
  await expect.poll(() => device.navigation.visited.at(-1)).toBe('/home');
  expect([await device.get(AuthDataService).knownUser(), await key()]).toEqual([null, null]);
});

it.each([
  { from: '/home', locks: 'the device', stored: [true, null] },
  // Any page can send a till there, whose other windows must go on.
  { from: undefined, locks: 'its own window', stored: [null, true] },
  { from: '/queue?from=mail', locks: 'its own window', stored: [null, true] },
])('locks $locks when it is opened from $from', async ({ from, stored }) => {
  const device = await deviceOn(await projectWith(cafe), { uid: 'sam' });
  device.gv.currentScreenUrl = from;
  device.get(GuestScreen).lock('kiosk', 'cafe1');
  expect(await Promise.all([DeviceStorage, TabStorage].map(storage => device.get(storage).get('lock_waitlist')))).toEqual(stored);
  const reloaded = runInInjectionContext(device.get(Injector), () => new DeviceLock());
  await reloaded.ready;
  expect([reloaded.screen(), reloaded.shopkey]).toEqual(['kiosk', 'cafe1']);
  await reloaded.unlock();
  expect(await Promise.all([DeviceStorage, TabStorage].map(storage => device.get(storage).get('lock_waitlist')))).toEqual([null, null]);
});

it('asks for the code on a board that needs no shop only while its person works for one', async () => {
  const device = await deviceOn(await projectWith(cafe), { uid: 'sam', session: true });
  const [screen, lock] = [device.get(GuestScreen), device.get(DeviceLock)];
  onTestFinished(screen.hold('pickupBoard'));
  await expect.poll(() => lock.screen()).toBe('pickupBoard');
  const held = new Held();
  void screen.leaveWithCode(held);
  await expect.poll(() => device.person.sees('alert')).toBe(true);
  held.releaseAll();

  await device.get(AuthDataService).signout();
  expect(lock.screen()).toBe(null);
  await screen.leaveWithCode(held);
  expect([device.navigation.visited, device.person.sees('alert')]).toEqual([['/', '/home'], false]);
});

it('locks the whole device again after a night, also once it was reloaded', async () => {
  const device = await deviceOn(await projectWith(cafe), { uid: 'sam', stored: { lock_waitlist: true, lock_shopkey: 'cafe1' } });
  await device.get(DeviceLock).ready;
  await device.get(DeviceLock).unlock();
  device.get(GuestScreen).lock('kiosk', 'cafe1');
  expect(await device.get(DeviceStorage).get('lock_waitlist')).toBe(true);
});

it('stays unlocked when another of its windows was still loading the screen for guests', async () => {
  const device = await deviceOn(await projectWith(cafe), { uid: 'sam', stored: { lock_clientTablet: true, lock_shopkey: 'cafe1' } });
  const loading = runInInjectionContext(device.get(Injector), () => new DeviceLock());
  await loading.ready;
  await device.get(DeviceLock).unlock();
  loading.lock('tablet', 'cafe1');
  expect(await device.get(DeviceStorage).get('lock_clientTablet')).toBe(null);
});

it.each([
  // Whoever set it up has left the shop. Guests must not find their orders and their card.
  { locked: true, uid: undefined },
  { locked: false, uid: 'casey' },
])('lets go of a device whose person has no shop: locked $locked, then signed in as $uid', async ({ locked, uid }) => {
  const { device, started, key } = await lockedDevice('casey');
  await device.get(DeviceLock).ready;
  if (!locked) await device.get(DeviceLock).unlock();
  await device.get(AuthDataService).inituser();
  await expect.poll(() => device.navigation.visited.at(-1)).toBe('/home');
  expect([started, device.person.toasts, await key()]).toEqual([[], ['No shop member'], null]);
  expect((await device.get(AuthDataService).knownUser())?.uid).toBe(uid);
});
