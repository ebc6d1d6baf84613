/*
 * Checks the frame around the pages: who is let into which address, what a link or a stored text
 * can set off, how the history treats an open question, and where visitors are sent. Most journeys
 * open an address and compare the path they end up on with the one expected. The longest one
 * changes a waiter's permissions in the stored documents while pages are open, so its steps build
 * on each other. The last needs a bare browser profile, as it pretends to be three kinds of
 * device.
 */
import { expect, it } from 'vitest';
import type { ShopPermission, UserProfile } from '#records';
import { SHOWN, travel, visit } from './addresses/travel';
import { openWorld } from './open-world';
import { button, openStaffLock, tapTopmost } from './steps';

it.each([
  { address: '/', as: undefined, to: '/home' },
  { address: '/business', as: undefined, to: '/home' },
  { address: '/user', as: 'owner', to: '/home' },
  { address: '/business', as: 'admin', to: '/business' },
  // A request to another host fails the journey.
  { address: '/contact?ionic:menuIcon=https://elsewhere.example/link.svg', as: undefined, to: '/contact' },
])('leads $as from $address to $to', async ({ address, as, to }) => {
  const page = await (await openWorld()).open(address, { as });
  await page.locator(SHOWN).waitFor();
  // Compares the path alone, so whatever stands in the query plays no part here.
  expect(new URL(page.url()).pathname).toBe(to);
});

it.each([
  { as: 'admin', name: 'Ada Lindqvist', admitted: true },
  { as: 'owner', name: 'Olivia Marsh', admitted: false },
])("admits the signed-in $as to the administrators' pages: $admitted", async ({ as, name, admitted }) => {
  const page = await (await openWorld()).open('/order', { as });
  // The name shows that the profile has arrived, so the addresses are tried with the account
  // known. The menu may be closed, hence attached instead of visible.
  await page.locator('app-side-menu').getByText(name).waitFor({ state: 'attached' });
  for (const address of ['/business', '/user', '/other']) {
    await visit(page, address);
    expect(new URL(page.url()).pathname).toBe(admitted ? address : '/home');
  }
});

it("turns back whoever finds a tool's button closed, and nobody else", async () => {
  const world = await openWorld();
  const { documents } = world;
  const [entry] = documents.get<UserProfile>('user/waiter')!.shoplist!;
  // Writes the same permission in both places where the profile holds it, on the user and in the
  // entry for the shop, so that the two cannot disagree.
  const permit = (permission: ShopPermission) =>
    documents.update('user/waiter', { driver: true, shopPermission: permission, shoplist: [{ ...entry, permission }] });
  permit({ disablePOSAccess: true });
  const page = await world.open('/kds', { as: 'waiter', screen: 'tablet', stored: { savedcont: 'business' } });
  // Gives the path the visitor ends up on, which differs from the address asked for when the page
  // turns them back.
  const opened = async (address: string) => {
    await visit(page, address);
    return new URL(page.url()).pathname;
  };
  await page.getByText('No permission to access').waitFor();
  await expect.poll(() => new URL(page.url()).pathname).toBe('/home');
  const closed = `/orderrecords /orderrecords/history /saleresult /orderrecords/summary?target=shop /sms /menumanage /menusetting /plateitem
    /customoption /queuesetting /queue/setting /bookinglist /home/list/addmenu /register/shopmember /cview
    /orderrecords/clienttablet`;
  // Splitting at any white space also takes care of the line breaks in the list. The second
  // argument names the address in the message if one fails.
  for (const address of closed.split(/\s+/)) expect(await opened(address), address).toBe('/home');
  // The same page was refused for the target shop above. For deliveries it opens, as the waiter is
  // also a driver.
  expect(await opened('/orderrecords/summary?target=delivery')).toBe('/orderrecords/summary');

  // No tool is barred any more, so from here it is the closed staff lock that turns the waiter
  // back.
  permit({});
  await page.goto('/saleresult');
  await page.getByText('Open the staff lock on the home page first.').waitFor();
  // Registering a new shop works with the lock closed, whereas the addresses of an existing shop,
  // tried next, do not.
  expect(await opened('/home/list/addshop/0/reg')).toBe('/home/list/addshop/0/reg');
  for (const locked of ['/home/list/addshop/wattle', '/home/list/addshop/wattle/reg', '/plateitem', '/register/printconfig'])
    expect(await opened(locked), locked).toBe('/home');
  await openStaffLock(page);
  await button(page, 'Sales Report').click();
  await page.waitForURL('/saleresult');
  // The report is open at this moment. Taking the permission away must lead out of it without a
  // reload, while the order board stays reachable.
  permit({ checkReport: false });
  await page.waitForURL('/home');
  expect(await opened('/orderrecords')).toBe('/orderrecords');
  // A second page in the same context shares the sign-in and the storage, but not the blocked
  // requests set on the first page below.
  const pickupBoard = await page.context().newPage();
  await pickupBoard.goto('/oview');
  await pickupBoard.locator('app-oview').waitFor();

  // A kitchen display that starts while nothing answers.
  await page.route(/googleapis|google\.firestore/, () => undefined);
  await page.goto('/kds');
  await page.locator('app-kds').waitFor();

  // What hangs on the shop's wall goes on with an account that has been barred since.
  permit({ disablePOSAccess: true });
  await pickupBoard.reload();
  await pickupBoard.locator('app-oview').waitFor();
});

