/*
 * Runs the hub's operations against a test project while a simulated person answers their alerts.
 * A typical test opens a hub with some stored settings, starts an operation without awaiting it,
 * answers, and then awaits the end, since an operation cannot finish while its question is open.
 * Results are read back from the stored shop, the device's storage, or the alerts and toasts the
 * person saw. The shop under test is cafe1, and other documents are passed in by their paths.
 */
import { describe, expect, it } from 'vitest';
import { arrayUnion, DeviceStorage } from '#platform';
import type { ShopCodes, UserProfile } from '#records';
import { newTable } from '#records/layout';
import { menuItem, order, type Person, stamp } from '#testing';
import { hubOn, openHub } from '../hub.fixture';
import { inMap } from '../saving/changes';
import { AddOrderComponent } from './add-order/add-order.component';
import { CustomerTabletComponent } from './customer-tablet/customer-tablet.component';
import { BackupComponent } from './developer/backup.component';
import { DeveloperComponent } from './developer/developer.component';
import { hourLabel } from './pos/counter';
import { PosOptionComponent } from './pos/pos-option.component';
import { PosSettingComponent } from './pos/pos-setting.component';
import { orderWays } from './printing/order-ways';
import { CustomerScreensComponent } from './screens/customer-screens.component';

/** Fills in the alert that `asking` has opened, and waits for the operation's end. */
async function answer(person: Person, asking: Promise<unknown>, typed: string | Record<string, string>, button: string) {
  await person.fill(typed);
  // Both are awaited together, because the operation ends only after the tap has answered it.
  await Promise.all([person.tap(button), asking]);
}

/**
 * Ticks and taps without waiting for the operation, so it also suits the first of two alerts in a
 * row. Callers await the operation themselves.
 */
async function choose(person: Person, label: string, button: string) {
  await person.tick(label);
  await person.tap(button);
}

