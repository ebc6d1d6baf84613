/*
 * Checks how a guest gets from the thank-you page back to ordering, either by the page's own
 * periodic check or by asking for it. Each test builds a shop and a phone whose stored session
 * names a table, then drives the page directly and looks at the addresses visited, the toasts and
 * the session left behind. The session has to be gone after a successful return, since the menu
 * would otherwise send the guest back here.
 */
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { expect, it } from 'vitest';
import { TableSessions } from '#ordering/table-session';
import { DeviceStorage } from '#platform';
import type { Shop } from '#records';
import { deviceOn, projectWith, shop } from '#testing';
import { ThanksvisitPage } from './thanksvisit.page';

const TABLE = '/home/list/shop/cafe1/Test%20Cafe/5';

/**
 * Settings passed as undefined fall back to these defaults, so table rows that leave out
 * `directorderTable` are at table 5.
 */
async function thanked(settings: Shop = {}, { minutesAgo = 200, directorderTable = '5' } = {}) {
  // Each table has its own code; 1234 below is the shop's manage password, which must not open a
  // table.
  const codes = { 'list/cafe1/tableOrder/5': { pwd: '2468' }, 'list/cafe1/tableOrder/7': { pwd: '1357' } };
  const project = await projectWith({ 'list/cafe1': shop(settings), 'list/cafe1/private/codes': { password_manage: '1234' }, ...codes });
  const tableorder = [{ shopkey: 'cafe1', lastordertime: Date.now() - minutesAgo * 60_000, directorderTable }];
  const device = await deviceOn(project, { stored: { tableorder } });
  const route = { snapshot: { paramMap: convertToParamMap({ key: 'cafe1' }) } };
  const page = device.make(ThanksvisitPage, {}, [{ provide: ActivatedRoute, useValue: route }]);
  // Starts reading the shop without waiting for it, hence the poll: the address of a table can't
  // be built before `shopdata` is there.
  page.ngOnInit();
  await expect.poll(() => page.shopdata).toBeDefined();

  const enter = async (code: string) => {
    // Not awaited yet, because the call settles only after the passcode prompt has been answered.
    const asking = page.escapeThanksvisit();
    await device.person.fill(code);
    await device.person.tap('Done');
    await asking;
  };
  return { project, device, page, enter, sessions: device.get(TableSessions), visited: device.navigation.visited };
}

// 361 minutes is just past six hours, but well short of the 480 that a restore time of 8 gives.
it.each([
  { why: 'returns after six hours', minutes: 361, options: {}, table: '5', goesTo: [TABLE] },
  { why: "waits for the shop's longer restore time", minutes: 361, options: { autoRestoreTime: 8 }, table: '5', goesTo: [] },
  { why: 'stays after a restart of the app', minutes: 361, options: {}, table: null, goesTo: [] },
])('the check $why', async ({ minutes, options, table, goesTo }) => {
  const { device, page, sessions, visited } = await thanked({ POS_options: options }, { minutesAgo: minutes });
  // Null stands for a restarted app: the stored session is still there, but without this value the
  // page neither navigates nor forgets it.
  device.gv.directorderTable = table;
  await page.initTableorder();
  expect(visited).toEqual(goesTo);
  expect(!(await sessions.of('cafe1'))).toBe(goesTo.length > 0);
});

it("only the table's order code leads back to a table that has one, and the cart finds it", async () => {
  const { device, enter, sessions, visited } = await thanked({ setTableorderPassword: true });
  // The manage password and the code of table 7 are both refused at table 5.
  for (const wrong of ['1234', '1357']) await enter(wrong);
  expect([device.person.toasts, visited]).toEqual([Array(2).fill('Password does not match'), []]);
  await enter('2468');
  expect([visited, await sessions.of('cafe1')]).toEqual([[TABLE], undefined]);
  expect(await device.get(DeviceStorage).get('ordercode')).toEqual({ shopid: 'cafe1', code: '2468' });
});

it('guests who were moved go back to their new table, by its code', async () => {
  const { enter, sessions, visited } = await thanked({ setTableorderPassword: true });
  // A session that ended at this shop outranks the stored one, so table 5's code is now wrong and
  // table 7's is right.
  sessions.endedAt = { shopkey: 'cafe1', table: '7' };
  for (const code of ['2468', '1357']) await enter(code);
  expect(visited).toEqual(['/home/list/shop/cafe1/Test%20Cafe/7']);
});

/**
 * With this option only a scanned code or a takeaway yields an address; otherwise the guest gets
 * the toast.
 */
const blocked = { POS_options: { blockTableOrderUrl: true } };
it.each([
  { why: 'a shop without order codes', settings: {}, goesTo: [TABLE] },
  {
    why: 'a takeaway',
    settings: { setTableorderPassword: true },
    directorderTable: 'takeaway',
    goesTo: ['/home/list/shop/cafe1/Test%20Cafe/takeaway'],
  },
  { why: 'a scanned code', settings: blocked, endedAt: { shopkey: 'cafe1', table: '5', qrkey: 't5' }, goesTo: ['/q/t5'] },
  { why: 'a shop that wants its code scanned anew', settings: blocked, toasts: ['Success. Please re-scan QR Code on the table'] },
])('asks for nothing on the way back to $why', async ({ settings, directorderTable, endedAt, goesTo = [], toasts = [] }) => {
  const { device, page, sessions, visited } = await thanked(settings, { directorderTable });
  sessions.endedAt = endedAt;
  await page.escapeThanksvisit();
  expect([visited, device.person.toasts, device.person.saw('alert')]).toEqual([goesTo, toasts, []]);
  expect(await sessions.of('cafe1')).toBeUndefined();
});

it('asks as the shop does by now', async () => {
  const { project, enter, visited } = await thanked();
  // Changed after the page has read the shop, so the prompt appears only because
  // `escapeThanksvisit` reads it again.
  await project.db.update('list/cafe1', { setTableorderPassword: true });
  await enter('2468');
  expect(visited).toEqual([TABLE]);
});
