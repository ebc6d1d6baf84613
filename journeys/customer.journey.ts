/*
 * Follows a guest from the scanned code to the stored order in three settings: at a table without
 * paying in the app, at a takeaway by card, and in the older cart with a sign-in by phone. Each
 * test opens its own world and checks three sides of it: what the page shows, what the documents
 * and outboxes hold, and what the device remembers. Writes that arrive after the screen has
 * changed are polled for. Requests are held back where a passing message has to be seen first.
 */
import { expect, it } from 'vitest';
import { openWorld, PROJECT } from './open-world';
import { onDevice, ordersAt, payByCard, sees, tap } from './steps';

it('a guest calls, orders at the table and is moved', async () => {
  const world = await openWorld();
  const { documents } = world;
  const page = await world.open('/q/t12');
  const [shop, detail, cart] = ['app-shop', 'app-detail', 'app-cart'].map(selector => page.locator(selector));
  await sees(shop, 'Open 24 Hours', 'Table. 12', 'Latte $5.00');
  await shop.getByRole('button', { name: 'Test Cafe' }).waitFor();
  await shop.getByLabel('Available', { exact: true }).waitFor();
  // Opening the shop from a table's code writes nothing. The check stands after the waits above,
  // when the page has loaded, or an empty journal would prove little.
  expect(world.cloud.firestore.journal.writes(PROJECT)).toEqual([]);

  // The bell
  await tap(page, 'Call staff');
  await page.getByText('Do you need help from the staff?').waitFor();
  await tap(page, 'Call');
  await page.getByText('Requested an attendant').waitFor();
  // A function, so that each poll reads the document afresh; calling staff creates it and
  // cancelling removes it.
  const call = () => documents.get('list/cafe1/tablecall/12');
  await expect.poll(call).toEqual({ call: true, checkout: false, createdDate: expect.any(Date) });
  expect(world.cloud.outbox.pushes.list(PROJECT).filter(({ topic }) => topic === 'cafe1')).toMatchObject([{ body: 'from Table. 12' }]);
  await tap(page, 'Cancel the call for staff');
  await expect.poll(call).toBeUndefined();

  // Two large lattes
  await tap(page, /Latte/);
  await sees(detail, '$5.00 Add to Cart');
  await detail.getByRole('radio', { name: 'Large' }).click();
  await tap(detail, 'More');
  // Large adds $1.00 to the dine-in price of $5.00, and two are taken: (5 + 1) x 2 = 12. The cart
  // splits this into $10.00 for the lattes and +$2.00 for the size.
  await tap(detail, '$12.00 Add to Cart');
  await page.getByText('Added 2 X Latte').waitFor();
  await page.getByRole('button', { name: 'Cart, 2' }).waitFor();
  await tap(page, 'View Cart');
  await sees(cart, 'Dine in', 'Latte x2 $10.00', 'Size', 'Large +$2.00');
  // At a table the cart asks for no payment or contact details and shows no total, unlike the
  // takeaway's cart in the next test.
  expect(await cart.innerText()).not.toMatch(/Total|Payment|Customer Detail/);
  await expect
    .poll(() => documents.list({ collection: 'cartWriteCheck' }))
    .toMatchObject([{ data: { tableno: 12, pickup: 'dinein', items: [{ menuname: 'Latte' }] } }]);

  // The order, held up until the guest has seen that it is on its way
  const seen = cart.getByText('Order is passing to the kitchen..');
  // The route must be in place before the order is placed. Its handler lets the request go once
  // the message is visible; without the hold, a quick answer could replace the message before
  // anybody saw it.
  await page.route('**/newOrderSupport', route => seen.waitFor().then(() => route.continue()));
  await tap(cart, 'Place order');
  await sees(cart, 'Order has done!', 'Table. 12');
  const orders = ordersAt(world, 'cafe1');
  expect(orders).toHaveLength(1);
  const [{ id, data: order }] = orders;
  const { orderno } = order.orderinfo;
  // Nobody has signed in or paid, hence the null uid and paid. The number is a string of six
  // digits, and the cart and the device must show the same one below.
  expect(order.orderinfo).toMatchObject({
    name: 'Table Order',
    contact: '',
    uid: null,
    ordertotal: 12,
    pickup: 'dinein',
    paid: null,
    customerorder: null,
    pax: 2,
    orderno: expect.stringMatching(/^\d{6}$/),
    orderdate: expect.any(Date),
  });
  expect(order.detail).toMatchObject({ state: 1, tableno: 12, tableName: null, tableType: 'dinein', processdone: null });
  // The price of a line stays the plain 5 of the dish, while its total of 12 includes the size and
  // the quantity.
  expect(order.detail.item).toMatchObject([{ quantity: 2, menuprice: 5, total: 12 }]);
  expect(order.itemstate).toEqual({});
  await sees(cart, `#${orderno}`);
  // The device keeps the table as the string '12', whereas the order holds the number 12.
  await expect
    .poll(() => onDevice(page, 'tableorder'))
    .toMatchObject([{ shopkey: 'cafe1', lastordertime: expect.any(Number), ordernoArr: [orderno], directorderTable: '12' }]);

  // Staff move the guest, whose next round would follow
  await tap(cart, 'Close');
  await cart.waitFor({ state: 'detached' });
  expect(await shop.locator('ion-header ion-badge').count()).toBe(0);
  // The dotted paths change these fields and leave the rest of the order's detail alone. The open
  // page has to follow the change without a reload.
  documents.update(`order/${id}`, { 'detail.tableno': 5, 'detail.tablenowas': 12, 'detail.tableMoveCount': 1 });
  await sees(shop, 'Table. 5');
  await tap(page, /Latte/);
  await tap(detail, '$5.00 Add to Cart');
  await tap(page, 'View Cart');
  await sees(cart, 'You have moved to Table. 5. Your order goes there.');
  // The latte was added to bring up the notice about the move. It is taken out again, so the
  // table's orders below still hold the first round alone.
  await tap(cart, 'Remove Latte');
  await tap(cart, 'Back');
  await cart.waitFor({ state: 'detached' });

  // The table's orders
  await tap(page, 'Orders of this table');
  const tableOrders = page.locator('app-tableorder');
  await sees(tableOrders, 'Table. 5', 'Latte x2', 'Size', 'Large');
  expect(await tableOrders.innerText()).not.toContain('$');
});

