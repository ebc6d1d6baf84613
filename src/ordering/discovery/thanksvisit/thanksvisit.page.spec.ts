import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { expect, it } from 'vitest';
import { TableSessions } from '#ordering/table-session';
import type { PosOptions } from '#records';
import { deviceOn, projectWith, shop } from '#testing';
import { ThanksvisitPage } from './thanksvisit.page';

const TABLE = '/home/list/shop/cafe1/Test%20Cafe/5';

async function thanked(POS_options: PosOptions, minutesAgo = 200) {
  const project = await projectWith({ 'list/cafe1': shop({ POS_options }), 'list/cafe1/private/codes': { password_manage: '1234' } });
  const tableorder = [{ shopkey: 'cafe1', lastordertime: Date.now() - minutesAgo * 60_000, directorderTable: '5' }];
  const device = await deviceOn(project, { stored: { tableorder } });
  const route = { snapshot: { paramMap: convertToParamMap({ key: 'cafe1' }) } };
  const page = device.make(ThanksvisitPage, {}, [{ provide: ActivatedRoute, useValue: route }]);
  page.ngOnInit();
  await expect.poll(() => page.shopdata).toBeDefined();

  const enter = async (code: string) => {
    const asking = page.escapeThanksvisit();
    await device.person.fill(code);
    await device.person.tap('Done');
    await asking;
  };
  return { device, page, enter, sessions: device.get(TableSessions), visited: device.navigation.visited };
}

it.each([
  { why: 'returns after six hours', minutes: 361, options: {}, table: '5', goesTo: [TABLE] },
  { why: "waits for the shop's longer restore time", minutes: 361, options: { autoRestoreTime: 8 }, table: '5', goesTo: [] },
  { why: 'stays after a restart of the app', minutes: 361, options: {}, table: null, goesTo: [] },
])('the check $why', async ({ minutes, options, table, goesTo }) => {
  const { device, page, sessions, visited } = await thanked(options, minutes);
  device.gv.directorderTable = table;
  await page.initTableorder();
  expect(visited).toEqual(goesTo);
  expect(!(await sessions.of('cafe1'))).toBe(goesTo.length > 0);
});

it('only the right passcode forgets the visit and leads to the table', async () => {
  const { device, enter, sessions, visited } = await thanked({});
  await enter('0000');
  expect([device.person.toasts, visited]).toEqual([['Password does not match'], []]);
  await enter('1234');
  expect(visited).toEqual([TABLE]);
  expect(await sessions.of('cafe1')).toBeUndefined();
});

it.each([
  { endedAt: { shopkey: 'cafe1', qrkey: 't5' }, goesTo: ['/q/t5'], toasts: [] },
  { endedAt: undefined, goesTo: [], toasts: ['Success. Please re-scan QR Code on the table'] },
])('a shop that refuses table addresses is entered by its code: $endedAt', async ({ endedAt, goesTo, toasts }) => {
  const { device, enter, sessions, visited } = await thanked({ blockTableOrderUrl: true });
  sessions.endedAt = endedAt;
  await enter('1234');
  expect([visited, device.person.toasts]).toEqual([goesTo, toasts]);
  expect(await sessions.of('cafe1')).toBeUndefined();
});
