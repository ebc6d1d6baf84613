/*
 * Drives guests, staff, an administrator and a manager through the app in a browser, with a world
 * opened anew for each journey. A journey first writes the documents it needs straight into the
 * store, then acts on the pages, and checks both what the pages show and what the store holds
 * afterwards. Pages of one world share its documents, so a tap on the board shows up on the
 * guest's page. Most steps wait for a text or an element, because the next step needs the state
 * that it announces.
 */
import { expect, it } from 'vitest';
import { card, openBoard, staffAtCafe, tab } from './board-steps';
import { openWorld } from './open-world';
import { checkOut } from './pay-steps';
import { cartWith, ordersAt, tap } from './steps';

// The table's code is 'old' until the bill is paid. Paying replaces it by four digits, and the
// guest needs these to get back in and to order again.
it("a guest gives a number, orders, follows the kitchen, is thanked after paying, and is let back in by the table's new code", async () => {
  // Without the table's code its orders are refused.
  const world = await openWorld({ expectedErrors: /403.*tableOrders/ });
  const { documents } = world;
  const options = { 'POS_options.tableOrderCustomerInfo': 1, 'POS_options.displayProcess': 4 };
  staffAtCafe(world, { printer_setting: [], setTableorderPassword: true, ...options });
  // Reads the document at each call, because the code changes during the journey and a value kept
  // from the start would be stale.
  const orderCode = () => documents.get<{ pwd: string }>('list/cafe1/tableOrder/12')!.pwd;
  // Has to stand before the guest types it. It also cannot match the four digits awaited after
  // payment, so that wait ends only with a renewed code.
  documents.set('list/cafe1/tableOrder/12', { pwd: 'old' });
  const [page, board] = await Promise.all([world.open('/q/t12', { time: new Date() }), openBoard(world, { as: 'staff' })]);

  await page.getByLabel('Mobile number').fill('0412345678');
  // A count does not wait. It looks at the page as it is now, with the number filled in but
  // ordering not yet started.
  expect(await page.getByText('Latte').count()).toBe(0);
  await tap(page, 'Start to order');
  await tap(page, 'Orders of this table');
  await page.getByPlaceholder('ORDER CODE').fill('old');
  await tap(page, 'Done');
  await page.getByText('No orders exist').waitFor();
  await page.keyboard.press('Escape');
  // The cart steps click on the page beneath, so the list of orders has to be gone first.
  await page.locator('app-tableorder').waitFor({ state: 'detached' });
  const cart = await cartWith(page, 'Latte');
  await cart.getByLabel('ORDER CODE').fill('old');
  await tap(page, /Place order/);
  await page.getByText('Order has done').waitFor();
  await tap(page, 'Close');
  // Read once, without polling, since the page has already said that the order is done.
  const [{ id, data }] = ordersAt(world, 'cafe1');
  expect(data.orderinfo.contact).toBe('+61412345678');

  const docket = card(board, id);
  await tap(docket, '15m');
  await tap(page, 'Orders of this table');
  await page.locator('app-tableorder').getByText('Latte x1').waitFor();
  await tap(page, /Preparing/);
  const timer = page.getByRole('timer');
  // Matches from 14:59 down to 13:00, which leaves a slow run two minutes after the 15 that staff
  // chose.
  await timer.getByText(/^1[34]:\d\d$/).waitFor();
  // Moves the clock of the guest's page alone. The countdown began before this moment, so 15
  // minutes from now lies past its end and nobody has to wait for it.
  await page.clock.setSystemTime(Date.now() + 15 * 60_000);
  await timer.getByText('done').waitFor();

  await tab(board, 'Preparing 1').click();
  await tap(docket, 'Prepared');
  await tab(board, 'Ready 1').click();
  await tap(docket, 'Served');
  const pay = await checkOut(board, 12);
  for (const name of ['$5', 'Pay Cash', 'Done']) await tap(pay, name);
  await page.getByText('Thanks for your visit!').waitFor();
  await tap(page.locator('app-thanksvisit'), 'Test Cafe');
  const code = page.getByPlaceholder('Password');
  // With any other word the browser offers to keep what staff type, and shows it.
  expect(await code.getAttribute('autocomplete')).toBe('one-time-code');
  await expect.poll(orderCode).toMatch(/^\d{4}$/);
  // Typed after the poll above, as an earlier read could still give 'old'.
  await code.fill(orderCode());
  await tap(page, 'Done');
  await page.waitForURL('/q/t12');
  // The guest typed 0412345678; what comes back is the international form, with +61 in place of
  // the leading 0.
  await expect.poll(() => page.getByLabel('Mobile number').inputValue()).toBe('+61412345678');
  await tap(page, 'Start to order');
  await page.getByRole('button', { name: 'Call staff' }).waitFor();
  await cartWith(page, 'Latte');
  // A locator looks its element up at each use, so the one from the first visit also finds the
  // cart that is open now.
  await expect.poll(() => cart.getByLabel('ORDER CODE').inputValue()).toBe(orderCode());
});

it("an administrator's red bold notice reaches whoever opens the shared link, and nothing in it runs", async () => {
  // The pattern covers the image that cannot load and a blocked handler, but not 'It ran.', which
  // the handler itself would log.
  const world = await openWorld({ expectedErrors: /missing\.png|inline event handler violates/ });
  // The slash and the percent sign have a meaning in addresses, and '<' has one in HTML, so link
  // and notice must carry them as plain text.
  world.documents.update('list/cafe1', { name: 'Fish/Chips 50% off', notice: 'Pizza <3 $10' });
  const admin = await world.open('/home/list/shop/cafe1/Cafe/openinghours', { as: 'admin' });
  await tap(admin, 'Share');
  await admin.getByText('Copied Shop link to clipboard').waitFor();
  const link = await admin.evaluate<string>('navigator.clipboard.readText()');

  await tap(admin, 'Pizza <3 $10');
  // Three clicks select the whole paragraph, so that Bold and Red apply to all of its words.
  await admin.getByRole('textbox', { name: 'Notice' }).click({ clickCount: 3 });
  await tap(admin, 'Bold');
  await tap(admin, 'Red');
  await admin.getByText('Show popup when entering shop').click();
  await tap(admin, 'Save (adm)');
  await admin.locator('app-notice').waitFor({ state: 'detached' });
  const saved = world.documents.get<{ notice_form: string }>('list/cafe1')?.notice_form;
  // Appended in the store and not typed, so the markup does not pass through the editor and it is
  // up to the customer's page to disarm it.
  world.documents.update('list/cafe1', { notice_form: `${saved}<img src="/missing.png" onerror="console.error('It ran.')">` });

  const customer = await world.open(link);
  const text = customer.locator('app-notice').getByText('Pizza <3 $10');
  // Asks for the computed style, which holds whatever markup the editor chose for bold and red.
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
  // Typed now but sent after the further pages have loaded, so the draft has to survive both
  // loads.
  await cards.first().getByLabel('Reply to this review').fill('Thank you');
  // Pages hold ten, and there are 25 in total: the second tap brings the last five.
  for (const count of [20, 25]) {
    await tap(page, 'Load more');
    await expect.poll(() => cards.count()).toBe(count);
  }
  await page.getByText('No more reviews').waitFor();

  await cards.first().getByLabel('Reply to this review').press('Enter');
  await cards.first().getByText('Just now').waitFor();
  expect(world.documents.get('review/wattle-1')).toMatchObject({ shopReply: { comment: 'Thank you', uid: 'manager' } });
});
