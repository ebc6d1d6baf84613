import { expect, it, vi } from 'vitest';
import type { Shop } from '#records';
import { deviceOn, projectWith, shop, user } from '#testing';
import { CviewPage } from './cview.page';
import { LoyaltyHandOver } from './loyalty-hand-over';

const FEED = 'list/cafe1/screen/customer';
const paid = (total: number, transactionReference: string) => ({
  total,
  paid: [{ type: 'Cash', payResponse: { result: 'APPROVED', transactionReference } }],
});

async function screen({ active = true, currentStep = 'wait-screen', fields = {} as Shop } = {}) {
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'], ...fields }),
    'list/cafe1/private/codes': { password_manage: '1234' },
    'user/sam': user({ shopkey: 'cafe1' }),
    'devices/d': { shopID: 'cafe1', deviceId: 'front', currentStep },
    [FEED]: { mode: 'bill', showbill: true, splitselected: 2, splitbill: [paid(10, 'a'), { ...paid(20, 'b'), tiptotal: 1 }, { total: 5 }] },
  });
  const device = await deviceOn(project, { uid: 'sam', session: true, stored: { viewbillmode: [{ shopkey: 'cafe1', active }] } });
  device.gv.deviceId = 'front';
  const page = device.make(CviewPage, {}, [LoyaltyHandOver]);
  page.ngOnInit();
  await device.person.tap('OK');
  await expect.poll(() => page.showbill).toBe(true);
  return { page, db: project.db, person: device.person };
}

it('stays in standby on a device whose setting is off', async () => {
  const { page, person } = await screen({ active: false });
  expect([page.showsBill, person.alerts]).toEqual([false, [expect.stringContaining('Not in use.')]]);
});

it('shows no bill that its till has left open on another day', async () => {
  const { page, db } = await screen();
  const change = (updatedDate: Date, splitselected: number) => db.update(FEED, { updatedDate, splitselected });
  await change(new Date(Date.now() - 24 * 3_600_000), 1);
  await expect.poll(() => [page.splitselected, page.showbill]).toEqual([1, false]);
  await change(new Date(), 2);
  await expect.poll(() => [page.splitselected, page.showbill]).toEqual([2, true]);
});

it("hands over the payment that staff have chosen, not the tab that was touched, until the earning's end", async () => {
  const { page, db, person } = await screen();
  page.splitselected = 1;
  await db.update('devices/d', { currentStep: 'request-client' });
  expect((await person.dialog()).inputs).toEqual({ payment: { totalPaid: 21, pspReference: 'b', source: 'Cash' } });
  await db.update('devices/d', { currentStep: 'cancelled-by-client' });
  await expect.poll(() => person.sees('modal')).toBe(false);
});

it('shows the next bill although the last earning was never ended', async () => {
  const { db, person } = await screen({ currentStep: 'confirm-earn' });
  await person.dialog();
  await db.update(FEED, { splitselected: 3 });
  await expect.poll(() => person.sees('modal')).toBe(false);
});

it('lets only staff change the background, and removes one whose file is gone', async () => {
  const { page, person } = await screen({ fields: { secondScreenBg: { path: 'shopStuff/gone.png', url: '/v0/b/gone.png' } } });
  const enter = (code: string) => person.fill(code).then(() => person.tap('Confirm'));
  const click = vi.fn();
  const picker = { click } as unknown as HTMLElement;
  await Promise.all([page.askForBackground(picker), enter('0000')]);
  await Promise.all([page.askRemoveBg(), enter('0000')]);
  expect([click.mock.calls, person.sees('alert')]).toEqual([[], false]);

  await Promise.all([page.askForBackground(picker), enter('1234')]);
  expect(click).toHaveBeenCalledOnce();
  const removing = page.askRemoveBg();
  await enter('1234');
  await Promise.all([removing, person.tap('Confirm')]);
  await expect.poll(() => [page.secondScreenBgUrl, page.uploading]).toEqual(['', false]);
});

it('shows no background from elsewhere, where whoever has left the shop could still change it', async () => {
  const { page } = await screen({ fields: { secondScreenBg: { path: '', url: 'https://a.example/v0/b/pay-here.png' } } });
  expect([page.shopdata?.secondScreenBg?.path, page.secondScreenBgUrl]).toEqual(['', '']);
});
