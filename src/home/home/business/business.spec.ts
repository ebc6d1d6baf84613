/*
 * Plays through the business side of the home page: the staff lock, switching shops, handing the
 * device to guests, and a developer's feature switches. `atWork` opens the page with the business
 * side stored as the last one and adds helpers that answer its dialogs as a person would. Much
 * arrives by subscription after the page is open, so the tests poll for a state before acting on
 * it. Refused reads and writes stand in for trouble, and the checks then look at what must have
 * stayed the same.
 */
import { describe, expect, it } from 'vitest';
import { DeviceStorage } from '#platform';
import type { CartEntry, Shop } from '#records';
import { line, projectWith, type TestProject } from '#testing';
import { openHome, town } from '../home.fixture';
import { DeveloperCardComponent } from './developer-card.component';

const bar = { shopkey: 'bar', shopname: 'Banksia Bar', role: 'staff' };
const cafe = { shopkey: 'cafe1', shopname: 'Test Cafe', role: 'owner' };
const cart: CartEntry[] = [{ shopkey: 'cafe1', item: [line()] }];

/**
 * `stored` is taken out of `visit` and merged, so a test can add to the saved values without
 * losing the business side.
 */
async function atWork(project: TestProject, uid: string, { stored = {}, ...visit }: Parameters<typeof openHome>[1] = {}) {
  const home = await openHome(project, { uid, stored: { savedcont: 'business', ...stored }, ...visit });
  const { page, person } = home;
  return {
    ...home,
    // `undefined` means the code has not been read, and an empty one that the shop has none.
    // Typing before it is known tests something else.
    codeKnown: () => expect.poll(() => page.lock.unlockcode).toBeDefined(),
    async typeCode(code: string, button = 'Confirm') {
      // Not awaited, since it is still waiting for the dialog that the next two steps answer.
      void page.lock.unlockButton();
      await person.fill(code);
      await person.tap(button);
    },
    async switchTo(shop: object) {
      // The promise is kept and awaited last: awaiting it here would wait for a dialog that nobody
      // closes.
      const switched = page.shops.switchShop();
      await person.closeDialog({ shop });
      await switched;
    },
  };
}

describe('the staff lock', () => {
  it("opens to the shop's code, and closes again in the next shop, which has none", async () => {
    const { page, person, codeKnown, typeCode, switchTo } = await atWork(await projectWith(town), 'sam');
    await codeKnown();
    // While the shop has a code, an empty entry counts as a wrong one.
    await typeCode('');
    expect(page.lock.buttonLock).toBe(true);
    await typeCode('1111');
    expect([page.lock.buttonLock, person.toasts]).toEqual([false, ['Not matched unlock code', 'Unlocked']]);
    expect(page.gv.unlockedShop).toBe('cafe1');
    // Sam is offered no button to change the code; Olivia uses one below.
    expect(person.saw('alert')[0].buttons.map(button => button.text)).toEqual(['Cancel', 'Confirm']);

    await switchTo(bar);
    // The empty code must have replaced the old one, or the next entry would be compared with that
    // of the shop just left.
    await expect.poll(() => page.lock.unlockcode).toBe('');
    await typeCode('1111');
    expect([page.lock.buttonLock, page.gv.unlockedShop]).toEqual([true, undefined]);
    // In a shop without a code, the empty entry is the one that opens.
    await typeCode('');
    expect(page.lock.buttonLock).toBe(false);
  });

  it('stays shut while the code cannot be read', async () => {
    const project = await projectWith(town);
    // The code stays unknown, which must not be taken for a shop without one, where the empty
    // entry would unlock.
    project.refuse('read', 'list/cafe1/private');
    const { page, person, typeCode } = await atWork(project, 'sam');
    await typeCode('');
    expect([page.lock.buttonLock, person.toasts]).toEqual([true, [expect.stringContaining('not been loaded')]]);
  });

  it("takes a new code from who knows the old one, and keeps it out of the shop's public document", async () => {
    const project = await projectWith({
      ...town,
      'list/cafe1': { ...town['list/cafe1'], unlockcode: '1111' },
      'list/cafe1/private/codes': { password_manage: '1234' },
    });
    const { page, person, codeKnown, typeCode } = await atWork(project, 'olivia');
    await codeKnown();
    await typeCode('2222', 'Change Code');
    // After a wrong old code no second dialog asks for the new one.
    expect(person.sees('alert')).toBe(false);

    await typeCode('1111', 'Change Code');
    await person.fill('4321');
    await person.tap('Confirm');
    await expect.poll(() => person.toasts.at(-1)).toBe('Unlock code has been updated');
    // The other password in the same document survives, so the new code is merged in and does not
    // replace the document.
    expect(await project.db.get('list/cafe1/private/codes')).toEqual({ password_manage: '1234', unlockcode: '4321' });
    expect(await project.db.get('list/cafe1')).not.toHaveProperty('unlockcode');
    expect(page.lock.unlockcode).toBe('4321');
  });
});

