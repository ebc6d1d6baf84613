import { expect, it } from 'vitest';
import type { UserProfile } from '#records';
import { card, openBoard, staffAtCafe, tab } from './board-steps';
import { openWorld } from './open-world';
import { button, cartWith, openStaffLock, ordersAt, payByCard, sees, tap } from './steps';

const business = { savedcont: 'business' };

it('lets a customer watch an order, at home and on the pickup board, until it is collected', async () => {
  const world = await openWorld();
  staffAtCafe(world, { 'addorder_option.useshortno': true, printer_setting: [] });
  const [page, board, staff] = await Promise.all([
    world.open('/q/tw', { as: 'customer' }),
    world.open('/oview', { as: 'staff', screen: 'tablet' }),
    openBoard(world, { as: 'staff' }),
  ]);
  await board.getByRole('heading', { name: 'Test Cafe' }).waitFor();
  await board.evaluate('window.chimes = 0; HTMLMediaElement.prototype.play = async () => chimes++; undefined');
  const shows = (ready: string[], preparing: string[]) =>
    expect
      .poll(() => Promise.all(['Ready to Collect', 'Preparing Order'].map(name => board.getByLabel(name).locator('li').allInnerTexts())))
      .toEqual([ready, preparing]);

  const cart = await cartWith(page, 'Latte');
  await payByCard(page, '$4.50');
  await sees(cart, 'Show this when you take your meal.');
  const [{ id, data }] = ordersAt(world, 'cafe1');
  const [order, shortno, docket] = [`order/${id}`, String(data.orderinfo.shortno), card(staff, id)];
  await page.goto('/home');
  await sees(page.locator('app-order-card'), 'Takeaway', `#${data.orderinfo.orderno}`, 'Total : $4.50');
  await shows([], []);
  await page.getByRole('img', { name: '1 of 4' }).click();

  const current = page.locator('app-orderstate [aria-current]');
  await tap(docket, '15m');
  await current.getByText(/14min \d\dsec/).waitFor();
  await shows([], [shortno]);
  await tab(staff, 'Preparing 1').click();
  await tap(docket, 'Prepared');
  await shows([shortno], []);
  await current.getByText('Ready to pick-up').waitFor();
  await button(page, 'Close').click();

  await tab(staff, 'Ready 1').click();
  await tap(docket, 'Picked-up');
  await shows([], []);
  expect(await board.evaluate('chimes')).toBe(1);
  await button(page, /How was your order\?/).waitFor();
  await button(page, 'Remove').click();
  await button(page, 'Yes, remove this.').click();
  await expect.poll(() => world.documents.get(order)).toMatchObject({ hidemain: true });
  await page.reload();
  await button(page, 'Refresh').waitFor();
  await page.getByText('Your order records will be').waitFor();
});

it('lets staff become business, unlock the tools, and find them locked in the next shop', async () => {
  const world = await openWorld({ expectedErrors: /ERR_FAILED/ });
  const page = await world.open('/home', { as: 'staff', screen: 'tablet' });
  await button(page, /^Select user type/).click();
  await button(page, 'Business').click();
  const payout = button(page, 'Payout');
  expect(await payout.isDisabled()).toBe(true);

  await openStaffLock(page);
  await expect.poll(() => payout.isEnabled()).toBe(true);

  await button(page, 'Switch shop').click();
  await button(page, /Test Cafe/).click();
  await button(page, /Test Cafe.*Open/).waitFor();
  expect(await payout.isDisabled()).toBe(true);
  // Where no page can be fetched, the board opens in the one that is there.
  await page.route(/\/(orderrecords)?$/, route => route.abort());
  await button(page, /Order Management/).click();
  await page.locator('app-board-header .date').waitFor();
  await page.unrouteAll();
  await page.goBack();
  await button(page, /Order Management/).click();
  await page.waitForURL('/orderrecords');
  // What a till takes without a connection outlives its page, also on the day on which the browser became a till.
  const lasting = () => page.evaluate(async () => (await indexedDB.databases()).some(({ name }) => name?.startsWith('firestore/')));
  await expect.poll(() => lasting().catch(() => false)).toBe(true);
});

it('lets an owner find a shop by its letter, and drag it to the top', async () => {
  const world = await openWorld();
  const page = await world.open('/home', { as: 'chain', screen: 'tablet', stored: business });
  await button(page, 'Switch shop').click();
  const names = page.locator('app-usertype strong:visible');
  await names.first().waitFor();
  await page.keyboard.press('c');
  await expect.poll(() => names.allTextContents()).toEqual(['Corner Bakery', 'The Coffee Club', 'Curry Leaf']);
  await page.keyboard.press('c');

  await button(page, 'Reorder').click();
  const top = (await names.first().boundingBox())!;
  await page.locator('ion-reorder').nth(2).hover();
  await page.mouse.down();
  await page.mouse.move(top.x, top.y, { steps: 10 });
  await page.mouse.up();
  await expect.poll(() => names.first().textContent()).toBe('The Coffee Club');
  await button(page, 'Save order').click();
  const stored = () => world.documents.get<UserProfile>('user/chain')?.shoplist?.map(({ index, shopname }) => `${index} ${shopname}`);
  await expect.poll(() => stored()?.slice(0, 3)).toEqual(['0 The Coffee Club', '1 Night Owl Noodles', '2 Corner Bakery']);
});

it('shows an owner with bad reception the last known state at once, and the live one when it comes', async () => {
  const world = await openWorld();
  const [page, manager] = await Promise.all([
    world.open('/home', { as: 'owner', stored: business }),
    world.open('/home/list/addshop/wattle', { as: 'manager' }),
  ]);
  await button(page, /Wattle & Rye.*Open/).waitFor();

  let letThrough!: () => void;
  const reception = new Promise<void>(resolve => (letThrough = resolve));
  await page.route(/googleapis|google\.firestore/, route => reception.then(() => route.continue()));
  await page.goto('about:blank');
  await tap(manager, 'Temporary closed');
  await tap(manager, 'Save');
  await manager.getByText('Update applied.').waitFor();
  await page.goto('/home');
  await button(page, /Wattle & Rye.*Open/).waitFor();

  letThrough();
  await button(page, /Wattle & Rye.*Temporary Closed/).waitFor();
});
