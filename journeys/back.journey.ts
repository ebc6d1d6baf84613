/*
 * Checks in a real browser what Back does at each step of the app: it closes the topmost layer,
 * asks first, or leaves the tab. Each journey opens a world of its own and reads both the screen
 * and `history.state.mark`, which tells what the current history entry stands for. A tab starts at
 * about:blank, so reaching that with a single Back proves that no extra entry lies between. The
 * later journeys tap twice by position instead of by element, so that the second tap hits whatever
 * has come to that place.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openWorld, type World } from './open-world';
import { openBoard, staffAtCafe } from './board-steps';
import { cartPanel, entry, menuCard } from './entry-steps';
import { checkOut, dish, payPage, seatAtCafe, selectTable } from './pay-steps';
import { openDrawer } from './sign-in-steps';
import { button, cartWith, ordersAt, payByCard, sees, tap } from './steps';
import { type } from './waitlist-steps';

const SHOP = '/q/table1';

/** As from a link in another app: the shop is all that the tab has. */
async function scan(world: World): Promise<Page> {
  const page = await world.open(SHOP);
  // An item button is there only once the menu is drawn, so the steps that follow meet a loaded
  // shop.
  await page.locator('button.sv-item').first().waitFor();
  return page;
}

/** The phone's Back closes just this. */
async function backCloses(page: Page, name: string) {
  await page.goBack();
  // Detached means gone from the DOM, not just hidden. The path is read only after that, and
  // without query or hash, so this fails if Back has closed the layer by leaving the shop.
  await page.locator(name).waitFor({ state: 'detached' });
  expect(new URL(page.url()).pathname).toBe(SHOP);
}

it('a guest orders at a table, with Back at every step, and is still in the shop', async () => {
  const world = await openWorld();
  const page = await scan(world);
  await page.locator('button.sv-item').first().click();
  await page.locator('app-detail').waitFor();
  await backCloses(page, 'app-detail');

  const cart = await cartWith(page, 'Beetroot Burger');
  await cart.waitFor();
  await backCloses(page, 'app-cart');
  // What a reload has closed is no step either.
  await tap(page, 'Cart, 1');
  await cart.waitFor();
  await page.reload();
  // A history entry keeps its state over a reload, though the cart itself is gone. The next tap
  // has to wait until the current mark is no longer that of the cart.
  await page.waitForFunction(() => history.state.mark && !history.state.mark.isCover);
  await tap(page, 'Cart, 1');

  await tap(cart, 'Place order');
  await page.getByText('Order has done').waitFor();
  expect(ordersAt(world, 'wattle')).toHaveLength(1);
  // Until the notice that it is being sent has gone, Back does nothing.
  await page.locator('ion-loading').waitFor({ state: 'hidden' });
  await backCloses(page, 'app-cart');
  // The cart was opened three times and the detail once, yet one Back from the shop has to leave
  // the tab.
  await page.goBack();
  await page.waitForURL('about:blank');
});

it('a guest whose first touch is Back closes the notice that came by itself, and not the shop', async () => {
  const profile = await (await openWorld()).profile();
  // Chrome's own Back asks such a watcher before it looks at the history. Playwright's goes by the history alone.
  await profile.addInitScript(`
    window.CloseWatcher = class extends CloseWatcher {
      constructor() { super(); window.back = () => this.requestClose(); }
    }`);
  // The page has to be made after the init script is added, because that runs before a page's own
  // scripts. The app then constructs the replaced CloseWatcher, and the latest one made can be
  // asked to close through `window.back`.
  const page = await profile.newPage();
  await page.goto('/q/bean1');
  const notice = page.locator('ion-modal, ion-alert');
  await notice.waitFor();
  // `window.back` exists only once a CloseWatcher has been constructed; calling it earlier would
  // throw.
  await page.waitForFunction('window.back');
  await page.evaluate('back()');
  await notice.waitFor({ state: 'detached' });
  // The notice may leave the screen before its history entry is gone. Only when the current mark
  // is not a cover's does the next Back count against the shop itself.
  await page.waitForFunction(() => !history.state.mark.isCover);
  await page.goBack();
  await page.waitForURL('about:blank');
});

