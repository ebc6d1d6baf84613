/*
 * Follows people who sign in and out, and what a device keeps for them when the network, the shop
 * or the required version changes. The till journeys take the browser context offline at a chosen
 * point and then look at the browser's storage or at the documents on the server. The order around
 * that point carries the meaning, since a change saved while offline can wait only on the device.
 * The phone journey instead steers the shell object in the page, which plays the back button,
 * links and the connection.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { ShopCodes } from '#records';
import { signIns } from '../cloud/seed';
import { openWorld, PROJECT } from './open-world';
import { openDrawer, registerByPhone, signInAtShop } from './sign-in-steps';
import { button, tap } from './steps';

/**
 * The seed must hold an owner: the ! only quiets the compiler, and undefined would surface at the
 * first use.
 */
const owner = signIns.find(({ role }) => role === 'owner')!;

/** All that the SDK and the app have stored in the browser. */
const cacheOf = (page: Page) =>
  page.evaluate(async () => {
    // Turns an IndexedDB request into a promise. The handlers are set in the same turn in which
    // the request is made, so its event cannot come before them.
    const settled = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => Object.assign(request, { onsuccess: () => resolve(request.result), onerror: reject }));
    const found: unknown[] = [Object.entries(localStorage), Object.entries(sessionStorage)];
    // No version is passed, so each database opens at the one it has. Every store is then read
    // whole, in a transaction of its own.
    for (const { name } of await indexedDB.databases()) {
      const database = await settled(indexedDB.open(name!));
      for (const store of database.objectStoreNames) found.push(await settled(database.transaction(store).objectStore(store).getAll()));
      // A connection left open would hold up the app when it wants to delete or upgrade the
      // database.
      database.close();
    }
    // One string for everything lets the journeys search with toContain, wherever a value lies.
    return JSON.stringify(found);
  });
const pathOf = (page: Page) => new URL(page.url()).pathname;

it('registers a new person by phone from the drawer', async () => {
  const world = await openWorld();
  const page = await world.open('/home');
  await registerByPhone(world, page, '0412345678', 'Jo Lee');

  await page.locator('app-side-menu').getByText('Jo Lee').waitFor();
  // The number is stored with +61 in place of the leading 0, so a query for the typed form would
  // find nothing.
  const [created] = world.documents.list({ collection: 'user', where: [['contact', '==', '+61412345678']] });
  expect(created.data).toMatchObject({
    accounttype: 'Personal',
    name: 'Jo Lee',
    email: null,
    platform: 'web',
    createdDate: expect.any(Date),
  });
});

it('keeps what a till saves offline after its very first sign-in, and delivers it when the page is opened again', async () => {
  const world = await openWorld({ expectedErrors: /ERR_INTERNET_DISCONNECTED|Could not reach|cleardot/ });
  const page = await world.open('/home', { screen: 'tablet' });
  await signInAtShop(page, owner);

  await page.goto('/q/takeaway');
  await button(page, 'Add menu item').click();
  const editor = page.locator('app-addmenu');
  await editor.getByLabel('Menu Name').fill('Chai');
  await editor.getByRole('textbox', { name: '* Category' }).pressSequentially('drinks');
  await editor.getByLabel('Takeaway price').fill('5');
  // The context holds the storage and the offline state, and has to outlast the page that is
  // closed below.
  const till = page.context();
  await till.setOffline(true);
  // The editor must close without a network, so saving cannot wait for the server. Once the page
  // is closed too, the dish exists only in the browser's storage.
  await button(editor, 'Save').click();
  await editor.waitFor({ state: 'detached' });
  await page.close();

  await till.setOffline(false);
  // A new page of the same context has to find the unsent dish and deliver it, with nobody signing
  // in again.
  await (await till.newPage()).goto('/home');
  const stored = () => world.documents.list({ collection: 'list/wattle/menu', where: [['name', '==', 'Chai']] });
  await expect.poll(stored, { timeout: 30_000 }).toHaveLength(1);
});

it('leaves nothing of the shop on a till whose waiter signs out on the account page, even without a network', async () => {
  const world = await openWorld({ expectedErrors: /ERR_INTERNET_DISCONNECTED|Could not reach|cleardot/ });
  const page = await world.open('/home', { screen: 'tablet' });
  await signInAtShop(page, owner);
  const menu = await openDrawer(page);
  await menu.getByText('Wattle & Rye').waitFor();
  await menu.getByText('My details').click();
  await page.getByText('Your account is activated').waitFor();
  const { password_clearbill: code } = world.documents.get<ShopCodes>('list/wattle/private/codes')!;
  const hellos = () => world.cloud.firestore.journal.writes(PROJECT).filter(({ fields }) => fields.includes('lastConnect'));
  // One from each start of the app.
  await expect.poll(hellos).toHaveLength(2);
  await expect.poll(() => cacheOf(page)).not.toContain('pending');
  // The code must be seen in the cache first, or its absence at the end would prove nothing.
  await expect.poll(() => cacheOf(page)).toContain(code);

  await page.context().setOffline(true);
  await tap(page, 'Sign Out');
  await tap(page.locator('ion-alert'), 'Sign Out');
  await page.getByText('Your order records will be').waitFor();
  // The page reloads by itself once the network is back, so the wait for load is set up before
  // going online. The cache is read only after the message has come up again.
  await Promise.all([page.waitForEvent('load'), page.context().setOffline(false)]);
  await page.getByText('Your order records will be').waitFor();
  const left = await cacheOf(page);
  for (const trace of [code!, 'Wattle & Rye', owner.email]) expect(left).not.toContain(trace);
});