it('a guest pays a takeaway by card', async () => {
  const world = await openWorld();
  const { documents } = world;
  const page = await world.open('/q/tw');
  const [shop, detail, cart] = ['app-shop', 'app-detail', 'app-cart'].map(selector => page.locator(selector));
  await sees(shop, 'Takeaway', 'Latte $4.50');
  await shop.getByLabel('Available', { exact: true }).waitFor();
  await expect
    .poll(() => documents.get('ananlytics/cafe1/performance/tw'))
    .toEqual({ count: 1, lastScanedDate: expect.any(Date), desc: 'Takeaway QR', shopnanme: 'Test Cafe' });

  // One large latte
  await tap(page, /Latte/);
  await detail.getByRole('radio', { name: 'Large' }).click();
  // The takeaway price is $4.50, not the $5.00 of the table, and Large adds the same $1.00.
  await tap(detail, '$5.50 Add to Cart');
  await page.getByText('Added 1 X Latte').waitFor();
  await tap(page, 'Cart, 1');
  await sees(cart, 'Takeaway', 'Total $5.50', 'Customer Detail', 'Payment', 'Pay at the Restaurant', 'Receipt Send To');
  await cart.getByRole('button', { name: 'Checkout', disabled: true }).waitFor();

  // The payment, held up until the guest has seen that it is on its way
  const amounts: number[] = [];
  // Notes the amount of each charge request and holds it until the message shows. Amounts travel
  // in cents, so $5.50 is 550, and the list of one below also rules out a second request.
  await page.route('**/adyCheckout', async route => {
    amounts.push(route.request().postDataJSON().statedata.amount);
    await page.getByText('Processing..').waitFor();
    await route.continue();
  });
  await payByCard(page, '$5.50');
  // Locators look anew at each use, so this one finds the question about the missing details and,
  // at the end, the one about closing. The first appears because the cart's customer details were
  // left empty.
  const question = page.locator('ion-alert');
  await sees(question, 'Information Required', 'Please fill refuired information.');
  await question.getByPlaceholder('Name').fill('Robin');
  await question.getByPlaceholder('Contact number').fill('0400000099');
  await question.getByPlaceholder('Email').fill('robin@example.com');
  await tap(question, 'Done');

  await sees(cart, 'Order has done!', 'Order Tracker', 'Your order has been placed', '-$5.50', 'in your bank statement.');
  const orderinfo = { pickup: 'pickup', paid: 'app-paid', name: 'Robin', contact: '0400000099', customerorder: true, ordertotal: 5.5 };
  expect(amounts).toEqual([550]);
  expect(ordersAt(world, 'cafe1')).toMatchObject([{ data: { orderinfo, detail: { state: 1, tableno: null } } }]);
  expect(world.cloud.outbox.mails.list(PROJECT)).toMatchObject([{ dest: 'robin@example.com' }]);
  await expect.poll(() => onDevice(page, 'tempPMData')).toMatchObject({ shopperRef: expect.any(String), email: 'robin@example.com' });

  await tap(cart, 'Close');
  await sees(question, 'Are you sure?');
});