describe('switching the shop', () => {
  it('stores the role as it is now, and empties the cart', async () => {
    const project = await projectWith(town);
    const { page, person, switchTo } = await atWork(project, 'olivia');
    Object.assign(page.gv, { cart, cartcount: 1 });
    // The dialog hands over the role "manager", but what is stored is "staff": the entry picked is
    // not believed about the role.
    await switchTo({ ...bar, role: 'manager' });
    expect(await project.db.get('user/olivia')).toMatchObject({ shopkey: 'bar', shopname: 'Banksia Bar', shopowner: 'staff' });
    expect([page.gv.cart, page.gv.cartcount, person.sees('loading')]).toEqual([[], 0, false]);
    await expect.poll(() => [page.role, page.authdata.shopdata?.name]).toEqual(['business', 'Banksia Bar']);
  });

  it("brings the new shop's rights along, before that shop has been read", async () => {
    const permission = { disablePOSAccess: true };
    // Puts the permission on the bar's entry alone, so it cannot take effect before the switch.
    const shoplist = town['user/sam'].shoplist?.map(entry => (entry.shopkey === 'bar' ? { ...entry, permission } : entry));
    const project = await projectWith({ ...town, 'user/sam': { ...town['user/sam'], shoplist } });
    // With this read refused, the permission can only have come from the user's own list of shops.
    project.refuse('read', 'list/bar');
    const { page, switchTo } = await atWork(project, 'sam');
    await switchTo(bar);
    await expect.poll(() => page.gv.user).toMatchObject({ shopkey: 'bar', shopPermission: permission });
  });

  it("ends automatic confirmation on this device, and moves it to the new shop's push topic", async () => {
    const stored = { autoorderconfirm: '2', autoorderconfirmTime: 15 };
    const { page, device, switchTo } = await atWork(await projectWith(town), 'olivia', { stored, push: true });
    // Narrowed to the two shops, because the device may follow other topics as well.
    const shopTopics = () => [...device.shell.push.topics].filter(topic => ['cafe1', 'bar'].includes(topic));
    // Waits until confirmation is running, as its end proves nothing if it never began.
    await expect.poll(() => [shopTopics(), page.authdata.isAutoConfirmSubscriptionActive()]).toEqual([['cafe1'], true]);
    await switchTo(bar);
    await expect.poll(() => [shopTopics(), page.authdata.isAutoConfirmSubscriptionActive()]).toEqual([['bar'], false]);
    await expect.poll(() => device.get(DeviceStorage).get('autoorderconfirm')).toBeNull();
  });

  it('goes on confirming orders for whichever of two shops the till is switched to', async () => {
    const { page, switchTo } = await atWork(await projectWith(town), 'olivia', {
      stored: { autoorderconfirm: '2', isShared: true },
    });
    // Polled as one list, so that shop, subscription and setting must agree at the same moment.
    const confirms = () => [page.authdata.shopdata?.name, page.authdata.isAutoConfirmSubscriptionActive(), page.gv.autoorderconfirm];
    await expect.poll(confirms).toEqual(['Test Cafe', true, '2']);
    await switchTo(bar);
    // On a shared till the bar begins without a setting of its own and does not take over the
    // cafe's.
    await expect.poll(confirms).toEqual(['Banksia Bar', false, null]);
    page.gv.autoorderconfirm = '3';
    await page.authdata.subscribe_autoconfirm();
    await switchTo(cafe);
    // The cafe's "2" comes back although the bar has been given "3", so each shop keeps its own.
    await expect.poll(confirms).toEqual(['Test Cafe', true, '2']);
    await switchTo(bar);
    await expect.poll(confirms).toEqual(['Banksia Bar', true, '3']);
  });

  it.each([
    { trouble: 'a refusal', toast: 'could not be switched' },
    { trouble: 'no network', toast: 'needs a connection' },
  ])('leaves all as it was after $trouble, and says so', async ({ trouble, toast }) => {
    const project = await projectWith(town);
    const { page, device, person, switchTo } = await atWork(project, 'olivia');
    page.gv.cart = cart;
    // A refusal comes from the server, while the other case cuts the device's connection, so the
    // two fail in different ways and give different messages.
    if (trouble === 'a refusal') project.refuse('write', 'user');
    else await device.db.setConnected(false);
    await switchTo(bar);
    // The cart is compared too, since a switch that succeeds empties it.
    expect([page.gv.user?.shopkey, page.gv.cart, person.sees('loading')]).toEqual(['cafe1', cart, false]);
    expect(person.toasts).toEqual([expect.stringContaining(toast)]);
  });
});