describe('the counter', () => {
  // An ordinary user gets 7 hours to pick from and an admin all 24. The suffix on the admin's row
  // belongs to the picker alone: "PM 0 (adm/dev)" is stored as 12 and then shown as "PM 0".
  it.each([
    [{}, 7, 'AM 4', 4, 'AM 4'],
    [{ admin: true }, 24, 'PM 0 (adm/dev)', 12, 'PM 0'],
  ])('offers %j %i closing hours', async (who, hours, row, resettime, label) => {
    const { page, person, stored } = await openHub({}, who);
    await Promise.all([page.counter.setResettime(), person.pick(row)]);
    expect(person.saw('picker')[0].columns[0].options).toHaveLength(hours);
    expect([(await stored()).resettime, page.counter.resettimetxt]).toEqual([resettime, label]);
  });

  it('asks before a closing hour takes open orders off the board', async () => {
    const hour = new Date().getHours();
    const placed = (orderno: string, hoursAgo: number, processdone: true | null = null) =>
      order({ orderno, orderdate: stamp(new Date(Date.now() - hoursAgo * 3_600_000)), detail: { processdone } });
    // Three orders that differ in one respect each: 301 is three hours old and open, 302 is as old
    // but done, and 303 is open but new.
    const orders = { 'order/a': placed('301', 3), 'order/b': placed('302', 3, true), 'order/c': placed('303', 0) };
    // The closing hour starts as the next full hour. At 14:20 that is 15, so the board reaches
    // back to yesterday 15:00; picking 14 moves its start to today 14:00, and the orders from
    // 11:20 drop off. The remainder turns 24 into 0.
    const { page, person, stored } = await openHub({ resettime: (hour + 1) % 24 }, { admin: true }, orders);
    const picking = async () => {
      const changing = page.counter.setResettime();
      // Hours after 6 carry the suffix, as they are offered to admins and developers only.
      await person.pick(hourLabel(hour) + (hour > 6 ? ' (adm/dev)' : ''));
      // Wrapped in an object because an async function waits for a promise it returns. Returned
      // bare, it would hold up the test before anyone could answer the alert.
      return { changing };
    };
    const { changing } = await picking();
    await Promise.all([changing, person.tap('Cancel')]);
    // The pattern ends right after #301, so neither the finished order nor the new one may be
    // named. Cancelling keeps the earlier hour.
    expect([person.alerts, (await stored()).resettime]).toEqual([[expect.stringMatching(/board: #301$/)], (hour + 1) % 24]);
    await Promise.all([(await picking()).changing, person.tap('Change')]);
    expect((await stored()).resettime).toBe(hour);
  });

  it('opens the tablets that were locked when their lock control goes, but not those of guests who are paying', async () => {
    // One table is locked, one is held for a guest at checkout and one is open.
    const locks = [true, 'checkout', false] as const;
    const gridSet = locks.map((clientTabletLock, at) => ({ ...newTable(at + 1), clientTabletLock }));
    const { section, stored } = await openHub({ gridSet });
    section(CustomerTabletComponent).toggleClientTabletActivation({ activation: false });
    const now = async () => (await stored()).gridSet?.map(cell => cell.clientTabletLock);
    await expect.poll(now).toEqual(expect.arrayContaining([false, 'checkout']));
    expect(await now()).not.toContain(true);
  });

  it('keeps surcharge and card fee within their bounds', async () => {
    const { page, person, stored } = await openHub();
    // The rows run on one hub, so their order matters. 150 is capped at 100 as surcharge but gives
    // no card fee; 12.7 is cut to 12 as surcharge and kept whole as card fee. An empty entry
    // leaves the surcharge at the 12 from the row before and sets the card fee to 0, and -5 makes
    // both 0.
    for (const [typed, surcharge, cardSurcharge] of [
      ['150', 100, 0],
      ['12.7', 12, 12.7],
      ['', 12, 0],
      ['-5', 0, 0],
    ] as const) {
      await answer(person, page.counter.surcharge(), typed, 'Confirm');
      await answer(person, page.counter.setCardSurcharge(), typed, 'Done');
      // The typed text is passed as the message, so a failure tells which row it came from.
      expect(await stored(), typed).toMatchObject({ surcharge, POS_options: { cardSurcharge } });
    }
  });

  it('stores an empty minimum order where none was set, as that turns the usual one off', async () => {
    const { page, stored, person } = await openHub();
    await answer(person, page.customerOrders.setMinimumOrder(), '', 'Confirm');
    // The field has to be there with an empty string, because a missing field would mean the usual
    // minimum applies.
    expect((await stored()).cart_option).toEqual({ minimumOrderCount: '' });
  });

  it('keeps notices that were set elsewhere while their alert stood open', async () => {
    const { page, person, project, stored } = await openHub({ customer_options: { ordernotice_dinein: 'Enjoy', appFeeRate: 2 } });
    const asking = page.customerOrders.setOrderdoneMessage();
    const elsewhere = { ordernotice_dinein: 'Sit down', ordernotice_delivery: 'On its way' };
    // Written while the alert is open, so the alert still shows the old "Enjoy".
    await project.db.update('list/cafe1', inMap('customer_options', elsewhere));
    await answer(person, asking, { generalmsg: 'Thanks' }, 'Confirm');
    // Only the notice that was typed may be written. Saving the whole alert would bring back
    // "Enjoy" and lose the delivery notice.
    expect((await stored()).customer_options).toEqual({ ...elsewhere, ordernotice_general: 'Thanks', appFeeRate: 2 });
  });
});

describe('codes', () => {
  // An opened staff lock counts for its own shop alone: cafe2 being open leaves cafe1 locked.
  // Managers are not locked, and neither is staff with admin rights.
  it.each<{ who: UserProfile; unlockedShop?: string; isLocked: boolean }>([
    { who: { shopowner: 'staff' }, isLocked: true },
    { who: { shopowner: 'staff' }, unlockedShop: 'cafe2', isLocked: true },
    { who: { shopowner: 'staff' }, unlockedShop: 'cafe1', isLocked: false },
    { who: { shopowner: 'manager' }, isLocked: false },
    { who: { shopowner: 'staff', admin: true }, isLocked: false },
  ])('for $who, with the staff lock of $unlockedShop open, the hub is locked: $isLocked', async ({ who, unlockedShop, isLocked }) => {
    const { page } = await openHub({}, who);
    page.gv.unlockedShop = unlockedShop;
    expect(page.gv.isStaffLocked).toBe(isLocked);
  });

  it('are kept from customers, and the newest one locks the drawer', async () => {
    const { page, section, person, project, stored } = await openHub({ password_manage: '1111', unlockcode: '7' }, { shopowner: 'owner' });
    // The codes leave the shop's document some time after the hub opens, so this waits for the
    // move before changing them.
    await expect.poll(stored).not.toHaveProperty('unlockcode');
    await answer(person, section(PosOptionComponent).codes.setManagementPassword(), '1234', 'Enter');
    await answer(person, section(PosOptionComponent).codes.setUnlockCode(), '', 'Enter');
    // The empty entry for the unlock code has changed nothing, so 7 is still there beside the new
    // password.
    expect(await project.db.get('list/cafe1/private/codes')).toEqual({ password_manage: '1234', unlockcode: '7' });
    expect(await stored()).not.toHaveProperty('password_manage');

    // The replaced password 1111 must be refused and leave the drawer as it was; 1234 is then
    // accepted.
    await answer(person, section(PosOptionComponent).codes.toggleCashdrawerPwd(true), '1111', 'Confirm');
    expect(page.settings.shopoptions.lockCashdrawer).toBe(false);
    await answer(person, section(PosOptionComponent).codes.toggleCashdrawerPwd(true), '1234', 'Confirm');
    expect([person.toasts, (await stored()).lockCashdrawer]).toEqual([['Password for management is incorrect', 'Updated'], true]);
  });

  it('are changed by a waiter only with the management password, and not where there is none', async () => {
    const codes = { 'list/cafe1/private/codes': { password_manage: '1234', unlockcode: '7' } };
    const { section, person, project } = await openHub({}, { shopowner: 'staff' }, codes);
    // Types the new password first and the current one second, then returns what is stored, so one
    // call shows whether the change went through.
    const change = async (current: string) => {
      const changing = section(PosOptionComponent).codes.setManagementPassword();
      await person.fill('6666');
      await person.tap('Enter');
      await person.fill(current);
      await person.tap('Confirm');
      // A refused password leaves a question open. It has to be cancelled, or the operation would
      // never end.
      if (person.question) await person.tap('Cancel');
      await changing;
      return (await project.db.get<ShopCodes>('list/cafe1/private/codes'))?.password_manage;
    };
    // 7 is the unlock code and does not stand in for the management password, so the first try
    // changes nothing.
    expect([await change('7'), await change('1234')]).toEqual(['1234', '6666']);
    await project.db.merge('list/cafe1/private/codes', { password_manage: '' });
    // With no password set, an empty answer must not count as a match.
    expect(await change('')).toBe('');
  });
});

it('lets staff unlock what the shop has locked only with the password', async () => {
  const locked = { POSTYPE: 'table', addorder_option: { lockdocket: true }, POS_options: { lockCancelOrder: true } } as const;
  const { section, person, stored } = await openHub(locked, { shopowner: 'staff' });
  // Kept as functions, so that the second operation starts only after the first has been
  // cancelled.
  for (const open of [
    () => section(AddOrderComponent).toggleLockCancelOrder(false),
    () => Promise.all([section(AddOrderComponent).lockDocketModify(), choose(person, 'Unlock', 'Save')]),
  ]) {
    const opening = open();
    await expect.poll(() => person.question?.header).toBe('Enter Password');
    await Promise.all([person.tap('Cancel'), opening]);
    // Backing out of the password question must leave both locks in place, even though Unlock was
    // already chosen for the docket.
    expect(await stored()).toMatchObject(locked);
  }
});

describe('the card terminal', () => {
  it("is the platform's only once the shop has an account, which a later edit leaves as it is set", async () => {
    const { section, person, device, stored } = await openHub({}, { developer: true });
    const kind = () => device.get(DeviceStorage).get('eftPOS');
    await Promise.all([section(PosSettingComponent).terminal.toggleeftPOSTYPE('servora'), person.tap('OK')]);
    // Without an account the choice ends in an alert, and no terminal kind reaches the device's
    // storage.
    expect([person.alerts[0], await kind()]).toEqual([expect.stringContaining('Setup Incomplete'), null]);

    await answer(person, section(DeveloperComponent).terminalAccount.setEFTPOSDATA(), { storeName: 'Cafe' }, 'Confirm');
    await section(DeveloperComponent).terminalAccount.toMerchantBank();
    // Fills in the plan alone, so the shop name and the bank setting from the steps before must
    // survive this second edit.
    await answer(person, section(DeveloperComponent).terminalAccount.setEFTPOSDATA(), { planName: 'Gold' }, 'Confirm');
    expect((await stored()).EFTPOS).toMatchObject({ mode: 'servora', plan: 'Gold', toMerchantBank: false, detail: { storeName: 'Cafe' } });
    await section(PosSettingComponent).terminal.toggleeftPOSTYPE('servora');
    expect([device.gv.eftPOS, await kind()]).toEqual(['servora', 'servora']);
  });

  it('takes payments under a new id at once, but not after a wrong answer', async () => {
    const { section, person, device } = await openHub({ EFTPOS: { mode: 'servora', detail: { defaultDeviceID: 'T1' } } });
    const inForce = () => [device.gv.EFTPOSDATA.detail?.defaultDeviceID, device.gv.adsetting.integratedReceipt];
    await answer(
      person,
      section(PosSettingComponent).terminal.showADSetting(),
      { tid: 'T2', integratedReceipt: 'y', merchantCopy: 'ok' },
      'Confirm',
    );
    // "ok" is none of the accepted answers, so the whole form is turned down: the valid id T2 is
    // not taken over either.
    expect([person.toasts, inForce()]).toEqual([['Please choose y|yes|n|no. Try again.'], ['T1', false]]);
    await answer(
      person,
      section(PosSettingComponent).terminal.showADSetting(),
      { tid: 'T2', integratedReceipt: 'YES', merchantCopy: '' },
      'Confirm',
    );
    // Capitals are accepted and an empty answer is allowed. The id is in force without reopening
    // the hub and is also kept on the device.
    expect([inForce(), await device.get(DeviceStorage).get('adyID')]).toEqual([['T2', true], { tid: 'T2' }]);
  });
});

describe('order entry', () => {
  it('takes each tag once, and fifteen at most', async () => {
    // Fourteen tags leave room for exactly one more.
    const notetag = Array.from({ length: 14 }, (_, at) => `Tag ${at}`);
    const { section, person, stored } = await openHub({ addorder_option: { notetag } });
    // The tries build on each other: the empty one and the exact repeat are refused, "tag 3"
    // differs by its capital and takes the fifteenth place, and "More" finds the list full.
    for (section(AddOrderComponent).tagKeyword of ['', 'Tag 3', 'tag 3', 'More']) await section(AddOrderComponent).noteTagInputFunc_new();
    expect(person.toasts).toEqual([
      'The tag should be a character at least.',
      'This tag is already entered.',
      'Tag Save Success.',
      'All tags have been entered.',
    ]);
    // Deletes by position; Tag 5 sits at index 5 because the tags are numbered from 0.
    await section(AddOrderComponent).delkeyword(5);
    expect((await stored()).addorder_option?.notetag).toEqual([...notetag.filter(tag => tag !== 'Tag 5'), 'tag 3']);
  });

  it('renames and removes a common option in the items too, and touches nothing else of them', async () => {
    const [onion, sauce, leek] = ['Onion', 'Sauce', 'Leek'].map(name => ({ randomkey: name, name }));
    const burger = 'list/cafe1/menu/burger';
    const menu = { [burger]: menuItem({ commonOptions: [{ ...onion, active: true }, sauce] }), 'list/cafe1/menu/tea': menuItem() };
    const { section, person, project, stored } = await openHub({ addorder_option: { commonOptions: [onion, sauce] } }, {}, menu);
    const renaming = section(AddOrderComponent).commonOptions.editCommonOptions(onion);
    // The item sells out while the rename is still being typed, and the rename must not undo that.
    await project.db.update(burger, { soldout: true });
    await answer(person, renaming, { name: 'Shallot' }, 'Edit');
    // Slows down one write to the shop, which leaves time for a change from elsewhere to arrive
    // during the removal.
    project.misbehave('write', 'list/cafe1', { delayMs: 500, times: 1 });
    const removing = answer(person, section(AddOrderComponent).commonOptions.editCommonOptions(sauce), {}, 'Remove');
    // Once the delay is used up, the slowed write is under way and the next update falls in the
    // middle of it.
    await expect.poll(() => project.cloud.switches.list(project.id)).toEqual([]);
    await project.db.update('list/cafe1', { 'addorder_option.commonOptions': arrayUnion(leek) });
    await removing;

    const shallot = { randomkey: 'Onion', name: 'Shallot', printtext: '' };
    // Leek was added during the removal and has to stay, so the list cannot be written back as it
    // was read.
    expect((await stored()).addorder_option?.commonOptions).toEqual([shallot, leek]);
    // The item's own active mark is not part of the shop's option and must outlast the rename.
    expect(await project.db.get(burger)).toMatchObject({ soldout: true, commonOptions: [{ ...shallot, active: true }] });
    expect(await project.db.get('list/cafe1/menu/tea')).toEqual(menu['list/cafe1/menu/tea']);
  });
});

describe('automatic confirmation', () => {
  it('starts with its time, runs on when the time is cancelled, and ends', async () => {
    const { page, person, project, device } = await openHub();
    const onDevice = () => Promise.all(['autoorderconfirm', 'autoorderconfirmTime'].map(key => device.get(DeviceStorage).get(key)));
    const starting = page.printing.autoorderconfirmAlert();
    // The first alert asks for the state, the second for the time; the operation ends after both.
    await choose(person, 'Preparing', 'Done');
    await Promise.all([choose(person, '15 mins', 'Done'), starting]);

    const cancelled = page.printing.autoorderconfirmAlert();
    await person.tap('Done');
    await Promise.all([choose(person, '1 hour', 'Cancel'), cancelled]);
    // The state was confirmed again but the time cancelled, so the earlier pair stays: 2 for
    // Preparing and 15 for the minutes.
    expect(await onDevice()).toEqual(['2', '15']);
    await project.db.set('order/a', order({ state: 1, orderdate: stamp(new Date()) }));
    // A new order moves from state 1 to 2 by itself, which shows that the confirmation is still
    // running.
    await expect.poll(() => project.db.get('order/a')).toMatchObject({ detail: { state: 2 } });

    await Promise.all([page.printing.autoorderconfirmAlert(), choose(person, 'NO AUTO CONFIRM', 'Done')]);
    // Ending it clears both stored values and the subscription; values left on the device would
    // contradict the stopped state.
    expect([await onDevice(), page.authdata.isAutoConfirmSubscriptionActive()]).toEqual([[null, null], false]);
    expect(person.toasts).toEqual(expect.arrayContaining(['Started Auto Confirm', 'Disabled Auto Confirm']));
  });

  it.each([
    [{}, ['New, Manual print', 'New, Manual print', 'New, Manual print']],
    [{ autoPrint: true, skipprocess: true }, ['Done, Auto Print', 'New, Confirm & Print', 'New, Confirm & Print']],
    [{ autoPrint: true, KDS: true, mode: '0' }, ['Preparing, Auto Print', 'Preparing, Auto Print', '→Done, Auto Print']],
  ])('shows the ways of staff, table and online orders with %j', (switches, ways) => {
    const shown = orderWays({ KDS: false, autoPrint: false, mode: false, ...switches });
    // Each way is flattened to its starting state, an arrow with the state it moves to, and the
    // printing. "→Done, Auto Print" is therefore a way without a starting state.
    expect(
      shown.map(({ starts, movesTo, printing }) => `${starts?.label ?? ''}${movesTo ? `→${movesTo.label}` : ''}, ${printing}`),
    ).toEqual(ways);
  });
});

describe('screens', () => {
  it("stores all the pickup board's parts, and the customer display for this shop alone", async () => {
    const { project, stored } = await openHub({ pickupboard_orderstate: { neworder: true, ready: true } });
    // A second hub on the same project, whose device already has the customer display on for
    // another shop.
    const { section, person, device } = await hubOn(project, { stored: { viewbillmode: [{ shopkey: 'other', active: true }] } });
    await Promise.all([section(CustomerScreensComponent).setPickupboardStatetype(), person.tap('Confirm')]);
    // Confirming without a change still writes the two flags that were never stored, as false.
    expect((await stored()).pickupboard_orderstate).toEqual({ neworder: true, preparing: false, ready: true, message: false });

    expect(device.gv.viewbillmode).toBe(false);
    await section(CustomerScreensComponent).toggleCustomerscreen(true);
    // The entry of the other shop stays, and this shop's is added after it.
    expect(await device.get(DeviceStorage).get('viewbillmode')).toEqual(['other', 'cafe1'].map(shopkey => ({ shopkey, active: true })));
  });
});

describe('for developers', () => {
  it('adds a partner once, and only a shop', async () => {
    const { section, person, stored } = await openHub(
      { franchiseList: [{ shopkey: 'gone' }] },
      { developer: true },
      { 'list/cafe2': { name: 'Two' } },
    );
    // The first key is trimmed and added without a toast, and its repeat is reported as existing.
    // An unknown shop, a path below a shop and two dots are all wrong keys.
    for (const key of [' cafe2 ', 'cafe2', 'nowhere', 'cafe2/menu', '..'])
      await answer(person, section(DeveloperComponent).franchise.addfranchise(), key, 'Add');
    expect(person.toasts).toEqual(['Exists shop', 'Wrong shopkey', 'Wrong shopkey', 'Wrong shopkey']);
    // A partner can be removed even though no shop of that key was set up.
    await Promise.all([section(DeveloperComponent).franchise.removefranchise(), choose(person, 'gone', 'Delete')]);
    expect((await stored()).franchiseList).toEqual([{ shopkey: 'cafe2' }]);
  });

  it('stamps a backup only when its copies are stored', async () => {
    const menu = { 'list/cafe1/menu/tea': menuItem(), 'list/cafe1/menu/pie': menuItem() };
    const { section, person, project, stored } = await openHub({}, { developer: true }, menu);
    const backUpBoth = async () => {
      await Promise.all([section(BackupComponent).storebackup(), person.tap('Confirm')]);
      await Promise.all([section(BackupComponent).menubackup(), person.tap('Confirm')]);
    };
    const allow = project.refuse('write', 'listbackup');
    await backUpBoth();
    // Both backups report their failure, and no field ending in "backup" may appear on the shop.
    expect([person.toasts.length, Object.keys(await stored()).filter(field => field.endsWith('backup'))]).toEqual([2, []]);

    allow();
    await backUpBoth();
    const { lastStorebackup } = await stored();
    await backUpBoth();
    // The stamp was read before the last run, yet it matches the copy: the shop is copied first
    // and stamped afterwards, so a copy carries the stamp of the run before.
    expect(await project.db.get('listbackup/cafe1')).toMatchObject({ name: 'Cafe', lastStorebackup });
    // Two items in two successful runs make four copies; the refused run left none.
    expect(await project.db.list({ collection: 'listbackup/cafe1/menu' })).toHaveLength(4);
  });
});
