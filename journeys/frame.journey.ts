import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openWorld } from './open-world';

const under = (parent: string, children: string) => children.split(/\s+/).map(child => `${parent}/${child}`);

/** Every address but the administrators' three, which a visitor does not reach. */
const addresses = [
  ...under(
    '',
    `home q/t12 news myaccount myorderhistory contact register orderrecords signin setting driver saleresult deliveryrecords
    becomepartner signdriver printpreview qr/cafe1/12 checkinlist bk/cafe1 bk/cafe1/1 bookinglist applicant customerscreen cview pview
    pviewsetting m/testcafe kds menu/cafe1 plateitem oview shopmember menumanage tableedit customoption roster roster/1 site hallscreen
    tyrosetting eftpossetting waitingcustomer registerwaiting queue waitingguest/abc wg/abc queuesetting tyroinfo apppaidchk ios-sync
    servora-dev-home openai-test google-map-booking-server-test android-kiosk-dev android-tv-setting facebook-api-dev queuesystem-qr/abc
    queuesystem-qr-create qrscanreport loyalty-screen sms o/abc menusetting gc-list giftcard gc-term-and-conditions barcode-generator
    expense-manage voucher rewards order/cart order/done hallscreen/viewdocket bookinglist/bookingdetail expense-manage/add-expense`,
  ),
  ...under('/home', 'tips loyalty-guide list'),
  ...under('/home/list', 'shop/cafe1/Cafe shop/cafe1/Cafe/12 detail addshop addshop/cafe1 addshop/cafe1/1 addmenu location'),
  ...under('/home/list/shop/cafe1/Cafe', 'detail/Tea openinghours reviews thanksvisit tableorder franchiselist consentalert notice'),
  ...under(
    '/orderrecords',
    `preparingtime saleresult saleresult/cashinout summary summary/transaction-detail printpreview addorder payatshop payatshop/splitpay
    discount paycard paydone tablenumber history addplate clienttablet/customeralert cashup newordernoti dockethistory table-timer-option
    clienttablet`,
  ),
  ...under('/register', 'shopmember shopmember/reorder-member printconfig'),
  ...under('/queue', 'timeout queueguest setting setting/cnc setting/smsbalance-tolist-byday'),
  ...under('/sms', 'extract-data guide-show0 guide-show1 credit-history'),
];

const SHOWN = 'ion-router-outlet > .ion-page:not(.ion-page-hidden, .ion-page-invisible)';

/** Goes to an address as the browser's history buttons do: loading the app anew for each would take minutes. */
const travel = (page: Page, address: string) =>
  page.evaluate(address => {
    history.pushState(null, '', address);
    dispatchEvent(new PopStateEvent('popstate'));
  }, address);

it('opens a page at every address', { timeout: 180_000 }, async () => {
  const world = await openWorld();
  const page = await world.open('/order');
  const shown = () => page.locator(SHOWN).evaluateAll(pages => pages.map(({ localName }) => localName).join());
  for (const address of addresses) {
    // The page before may still be sending its visitor elsewhere, so the way back is taken until it holds.
    await expect.poll(() => travel(page, '/order').then(shown), { message: `before ${address}` }).toBe('app-order');
    await travel(page, address);
    await expect.poll(shown, { message: address }).toMatch(/^(?!app-order$)[\w-]+$/);
  }
});

it.each([
  { address: '/', as: undefined },
  { address: '/business', as: undefined },
  { address: '/user', as: 'owner' },
])('leads from $address to home', async ({ address, as }) => {
  const page = await (await openWorld()).open(address, { as });
  await page.waitForURL('/home');
  await page.locator(SHOWN).waitFor();
});

it.each([
  { as: 'admin', name: 'Ada Lindqvist', admitted: true },
  { as: 'owner', name: 'Olivia Marsh', admitted: false },
])("admits the signed-in $as to the administrators' pages: $admitted", async ({ as, name, admitted }) => {
  const page = await (await openWorld()).open('/order', { as });
  await page.locator('app-side-menu').getByText(name).waitFor({ state: 'attached' });
  for (const address of ['/business', '/user', '/other']) {
    await travel(page, '/order');
    await page.locator('app-order').waitFor();
    await travel(page, address);
    await page.locator(`${SHOWN}:not(app-order)`).waitFor();
    expect(new URL(page.url()).pathname).toBe(admitted ? address : '/home');
  }
});

it('shows the terms or the privacy policy, as asked', async () => {
  const page = await (await openWorld()).open('/policy.html?tgt=tc');
  const heading = () => page.getByRole('heading', { level: 1 }).allTextContents();
  expect(await heading()).toEqual(['Terms & Conditions']);
  await page.getByRole('button', { name: 'Privacy Policy' }).click();
  expect(await heading()).toEqual(['Privacy Policy']);
  await page.goto('/policy.html');
  expect(await heading()).toEqual(['Privacy Policy']);
});

it('sends each kind of device to its own store', async () => {
  const profile = await (await openWorld()).profile();
  // The stores are elsewhere: each setting is pointed to a page of this machine that carries its name.
  await profile.route('**/store-addresses.json', async route => {
    const settings = Object.keys(await (await route.fetch()).json());
    await route.fulfill({ json: Object.fromEntries(settings.map(name => [name, `/policy.html?${name}`])) });
  });
  for (const [platform, userAgent, setting] of [
    ['iPhone', 'Mozilla/5.0 (iPhone)', 'iosStore'],
    ['Linux armv8l', 'Mozilla/5.0 (Linux; Android 15)', 'androidStore'],
    ['MacIntel', 'Mozilla/5.0 (Macintosh)', 'webHome'],
  ]) {
    const page = await profile.newPage();
    await page.addInitScript(
      `Object.defineProperties(navigator, ${JSON.stringify({ platform: { value: platform }, userAgent: { value: userAgent } })})`,
    );
    await page.goto('/app.html', { waitUntil: 'commit' });
    await expect.poll(() => new URL(page.url()).search).toBe(`?${setting}`);
  }
});