it('has nobody wait for what a colleague has left unsent on the till', async () => {
  const world = await openWorld({ expectedErrors: /ERR_INTERNET_DISCONNECTED|Could not reach|cleardot/ });
  const page = await world.open('/home', { screen: 'tablet' });
  const toAccount = async () => {
    await (await openDrawer(page)).getByText('My details').click();
    await page.getByText('Your account is activated').waitFor();
  };
  // Answers just the first question. Whoever leaves changes unsent is asked a second one, which
  // the caller has to answer.
  const signOut = async () => {
    await tap(page, 'Sign Out');
    await tap(page.locator('ion-alert', { hasText: 'You can simply resign-in' }), 'Sign Out');
  };
  await signInAtShop(page, owner);
  await toAccount();
  // Going offline before the name is changed keeps the change on the till.
  await page.context().setOffline(true);
  await page.getByLabel('Name').fill('Olivia Rose');
  await tap(page, 'Save');
  await signOut();
  await tap(page.locator('ion-alert', { hasText: 'Not everything is saved yet' }), 'Sign Out');
  await page.getByText('Your order records will be').waitFor();
  await page.context().setOffline(false);

  await signInAtShop(
    page,
    signIns.find(({ role }) => role === 'staff')!,
    { restarts: false },
  );
  // The pattern leaves the last name open, so the old and the new one both pass.
  await tap(page.locator('ion-alert', { hasText: /Olivia \w+ signed out here/ }), 'OK');
  await toAccount();
  // No second question may come now: the unsent change belongs to the owner, and signing out leads
  // straight to the message.
  await signOut();
  await page.getByText('Your order records will be').waitFor();
  await signInAtShop(page, owner, { restarts: false });
  // The change made offline has outlasted the colleague's visit and reaches the server after the
  // owner's return.
  await expect.poll(() => world.documents.get('user/owner')).toMatchObject({ name: 'Olivia Rose' });
});

it('shows the menu to a guest whose browser blocks site data', async () => {
  const profile = await (await openWorld()).profile();
  // The getters throw on mere access, so even a check whether window.localStorage exists fails. An
  // init script runs before the page's own scripts, which therefore cannot get hold of the storage
  // earlier.
  await profile.addInitScript(`for (const name of ['localStorage', 'sessionStorage', 'indexedDB'])
    Object.defineProperty(window, name, { get() { throw new DOMException('Access is denied.', 'SecurityError'); } })`);
  const page = await profile.newPage();
  await page.goto('/q/t12');
  await page.locator('button.sv-item').first().waitFor();
});

it('plays a phone: link, back button, network loss, a changed shop and a forced update', async () => {
  const world = await openWorld();
  // The same owner uses both devices: the tablet is there to switch the shop while the phone is
  // cut off.
  const [page, tablet] = await Promise.all([
    world.open('/home', { as: 'owner', shell: 'android&version=2.3.9' }),
    world.open('/home', { as: 'owner', screen: 'tablet', stored: { savedcont: 'business' } }),
  ]);
  // All staff can read the device's id, also who leaves. It must not tell whole the token by which its pushes are heard.
  await page.waitForFunction('globalThis.shell');
  const [id, token] = await page.evaluate<string[]>('Promise.all([shell.device.id(), shell.push.token()])');
  // Splitting at the id shows what surrounds it: push-ID-android-x1y2z3 gives push- and
  // -android-x1y2z3. At least six characters must follow that the id does not tell.
  expect(token.split(id)).toEqual(['push-', expect.stringMatching(/^-android-\w{6,}$/)]);

  const drawer = await openDrawer(page);
  await drawer.getByText('Wattle & Rye').waitFor();
  // With the drawer open, the back button closes it first.
  await page.evaluate('shell.back()');
  await drawer.waitFor({ state: 'hidden' });

  await page.evaluate(`shell.openLink('${world.address}/becomepartner')`);
  await expect.poll(() => pathOf(page)).toBe('/becomepartner');
  await page.evaluate('shell.back()');
  await expect.poll(() => pathOf(page)).toBe('/home');

  await page.evaluate('shell.setConnected(false)');
  const notice = page.getByText('Network disconnected. Please check your network.');
  await notice.waitFor();
  await tap(tablet, 'Switch shop');
  await tap(tablet, /Test Cafe/);
  await button(tablet, /Test Cafe.*Open/).waitFor();
  await page.evaluate('shell.setConnected(true)');
  await page.getByText('Your shop has been changed.').waitFor();
  await notice.waitFor({ state: 'hidden' });
  // textContent also reads what is hidden, so the drawer need not be opened again.
  expect(await drawer.textContent()).toContain('Test Cafe');

  // 2.4.0 is above the phone's 2.3.9. Pausing and resuming makes the app act on it.
  world.documents.set('app/options', { lockver: '2.4.0' });
  await page.evaluate('shell.pause(); shell.resume()');
  await button(page, 'Update').click();
  await page.getByText('Update required', { exact: true }).waitFor({ state: 'hidden' });
  // Update has opened something once and hidden the notice, but the version is still 2.3.9. The
  // next resume must therefore bring the notice back.
  await expect.poll(() => page.evaluate("shell.journal.of('opened').length")).toBe(1);
  await page.evaluate('shell.pause(); shell.resume()');
  await page.getByText('Update required', { exact: true }).waitFor();
});
