import { expect, it } from 'vitest';
import type { Order } from '#records';
import { openWorld } from './open-world';
import { tap } from './steps';

it('a guest gives a number, orders, follows the kitchen, is thanked after paying, and is let back in by staff', async () => {
  const world = await openWorld();
  const { documents } = world;
  documents.update('list/cafe1', { 'POS_options.tableOrderCustomerInfo': 1, 'POS_options.displayProcess': 4 });
  documents.set('list/cafe1/private/codes', { password_manage: '1234' });
  const page = await world.open('/q/t12');

  await page.getByLabel('Mobile number').fill('0412345678');
  expect(await page.getByText('Latte').count()).toBe(0);
  await tap(page, 'Start to order');
  await tap(page, /Latte/);
  await tap(page, /Add to Cart/);
  await tap(page, 'Cart, 1');
  await tap(page, /Place order/);
  await page.getByText('Order has done').waitFor();
  await tap(page, 'Close');
  const [{ id, data }] = documents.list<Order>({ collection: 'order', where: [['detail.shopkey', '==', 'cafe1']] });
  expect(data.orderinfo.contact).toBe('+61412345678');

  documents.update(`order/${id}`, { 'detail.state': 2, 'detail.cooktime': 15, 'detail.takeorderdate': new Date() });
  await tap(page, 'Orders of this table');
  await page.locator('app-tableorder').getByText('Latte x1').waitFor();
  await tap(page, /Preparing/);
  await page
    .getByRole('timer')
    .getByText(/^1[34]:\d\d$/)
    .waitFor();
  documents.update(`order/${id}`, { 'detail.takeorderdate': new Date(Date.now() - 15 * 60_000) });
  await page.getByRole('timer').getByText('done').waitFor();

  documents.update(`order/${id}`, { 'orderinfo.paid': 'paid', 'detail.state': 0, 'detail.processdone': true, 'detail.tableno': null });
  await page.getByText('Thanks for your visit!').waitFor();
  await tap(page, 'Test Cafe');
  await page.getByPlaceholder('Password').fill('1234');
  await tap(page, 'Done');
  await page.waitForURL('/q/t12');
  await expect.poll(() => page.getByLabel('Mobile number').inputValue()).toBe('+61412345678');
  await tap(page, 'Start to order');
  await page.getByRole('button', { name: 'Call staff' }).waitFor();
});

it("an administrator's red bold notice reaches whoever opens the shared link, and nothing in it runs", async () => {
  const world = await openWorld({ expectedErrors: /missing\.png/ });
  world.documents.update('list/cafe1', { name: 'Fish/Chips 50% off', notice: 'Pizza <3 $10' });
  const admin = await world.open('/home/list/shop/cafe1/Cafe/openinghours', { as: 'admin' });
  await tap(admin, 'Share');
  await admin.getByText('Copied Shop link to clipboard').waitFor();
  const link = await admin.evaluate<string>('navigator.clipboard.readText()');

  await tap(admin, 'Pizza <3 $10');
  await admin.getByRole('textbox', { name: 'Notice' }).click({ clickCount: 3 });
  await tap(admin, 'Bold');
  await tap(admin, 'Red');
  await admin.getByText('Show popup when entering shop').click();
  await tap(admin, 'Save (adm)');
  await admin.locator('app-notice').waitFor({ state: 'detached' });
  const saved = world.documents.get<{ notice_form: string }>('list/cafe1')?.notice_form;
  world.documents.update('list/cafe1', { notice_form: `${saved}<img src="/missing.png" onerror="console.error('It ran.')">` });

  const customer = await world.open(link);
  const text = customer.locator('app-notice').getByText('Pizza <3 $10');
  expect(await text.evaluate(element => [getComputedStyle(element).color, Number(getComputedStyle(element).fontWeight) >= 700])).toEqual([
    'rgb(207, 42, 26)',
    true,
  ]);
  expect(await customer.locator('app-notice [onerror]').count()).toBe(0);
  await tap(customer, 'Close');
  await customer.getByRole('heading', { name: 'Fish/Chips 50% off' }).waitFor();
  await customer.getByText('$4.50').waitFor();
});

it('a manager pages through the reviews and answers one', async () => {
  const world = await openWorld();
  const page = await world.open('/home/list/shop/wattle/Wattle/reviews', { as: 'manager' });
  const cards = page.getByRole('article');
  await expect.poll(() => cards.count()).toBe(10);
  await cards.first().getByLabel('Reply to this review').fill('Thank you');
  for (const count of [20, 25]) {
    await tap(page, 'Load more');
    await expect.poll(() => cards.count()).toBe(count);
  }
  await page.getByText('No more reviews').waitFor();

  await cards.first().getByLabel('Reply to this review').press('Enter');
  await cards.first().getByText('Just now').waitFor();
  expect(world.documents.get('review/wattle-1')).toMatchObject({ shopReply: { comment: 'Thank you', uid: 'manager' } });
});