it('a guest who has paid keeps the number to show, whatever he taps', async () => {
  const world = await openWorld();
  const page = await world.open('/q/tw', { animated: true });
  const cart = await cartWith(page, 'Latte');
  await cart.waitFor();
  // The toast of what was added lies over it.
  await page.goBack();
  await cart.waitFor({ state: 'detached' });
  await tap(page, 'Cart, 1');
  for (const [field, text] of [
    ['Name', 'Ann'],
    ['Contact Number', '0400000009'],
    ['Email', 'ann@example.com'],
  ]) {
    // Keys for a field that is not on the screen yet would go elsewhere, and nobody but a journey sends any.
    await cart.getByLabel(field).click();
    await cart.getByLabel(field).pressSequentially(text);
  }
  // The notice fades, and the number is not there yet.
  await page.evaluate(() => document.addEventListener('ionLoadingWillDismiss', () => history.back(), { once: true }));
  // The listener set above sends one Back just as the loading notice starts to close, between the
  // payment and the tracker. Seeing the tracker afterwards proves that this Back did not take the
  // cart away.
  await payByCard(page, '$4.50');
  await sees(cart, 'Order Tracker');

  const question = page.locator('ion-alert', { hasText: 'Are you sure?' });
  // Both ways out have to raise the same question. `dispatchEvent` hands the click straight to the
  // backdrop, without Playwright's check that nothing lies over it.
  for (const leave of [() => page.goBack(), () => page.locator('#cartmodal ion-backdrop').dispatchEvent('click')]) {
    await leave();
    await question.waitFor();
    // Back stands for "no" here: it removes the question alone, and the cart stays as it was for
    // the second way out.
    await page.goBack();
    await question.waitFor({ state: 'detached' });
    await sees(cart, 'Order Tracker');
  }
});

it('staff are asked before Back drops the discount on a bill', async () => {
  const world = await openWorld();
  staffAtCafe(world);
  seatAtCafe(world, 'o1', 12, [dish('Platter', 20)]);
  const page = await openBoard(world, { as: 'staff' });
  const pay = await checkOut(page, 12);
  const card = page.locator('app-paycard');
  await tap(pay, 'Card');
  await card.waitFor();
  // Nothing has been changed yet, so two Backs close first the card page and then the bill,
  // without a question.
  await page.goBack();
  await card.waitFor({ state: 'detached' });
  await page.goBack();
  await pay.waitFor({ state: 'detached' });

  await checkOut(page, 12);
  await tap(pay, 'Adjust');
  await pay.getByLabel('Discount name').fill('Staff');
  await pay.getByLabel('Percent').fill('10');
  await tap(pay, 'Apply & Save');
  // 10 percent of 20.00 is 2.00, which leaves 18.00.
  await sees(pay, 'Total $18.00');
  const question = page.locator('ion-alert', { hasText: 'Save changes' });
  // The first Back raises the question, the second closes only the question and keeps the bill,
  // and the third raises it again so that it can be answered.
  await page.goBack();
  await question.waitFor();
  await page.goBack();
  await question.waitFor({ state: 'detached' });
  await page.goBack();
  await tap(question, 'Save and exit');
  await pay.waitFor({ state: 'detached' });
  await page.waitForURL('/orderrecords');
  await checkOut(page, 12);
  // The bill was closed and opened anew, so the discount can only come from what was saved.
  await sees(pay, 'Total $18.00');
});

it('staff who have begun to edit the floor are asked by Back, also where the board is all that the tab has', async () => {
  const world = await openWorld();
  const page = await openBoard(world, { as: 'owner', animated: true });
  await tap(page, 'Tools');
  await page.getByText('Table Setting').click();
  await page.locator('app-floor-edit-bar').waitFor();
  // No tap follows: tables are dragged.
  await page.waitForFunction(() => history.state.mark.isCover && !document.querySelector('ion-popover'));
  await page.goBack();
  await page.locator('app-floor-edit-bar').waitFor({ state: 'detached' });
  await page.waitForURL('/orderrecords');
});

it('a house leads home, and Back from there not into the page that was left', async () => {
  const world = await openWorld();
  const page = await world.open('/home', { as: 'owner' });
  await tap(page, /^Select user type/);
  await tap(page, 'Business');
  for (const [name, address] of [
    ['Sales Report', '/saleresult'],
    ['Settings', '/register'],
  ]) {
    await tap(page, name);
    await page.waitForURL(address);
    await tap(page, 'Home');
    await page.waitForURL('/home');
  }
  // Nor into one that a sign-out has closed.
  await (await openDrawer(page)).getByText('My details').click();
  await tap(page, 'Sign Out');
  await tap(page.locator('ion-alert'), 'Sign Out');
  await page.waitForURL('/home');
  // Home has to stand on a mark without a `step` before Back is tried. One Back then leads out of
  // the tab, so none of the visited pages lies behind home.
  await page.waitForFunction(() => !history.state.mark.step);
  await page.goBack();
  await page.waitForURL('about:blank');
});

