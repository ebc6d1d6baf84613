/*
 * Drives the check-in page and the staff's list of check-ins against a test project, and compares
 * what was stored with what the page shows. The tests of the check-in page open it through scan;
 * those of the list fill the project with visits and make CheckinlistPage themselves.
 */
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { DeviceStorage, Held } from '#platform';
import type { Shop } from '#records';
import { deviceOn, type DeviceOptions, projectWith, shop, stamp, user } from '#testing';
import { CheckinlistPage } from '../checkinlist/checkinlist.page';
import { QraccessPage } from './qraccess.page';

const guest = (name: string) => ({ name, contact: '0400 000 111', email: `${name}@example.com`, address: `${name} Street` });

// Held.wait resolves at once, so submit reads the cards without its pause of a second.
beforeEach(() => void vi.spyOn(Held.prototype, 'wait').mockResolvedValue());
afterEach(() => void vi.restoreAllMocks());

/**
 * Opens the page for cafe1 with "no" as the table. ngOnInit is awaited, so the shop and the
 * remembered guests are there on return. records reads the project at each call and therefore sees
 * later writes.
 */
async function scan(options: DeviceOptions = {}, fields: Shop = {}) {
  const project = await projectWith({
    'list/cafe1': shop(fields),
    'user/casey': user({ address: 'Home' }),
    'user/olive': user({ shopkey: 'cafe1' }),
  });
  const device = await deviceOn(project, { session: true, ...options });
  const route = { snapshot: { paramMap: convertToParamMap({ id: 'cafe1', tblno: 'no' }) } };
  const page = device.make(QraccessPage, {}, [{ provide: ActivatedRoute, useValue: route }]);
  await page.ngOnInit();
  const records = async () => (await project.db.list({ collection: 'checkin' })).map(({ data }) => data);
  return { project, device, page, records };
}

it('keeps the cards when the record is refused, and stores one for two taps', async () => {
  const { project, device, page, records } = await scan();
  page.person = [{ ...guest('Ann'), remember: true }, guest('Bob')];
  // Writes to checkin fail until mend is called, so the same page can be submitted again with its
  // cards untouched.
  const mend = project.refuse('write', 'checkin');
  await page.submit();
  expect([page.mode, page.partyNames, device.person.toasts]).toEqual(['main', 'Ann, Bob', [expect.stringContaining('not checked in')]]);
  mend();
  // Both calls start before either has finished; the second must return at the submitting flag, or
  // two records would be stored.
  await Promise.all([page.submit(), page.submit()]);
  // The expected customers have just the four texts: the remember mark must not reach the record.
  expect(await records()).toEqual([expect.objectContaining({ customer: [guest('Ann'), guest('Bob')] })]);
  expect([await device.get(DeviceStorage).get('checkininfo'), device.gv.directorderTable]).toEqual([[guest('Ann')], null]);
});

it.each([
  ['their own', { address: 'New Street' }, 'New Street'],
  ["a friend's", guest('Ann'), 'Home'],
])("takes only the user's own address into the profile: %s", async (_, typed, address) => {
  // Typing an address leaves the user's name on the first card, so it still counts as his. Ann's
  // details replace the name too, and the profile keeps 'Home'.
  const { project, device, page } = await scan({ uid: 'casey' });
  Object.assign(page.person[0], typed);
  await page.submit();
  // submit does not wait for the profile's update, so the write has to be delivered before it is
  // read.
  await device.db.delivered();
  expect([page.mode, await project.db.get('user/casey')]).toMatchObject(['submitted', { address }]);
});

it('seats and unseats remembered guests', async () => {
  const { page } = await scan({ stored: { checkininfo: [guest('Ann'), guest('Bob')] } });
  // Tapping a guest again takes him out. Ann replaces the blank card, Bob is added, then each
  // leaves, and a blank card with an empty name remains.
  const after = (at: number) => (page.historyGuestAdd(page.savedPerson[at]), page.partyNames);
  expect([0, 1, 0, 1].map(after)).toEqual(['Ann', 'Ann, Bob', 'Bob', '']);
});

// Each row has the link, the addresses opened, further shop fields and the visitor. Casey is a
// stranger to the shop with status 0, while olive's profile carries its key.
it.each<[string, string[], Shop?, string?]>([
  ['https://check.example/in', ['https://check.example/in']],
  ['check.example/in', ['https://check.example/in']],
  ['javascript:alert(1)', []],
  ['https://phish.example/in', [], { status: 0 }, 'casey'],
  ['https://own.example/in', ['https://own.example/in'], { status: 0 }, 'olive'],
])("opens only web pages as a shop's check-in, and a new shop's for its own people: %s", async (checkinlink, opened, more, uid) => {
  const { device, page } = await scan({ uid }, { checkinlink, ...more });
  const open = vi.spyOn(device.shell.outside, 'openInSystem');
  page.checkin();
  expect([open.mock.calls.flat(), page.mode]).toEqual([opened, 'main']);
});

it.each([
  ['staff', { shopkey: 'cafe1' }, ['Late', '']],
  ['an administrator', { admin: true }, ['Late', 'Elsewhere', '']],
])('lists a day for %s, newest first', async (_, profile, names) => {
  // A null name puts null in place of the guest; the list must show such a visit with an empty
  // name and not fail on it.
  const at = (time: string, name: string | null, shopkey = 'cafe1') => ({ shopkey, checkin: stamp(time), customer: [name && guest(name)] });
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'] }),
    'user/sam': user(profile),
    'checkin/a': at('2026-03-04T09:00', null),
    'checkin/b': at('2026-03-04T12:00', 'Elsewhere', 'other'),
    'checkin/c': at('2026-03-04T23:59', 'Late'),
    'checkin/d': at('2026-03-05T00:01', 'Next day'),
  });
  const page = (await deviceOn(project, { uid: 'sam', session: true })).make(CheckinlistPage);
  await page.dateSelected('2026-03-04');
  expect(page.checkindata.map(({ customer }) => customer[0].name)).toEqual(names);
});

it("shows the new day's guests on a page that was left open overnight", async () => {
  // Only Date is faked. Timers keep running, as expect.poll needs them.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-04T22:00') });
  onTestFinished(() => void vi.useRealTimers());
  const visit = (time: string) => ({ shopkey: 'cafe1', checkin: stamp(time), customer: [guest(time)] });
  const visits = { 'checkin/a': visit('2026-03-04T21:00'), 'checkin/b': visit('2026-03-05T08:00') };
  const project = await projectWith({ 'list/cafe1': shop({ members: ['sam'] }), 'user/sam': user({ shopkey: 'cafe1' }), ...visits });
  const device = await deviceOn(project, { uid: 'sam', session: true });
  const page = device.make(CheckinlistPage);
  page.ngOnInit();
  const names = () => page.checkindata.map(({ customer }) => customer[0].name);
  await expect.poll(names).toEqual(['2026-03-04T21:00']);
  // The date changes between pause and resume, so it is the return to the app that must bring the
  // new day.
  device.shell.pause();
  vi.setSystemTime('2026-03-05T09:00');
  device.shell.resume();
  await expect.poll(names).toEqual(['2026-03-05T08:00']);
  expect(page.datelist[0]).toBe('2026-03-05');
});