it('a guest of a shop with the older cart signs in to pay at the counter', async () => {
  const world = await openWorld();
  const page = await world.open('/q/bakery');
  const cart = page.locator('app-acart');
  await tap(page, /Beef Pie/);
  await tap(page, /Add to Cart/);
  await tap(page, 'Cart, 1');
  // 8.00 + 0.80 + 0.45 = 9.25. Paying at the restaurant drops the processing fee but not the
  // surcharge, which gives the $8.80 below.
  await sees(cart, 'Sub Total $8.00 Venue Surcharge + $0.80 Processing fee +$0.45 Total $9.25');

  await cart.getByLabel('Name').fill('Jo Lee');
  // The digits of a phone in Arabic.
  await cart.getByLabel('Contact Number').fill('٠٤١٢٣٤٥٦٧٨');
  await cart.getByLabel('Email').fill('jo٧@example.con');
  await sees(cart, "Above '.con' looks like a mis-spell. Are you sure that is correct email domain? Yes, I am sure.");
  await cart.getByRole('radio', { name: 'Pay at the Restaurant' }).click();
  await sees(cart, '+ $0.80 Total $8.80');
  await tap(cart, 'Checkout');

  await tap(page, 'Send Code');
  // The number comes back in Latin digits, its leading 0 replaced by +61. Waiting for it also
  // ensures that a code has been sent before the last one is read from the list.
  await page.getByText('+61412345678').waitFor();
  await page.getByLabel('Code', { exact: true }).fill(world.cloud.accounts.codes(PROJECT).at(-1)!.code);
  for (const button of ['Verify', 'Submit', 'Done']) await tap(page, button);
  await sees(
    cart,
    'Show this when you take your meal.',
    'Not paid yet. Please pay at the restaurant.',
    'Collect your order at the side window.',
    'Your order has been placed',
  );
  // The stored total is the 8 of the dish, without the surcharge that the cart showed. Signing in
  // gives the order a uid, though it is still unpaid.
  expect(ordersAt(world, 'bakery')).toMatchObject([
    { data: { orderinfo: { name: 'Jo Lee', uid: expect.any(String), paid: null, ordertotal: 8, shortno: 1 } } },
  ]);
});