it('hands the device to a table only with its number, and warns while guests need no code to leave it', async () => {
  const project = await projectWith(town);
  const { page, device, person } = await atWork(project, 'sam', { stored: { clientTablet_number: 7 } });
  for (const [typed, password_manage] of [
    ['', null],
    ['12', '1234'],
  ] as const) {
    await project.db.set('list/cafe1/private/codes', { password_manage });
    // The warning depends on the password, so the page has to know this round's value before the
    // dialog opens.
    await expect.poll(() => page.authdata.codes?.password_manage).toBe(password_manage);
    // Checked at the start of both rounds; in the second it proves that the empty entry of the
    // first led nowhere.
    expect(device.navigation.visited).toEqual([]);
    const entered = page.entries.enterCustomerTable();
    await person.fill(typed);
    await person.tap('Enter');
    await entered;
  }
  // The field starts empty although 7 is stored, so the old table number cannot be confirmed by
  // mistake.
  expect(person.saw('alert')[0].fields?.['text'].value).toBeUndefined();
  expect(person.saw('alert').map(({ message }) => message)).toEqual([expect.stringContaining('no password'), undefined]);
  // The typed text "12" becomes the number 12, both in memory and in storage.
  expect([page.gv.clientTablet_number, await device.get(DeviceStorage).get('clientTablet_number')]).toEqual([12, 12]);
  expect(device.navigation.visited).toEqual(['/orderrecords/clienttablet']);
});

it('tells whoever opens the pickup board that only the password leads back, where there is one', async () => {
  const project = await projectWith(town);
  const { page, device, person } = await atWork(project, 'sam');
  // Whether the question is asked depends on the codes, so they must have arrived.
  await expect.poll(() => page.authdata.codes).toBeDefined();
  for (const [answer, visited] of [
    ['Cancel', []],
    ['Confirm', ['/oview']],
  ] as const) {
    const opening = page.entries.openGuestScreen('Pickup Board', '/oview');
    await person.tap(answer);
    await opening;
    // Cancelling leaves the list of visits empty, and confirming adds the board.
    expect(device.navigation.visited).toEqual(visited);
  }
  await project.db.set('list/cafe1/private/codes', {});
  await expect.poll(() => page.authdata.codes).toEqual({});
  // Awaited without a tap: without a password no question may appear, or this call would go on
  // waiting for its answer.
  await page.entries.openGuestScreen('Promotion Slider', '/pview');
  expect(device.navigation.visited).toEqual(['/oview', '/pview']);
});

it('switches one feature for a developer, and shows the stored value again when that is refused', async () => {
  const project = await projectWith({ ...town, 'user/sam': { ...town['user/sam'], developer: true } });
  // Stored beforehand, so there is a value to return to, and one that switching `voucher` must
  // leave untouched.
  await project.db.update('list/cafe1', { 'testfeature.uber': true });
  const { page, device, person } = await atWork(project, 'sam');
  const card = device.make(DeveloperCardComponent);
  await card.toggleTestFeature('voucher', true);
  // This name is answered with a message and not stored, as the checks below show.
  await card.toggleTestFeature('docketHistory', true);
  project.refuse('write', 'list');
  await card.toggleTestFeature('uber', false);

  expect((await project.db.get<Shop>('list/cafe1'))?.testfeature).toEqual({ uber: true, voucher: true });
  // The page must show `uber` as on again, since the refused change never reached the shop.
  await expect.poll(() => page.authdata.shopdata?.testfeature).toEqual({ uber: true, voucher: true });
  expect(person.toasts).toEqual(['No value docketHistory', '"uber" could not be switched. The server refused the change.']);
});