it('runs no script that has got into a text', async () => {
  // The policy's refusals and the broken image are reported as errors, which have to be announced
  // here.
  const page = await (await openWorld({ expectedErrors: /Content Security Policy|x:/ })).open('/home');
  await page.locator(SHOWN).waitFor();
  // Tries two ways: a handler on an image that cannot load, and a script inside a frame. A plain
  // script element would prove nothing, as HTML inserted like this never runs one.
  const markup = `<img src="x:" onerror="top.ran = 'handler'"><iframe srcdoc="<script>top.ran = 'frame'</script>"></iframe>`;
  const ran = await page.evaluate(async text => {
    document.body.insertAdjacentHTML('beforeend', text);
    // Waits for the frame to load, so that its script has had its chance before the result is
    // read.
    await new Promise(resolve => document.querySelector('iframe[srcdoc]')?.addEventListener('load', resolve));
    return 'ran' in window && window.ran;
  }, markup);
  expect(ran).toBe(false);
});

it('does not turn a till into a phone with pretended printers by a link alone', async () => {
  const page = await (await openWorld()).open('/orderrecords?shell=android', { as: 'till' });
  await page.locator(SHOWN).waitFor();
  // Gives true if the window has the property, otherwise the stored value. Undefined therefore
  // means that neither is set.
  expect(await page.evaluate('"shell" in window || sessionStorage.shell')).toBeUndefined();
});

it("takes a question along when the browser's history leads away from its page", async () => {
  const page = await (await openWorld()).open('/home', { as: 'owner' });
  await page.locator(SHOWN).waitFor();
  await travel(page, '/register/printconfig');
  await tapTopmost(page, 'Add Printer');
  const choice = page.getByRole('button', { name: 'Wifi / LAN' });
  // A trial click waits until the button could be clicked but does not press it, so the question
  // is surely open when the history moves.
  await choice.click({ trial: true });
  await travel(page, '/home');
  await choice.waitFor({ state: 'detached' });
});

it('shows the terms or the privacy policy, as asked', async () => {
  const page = await (await openWorld()).open('/policy.html?tgt=tc');
  const heading = () => page.getByRole('heading', { level: 1 }).allTextContents();
  expect(await heading()).toEqual(['Terms & Conditions']);
  await page.getByRole('button', { name: 'Privacy Policy' }).click();
  expect(await heading()).toEqual(['Privacy Policy']);
  await page.goto('/policy.html');
  // Without a target in the address the privacy policy is the default.
  expect(await heading()).toEqual(['Privacy Policy']);
});

it('sends each kind of device to its own store', async () => {
  const profile = await (await openWorld()).profile();
  // The stores are elsewhere: each setting is pointed to a page of this machine that carries its name.
  await profile.route('**/store-addresses.json', async route => {
    // Keeps the names of the settings and replaces their addresses, so iosStore leads to
    // /policy.html?iosStore and the query tells which one was chosen.
    const settings = Object.keys(await (await route.fetch()).json());
    await route.fulfill({ json: Object.fromEntries(settings.map(name => [name, `/policy.html?${name}`])) });
  });
  for (const [platform, userAgent, setting] of [
    ['iPhone', 'Mozilla/5.0 (iPhone)', 'iosStore'],
    ['Linux armv8l', 'Mozilla/5.0 (Linux; Android 15)', 'androidStore'],
    ['MacIntel', 'Mozilla/5.0 (Macintosh)', 'webHome'],
  ]) {
    const page = await profile.newPage();
    // Runs before the page's own scripts, which therefore find the pretended device from the
    // start.
    await page.addInitScript(
      `Object.defineProperties(navigator, ${JSON.stringify({ platform: { value: platform }, userAgent: { value: userAgent } })})`,
    );
    // Waits just for the response, because the page may move on to the store before it has
    // finished loading.
    await page.goto('/app.html', { waitUntil: 'commit' });
    await expect.poll(() => new URL(page.url()).search).toBe(`?${setting}`);
  }
});