async function middleOf(target: Locator): Promise<[x: number, y: number]> {
  // `boundingBox()` gives null for an element that is not visible, so the target must be on the
  // screen. A box at 100, 40 that is 60 wide and 20 high gives 130, 50.
  const { x, y, width, height } = (await target.boundingBox())!;
  return [x + width / 2, y + height / 2];
}

/** As fingers do: the second time on the same spot, whatever stands there by then. */
async function tapTwice(target: Locator) {
  const page = target.page();
  // Measured once, before the first click. Clicks of the raw mouse do not wait for an element to
  // be visible, still or on top, as those of a locator do.
  const spot = await middleOf(target);
  await page.mouse.click(...spot);
  await page.waitForTimeout(150);
  await page.mouse.click(...spot);
}

it('quick taps count on one screen, and the second of two does nothing on the next', async () => {
  const world = await openWorld();
  world.documents.update('list/till-table', { 'addorder_option.onetouch': true });
  const page = await openBoard(world, { hurried: true });
  await selectTable(page, 14);
  await tap(page, 'New Order');
  await tapTwice(menuCard(page, 'Berry Bowl'));
  // Both taps count, as the menu stays in place: two bowls at 16.50 make 33.00.
  await sees(cartPanel(page), 'Berry Bowl x2 $33.00');
  await menuCard(page, 'Ricotta Pancakes').click();
  await tapTwice(button(cartPanel(page), 'Remove Berry Bowl'));
  await sees(cartPanel(page), 'Ricotta Pancakes x1', 'Total $18');
  // "Check Out" comes to the same spot, and whoever goes on tapping there gets to it.
  const placeOrder = await middleOf(button(entry(page), 'Place Order'));
  const pay = payPage(page);
  // `isVisible()` answers at once without waiting, so the loop stops soon after the pay page
  // shows. After 20 taps it ends anyway, and the wait for the docket then decides.
  for (let taps = 0; taps < 20 && !(await pay.isVisible()); taps++) {
    await page.mouse.click(...placeOrder);
    await page.waitForTimeout(200);
  }
  await pay.locator('app-bill-docket').waitFor();
  await tapTwice(button(pay, '$20'));
  // Both taps on $20 count: 40.00 given for 18.00 leaves 22.00.
  await sees(pay, '$22.00 Change');
  await tapTwice(button(pay, 'Pay Cash'));
  // The second tap must not reach anything on the completed screen, which therefore has to be
  // still there for "Done".
  await sees(pay, 'Payment completed!');
  await tap(pay, 'Done');
  await pay.waitFor({ state: 'detached' });
  // The paid bill is no step: the board was the first page of the tab.
  await page.goBack();
  await page.waitForURL('about:blank');
});

it('the second of two quick taps neither opens what has scrolled there, nor sends what was not seen', async () => {
  const world = await openWorld();
  const shop = await world.open(SHOP, { hurried: true });
  await tapTwice(button(shop, 'Burgers').first());
  // That something does not open cannot be waited for, so it gets some time to appear before the
  // count.
  await shop.waitForTimeout(400);
  expect(await shop.locator('app-detail').count()).toBe(0);
  // The sauces come to the place of the chosen doneness.
  await shop.locator('button.sv-item', { hasText: 'Scotch Fillet' }).click();
  await tapTwice(shop.getByRole('radio', { name: 'Well done' }));
  await sees(shop.locator('app-detail'), 'Cooked - Well done');
  expect(await shop.getByRole('checkbox', { checked: true }).count()).toBe(0);
  const home = await world.open('/home', { as: 'regular', hurried: true });
  await tap(home, /How was your order/);
  await tapTwice(button(home, 'Next'));
  // The second tap must not have pressed what replaced "Next": the step with "Submit" is still
  // waiting.
  await sees(home.locator('app-tips'), 'from Driver Dev Patel', 'Submit');
});

it('a guest who taps "Next" twice is asked how many they are, and Back leads to the step before', async () => {
  const page = await (await openWorld()).open('/queuesystem-qr/qw', { hurried: true });
  const form = page.locator('app-queuesystem-qr');
  await type(form, '0412345678');
  await tapTwice(button(form, 'Next'));
  await page.waitForTimeout(400);
  await tapTwice(button(form, 'More Adults'));
  // These two taps fall on one screen, so both count, unlike the second tap on "Next".
  await sees(form.locator('app-party-counters'), 'Adult 3');
  await page.goBack();
  await sees(form.locator('app-phone-pad'), '0412345678');
});
