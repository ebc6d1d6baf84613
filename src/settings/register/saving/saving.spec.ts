/*
 * Tests how the hub reads a shop's settings and how its working copy writes them back. Most cases
 * open a hub on a test project, flip switches through page.settings, and then compare three
 * things: what the screen shows, what the database stores and which messages the person got. A
 * flush ends the quiet period at once, while a poll waits for timers, retries or the live shop to
 * catch up.
 */
import { expect, it } from 'vitest';
import { withDefaults } from '#records/settings';
import { hubOn, openHub } from '../hub.fixture';

/**
 * Vitest's poll gives up after one second by default, which is too short for a first retry pause
 * of 1000 ms or a quiet period of 1500 ms.
 */
const patiently = { timeout: 10_000 };

// Missing fields get defaults and stored ones stay, but null for gridSet becomes an empty list and
// 2 for printer_autokitchen reads as false. Whether a map exists matters too: without
// addorder_option, hideprice_optionmenu reads false, with an empty one true.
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
  // Written past the hub. It survives because the hub's write names single paths such as
  // POS_options.preventCash and never replaces the whole map.
  await project.db.update('list/cafe1', { 'POS_options.cardSurcharge': 2.5 });
  // Each tap drops the earlier unsaved value of the same path, so of true, false, true only the
  // last is sent.
  for (const isOn of [true, false, true]) page.settings.togglePOSoptions({ cashpad_changeable: isOn });
  page.settings.togglePOSoptions({ preventCash: true });
  expect([page.settings.shopoptions.POS_options.preventCash, page.settings.copy.isSaving()]).toEqual([true, true]);

  await expect.poll(page.settings.copy.isSaving, patiently).toBe(false);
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
  // In the shop that lacks the fields, each write also fills the missing ones with defaults. The
  // transaction looks up what is missing in the stored shop, so whoever comes second finds the
  // other's false and does not put the default true over it.
  const { page, project, stored } = await openHub(settings);
  const other = (await hubOn(project, { uid: 'kim' })).page;
  page.settings.changeOrdertype({ deliverable: false });
  other.settings.changeOrdertype({ takeawayable: false });
  await Promise.all([page.settings.copy.flush(), other.settings.copy.flush()]);
  const both = { deliverable: false, takeawayable: false, dineinable: true };
  expect(await stored()).toMatchObject(both);
  await expect.poll(() => [page.settings.shopoptions, other.settings.shopoptions]).toMatchObject([both, both]);
});

it('tells of a refused write, and stores it by itself afterwards', async () => {
  const { page, project, stored, person } = await openHub();
  project.misbehave('write', 'list/cafe1', { outcome: 'refuse', times: 1 });
  page.settings.toggleShopOption({ menusorting_aspos: true });
  // The flush ends with the refused first attempt. The retry hangs on a timer, so the switch still
  // shows the new value here and the stored one has to be polled for.
  await page.settings.copy.flush();
  expect([person.toasts, page.settings.shopoptions.shop_options]).toEqual([
    ['The setting is not saved yet. Trying again…'],
    { menusorting_aspos: true },
  ]);
  await expect.poll(stored, patiently).toMatchObject({ shop_options: { menusorting_aspos: true } });
});

it('stores a change that was made during a write, also when the page is left', async () => {
  const { page, stored } = await openHub();
  page.settings.toggleCartOption({ disposable: true, disableMenunote: true });
  // Not awaited, so the next toggle falls into the running write, which has already taken
  // disposable as true.
  const first = page.settings.copy.flush();
  page.settings.toggleCartOption({ disposable: false });
  // The flush on destroy finds the group being written and returns. The running write then sees an
  // unsaved change left over and sends it, so awaiting `first` covers both writes.
  page.ngOnDestroy();
  await first;
  expect((await stored()).cart_option).toEqual({ disposable: false, disableMenunote: true });
});

it('keeps a change without a connection, and delivers it', async () => {
  const { page, device, stored } = await openHub();
  await device.db.setConnected(false);
  page.settings.changeOrdertype({ dineinable: false });
  await page.settings.copy.flush();
  // A queued write counts as saved: the copy takes the change over into what it shows as stored,
  // and the database delivers it later.
  expect([page.settings.shopoptions.dineinable, page.settings.copy.isSaving()]).toEqual([false, false]);
  await device.db.setConnected(true);
  await expect.poll(stored, patiently).toMatchObject({ dineinable: false });
});

it('gives a change to the shop in which it was made, when the person is moved to another', async () => {
  const { page, project, stored } = await openHub({}, {}, { 'list/cafe2': { name: 'Second', members: ['sam'] } });
  page.settings.toggleCartOption({ disposable: true });
  await project.db.update('user/sam', { shopkey: 'cafe2' });
  await expect.poll(stored, patiently).toMatchObject({ cart_option: { disposable: true } });
  // The user's record gets the new name when the hub opens the second shop, so from here on the
  // page shows cafe2.
  await expect.poll(() => project.db.get('user/sam')).toMatchObject({ shopname: 'Second' });
  expect([page.settings.shopoptions.cart_option, await project.db.get('list/cafe2')]).toEqual([{}, { name: 'Second', members: ['sam'] }]);
});

it('puts the old value back when a confirmed change is refused', async () => {
  const { page, person } = await openHub();
  await page.counter.togglePOSTYPE('prepay');
  expect(person.toasts).toEqual(['The setting was not saved. The server refused the change.']);
  await expect.poll(() => page.settings.shopoptions.POSTYPE).toBe('table');
});

it('stores what one switch forces on another', async () => {
  const { page, stored, shopWrites } = await openHub({ POS_options: { doneAndProcessdone: true }, KDS_options: { docketWidthLevel: 2 } });
  page.settings.togglePOSoptions({ skipprocess: true });
  page.settings.toggleKDS({ KDS: true, 'KDS_options.instantlyDone': true });
  await page.settings.copy.flush();
  expect(shopWrites()).toHaveLength(1);

  page.settings.togglePOSoptions({ hideClearAfterPayment: true });
  // This creates the addorder_option map, and in an existing map a missing hideprice_optionmenu
  // reads as true. The false expected below therefore has to be stored explicitly, or prices would
  // vanish through an unrelated switch.
  page.settings.toggleAddorderOpt({ useCustomerNo: true });
  await page.settings.copy.flush();
  page.settings.toggleAddorderOpt({ onetouch: true });
  await page.settings.copy.flush();
  expect(await stored()).toMatchObject({
    KDS: true,
    KDS_options: { docketWidthLevel: 2, instantlyDone: true },
    POS_options: { skipprocess: false, doneAndProcessdone: false },
    addorder_option: { onetouch: true, hideprice_optionmenu: false },
  });

  // It may be chosen all the same, and then stays whatever else is switched.
  await page.settings.copy.save({ 'POS_options.doneAndProcessdone': true });
  page.settings.togglePOSoptions({ preventCash: true });
  await page.settings.copy.flush();
  expect((await stored()).POS_options).toMatchObject({ preventCash: true, doneAndProcessdone: true });
});
