import { expect, it } from 'vitest';
import { withDefaults } from '#records/settings';
import { hubOn, openHub } from '../hub.fixture';

const patiently = { timeout: 10_000 };

it.each([
  [{}, { deliverable: true, shopPayable: true, appPayable: false, POS_options: { cashpad: 'cashselect', displayProcess: 2 } }],
  [{}, { addorder_option: { hideprice_optionmenu: false, notetag: [] } }],
  [{ addorder_option: {} }, { addorder_option: { hideprice_optionmenu: true } }],
  [
    { takeawayable: false, gridSet: null, POS_options: { displayProcess: false as const } },
    { takeawayable: false, gridSet: [], POS_options: { displayProcess: false } },
  ],
  [{ printer_autokitchen: 2 }, { printer_autokitchen: false }],
])('reads %j as %j', (shop, meaning) => expect(withDefaults(shop)).toMatchObject(meaning));

it('stores a burst of taps in one write, and keeps what was set elsewhere', async () => {
  const { page, project, stored, shopWrites } = await openHub();
  await project.db.update('list/cafe1', { 'POS_options.cardSurcharge': 2.5 });
  for (const isOn of [true, false, true]) page.togglePOSoptions({ cashpad_changeable: isOn });
  page.togglePOSoptions({ preventCash: true });
  expect([page.shopoptions.POS_options.preventCash, page.copy.isSaving()]).toEqual([true, true]);

  await expect.poll(page.copy.isSaving, patiently).toBe(false);
  expect((await stored()).POS_options).toEqual({ cardSurcharge: 2.5, cashpad_changeable: true, preventCash: true });
  expect(shopWrites()).toHaveLength(1);
});

it.each([
  ['lacks them', {}],
  [
    'has them',
    {
      deliverable: true,
      takeawayable: true,
      dineinable: true,
      dineinOnlyInShop: false,
      dineinOnlyInShopMsg: '',
      takeawayMessageDisplay: false,
    },
  ],
])('stores both when two people change switches of one group at once, in a shop that %s', async (_, settings) => {
  const { page, project, stored } = await openHub(settings);
  const other = (await hubOn(project, { uid: 'kim' })).page;
  page.changeOrdertype({ deliverable: false });
  other.changeOrdertype({ takeawayable: false });
  await Promise.all([page.copy.flush(), other.copy.flush()]);
  const both = { deliverable: false, takeawayable: false, dineinable: true };
  expect(await stored()).toMatchObject(both);
  await expect.poll(() => [page.shopoptions, other.shopoptions]).toMatchObject([both, both]);
});

it('tells of a refused write, and stores it by itself afterwards', async () => {
  const { page, project, stored, person } = await openHub();
  project.misbehave('write', 'list/cafe1', { outcome: 'refuse', times: 1 });
  page.toggleShopOption({ menusorting_aspos: true });
  await page.copy.flush();
  expect([person.toasts, page.shopoptions.shop_options]).toEqual([
    ['The setting is not saved yet. Trying again…'],
    { menusorting_aspos: true },
  ]);
  await expect.poll(stored, patiently).toMatchObject({ shop_options: { menusorting_aspos: true } });
});

it('stores a change that was made during a write, also when the page is left', async () => {
  const { page, stored } = await openHub();
  page.toggleCartOption({ disposable: true, disableMenunote: true });
  const first = page.copy.flush();
  page.toggleCartOption({ disposable: false });
  page.ngOnDestroy();
  await first;
  expect((await stored()).cart_option).toEqual({ disposable: false, disableMenunote: true });
});

it('keeps a change without a connection, and delivers it', async () => {
  const { page, device, stored } = await openHub();
  await device.db.setConnected(false);
  page.changeOrdertype({ dineinable: false });
  await page.copy.flush();
  expect([page.shopoptions.dineinable, page.copy.isSaving()]).toEqual([false, false]);
  await device.db.setConnected(true);
  await expect.poll(stored, patiently).toMatchObject({ dineinable: false });
});

it('gives a change to the shop in which it was made, when the person is moved to another', async () => {
  const { page, project, stored } = await openHub({}, {}, { 'list/cafe2': { name: 'Second', members: ['sam'] } });
  page.toggleCartOption({ disposable: true });
  await project.db.update('user/sam', { shopkey: 'cafe2' });
  await expect.poll(stored, patiently).toMatchObject({ cart_option: { disposable: true } });
  await expect.poll(() => project.db.get('user/sam')).toMatchObject({ shopname: 'Second' });
  expect([page.shopoptions.cart_option, await project.db.get('list/cafe2')]).toEqual([{}, { name: 'Second', members: ['sam'] }]);
});

it('puts the old value back when a confirmed change is refused', async () => {
  const { page, person } = await openHub();
  await page.togglePOSTYPE('prepay');
  expect(person.toasts).toEqual(['The setting was not saved. The server refused the change.']);
  await expect.poll(() => page.shopoptions.POSTYPE).toBe('table');
});

it('stores what one switch forces on another', async () => {
  const { page, stored, shopWrites } = await openHub({ POS_options: { doneAndProcessdone: true }, KDS_options: { docketWidthLevel: 2 } });
  page.togglePOSoptions({ skipprocess: true });
  page.toggleKDS({ KDS: true, 'KDS_options.instantlyDone': true });
  await page.copy.flush();
  expect(shopWrites()).toHaveLength(1);

  page.togglePOSoptions({ hideClearAfterPayment: true });
  page.toggleAddorderOpt({ useCustomerNo: true });
  await page.copy.flush();
  page.toggleAddorderOpt({ onetouch: true });
  await page.copy.flush();
  expect(await stored()).toMatchObject({
    KDS: true,
    KDS_options: { docketWidthLevel: 2, instantlyDone: true },
    POS_options: { skipprocess: false, doneAndProcessdone: false },
    addorder_option: { onetouch: true, hideprice_optionmenu: false },
  });

  // It may be chosen all the same, and then stays whatever else is switched.
  await page.save({ 'POS_options.doneAndProcessdone': true });
  page.togglePOSoptions({ preventCash: true });
  await page.copy.flush();
  expect((await stored()).POS_options).toMatchObject({ preventCash: true, doneAndProcessdone: true });
});
