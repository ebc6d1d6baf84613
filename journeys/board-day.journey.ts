/*
 * Takes orders on the board from their arrival to "Done" and follows them on the screen, in the
 * stored documents, and in what goes out as printed slips or push notices. Orders are written
 * straight into the documents, so the board has to pick them up by itself. Stored and printed
 * results come some time after a tap, which is why they are polled instead of read once. The order
 * of the steps matters, as each tap needs the state that the one before has led to.
 */
import { expect, it } from 'vitest';
import { textOf } from '../cloud/printers/read-job';
import { card, openBoard, staffAtCafe, storedOrder, storeOrder, tab } from './board-steps';
import { openWorld, PROJECT, type World } from './open-world';
import { billsAt, dish, payPage } from './pay-steps';
import { sees, tap } from './steps';

/**
 * Used by the two journeys that expect the alert for a new order and a kitchen slip upon
 * confirming.
 */
const settings = { printer_autokitchen: true, POS_options: { big_customerorder_noti: true } };
const ALERT = 'Tap circle to see new order, or tap anywhere to close.';

/**
 * One string for each print job, so the length of the list is the number of slips.
 */
const slips = ({ cloud }: World) => cloud.paperPrinter.jobs.map(({ bytes }) => textOf(bytes).join('\n'));
/**
 * The topic of a push is the user's id. The empty array drops pushes to others, as `flatMap` adds
 * nothing for it.
 */
const notices = ({ cloud }: World, uid: string) =>
  cloud.outbox.pushes.list(PROJECT).flatMap(({ topic, body }) => (topic === uid ? body : []));

it("a table goes from its guests' order to being free again", async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world, settings);
  const page = await openBoard(world, { as: 'staff', screen: { width: 1280, height: 800 } });
  // Locators look up their element only when used, so these can be made before the order exists.
  const [docket, table] = [card(page, 'a'), page.locator('[data-table="12"]')];
  // The board has to be loaded and empty first, so that the order arrives as a new one.
  await page.getByText('No order records found.').waitFor();

  // Two lattes at 5.00 make 10.00, and the size adds 1.00 to each, 2.00 in all: the docket lists
  // both sums and the total of 12.00.
  const item = [{ menuname: 'Latte', quantity: 2, menuprice: 5, total: 12, extra: [{ title: 'Size', name: 'Large', price: 1 }] }];
  storeOrder(world, 'a', { orderinfo: { ordertotal: 12, comment: 'Paid cash to Hana' }, detail: { ...shop, tableno: 12, item } });
  await page.getByText(ALERT).waitFor();
  await page.locator('app-newordernoti').getByText('1', { exact: true }).click();
  await sees(docket, 'Table.12', '#123456', 'Latte', '$10.00', '+$2.00', 'Total : $12.00', 'Unpaid');

  await tap(docket, 'Confirm');
  await expect.poll(() => slips(world)).toEqual([expect.stringMatching(/latte/i)]);
  for (const [name, action] of [
    ['Preparing 1', 'Prepared'],
    ['Ready 1', 'Served'],
  ]) {
    // The tab is looked for with its count, so the click waits until the order has arrived there.
    await tab(page, name).click();
    await tap(docket, action);
  }
  // Served but not paid: the state is 0 already, while the order keeps its table and `processdone`
  // stays null.
  await expect
    .poll(() => storedOrder(world, 'a').detail)
    .toMatchObject({ state: 0, tableno: 12, processdone: null, confirmed: { uid: 'staff' } });

  await table.click();
  await tap(page, 'Combined');
  await sees(page.locator('app-combined-docket'), 'Table. 12', '#123456', 'By customer: Paid cash to Hana', 'Unpaid', 'Total : $12.00');
  await tap(page, /Check Out/);
  await page.waitForURL('/orderrecords/payatshop');
  const pay = payPage(page);
  await sees(pay, 'Latte', 'Sub total $12.00');
  await tap(pay, '$20');
  await sees(pay, '$8.00 Change');
  await tap(pay, 'Pay Cash');
  await tap(pay, 'Done');
  await pay.waitFor({ state: 'detached' });
  // Paying is what frees the table: the number moves from `tableno` to `tablenowas`, and the order
  // counts as done.
  expect(storedOrder(world, 'a')).toMatchObject({
    orderinfo: { paid: 'paid' },
    detail: { processdone: true, tableno: null, tablenowas: 12 },
  });
  await tab(page, 'Done 1').click();
  await sees(docket, 'paid', 'Completed');
  // The outer HTML takes in the cell and all within it, so the grey class may stand on either.
  await expect.poll(() => table.evaluate(cell => cell.outerHTML)).toContain('colGray');

  await tap(docket, 'paid');
  await sees(pay, '#123456', 'Latte', 'Cash');
});

it('a takeaway that was paid online is worked on two devices', async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world, settings);
  const [one, two] = await Promise.all([openBoard(world, { as: 'staff' }), openBoard(world, { as: 'staff' })]);
  const guest = { name: 'Guest', contact: '+61412345678', uid: 'customer', customerorder: true };
  storeOrder(world, 'a', { orderinfo: { ...guest, orderno: '654321', shortno: 41, paid: 'app-paid' }, detail: shop });
  for (const page of [one, two]) {
    await page.getByText(ALERT).click();
    await sees(card(page, 'a'), 'Takeaway', '41', 'APP-Paid', 'Confirm with');
  }

  await tap(card(one, 'a'), '15m');
  await expect.poll(() => notices(world, 'customer')).toEqual(['Your food will be ready in 15 mins.']);
  // Remembered to show that a later delay changes the cooking time alone: 15 and 10 more make 25,
  // counted from the same date.
  const { takeorderdate } = storedOrder(world, 'a').detail;
  await tab(two, 'Preparing 1').click();
  // The button counts down, so it may read 14m by now.
  await card(two, 'a')
    .getByText(/^1[45]m$/)
    .click();
  await two.getByText('Add delay Time').waitFor();
  await tap(two, /^10\s?min/);
  await expect.poll(() => storedOrder(world, 'a').detail).toMatchObject({ cooktime: 25, takeorderdate });

  await tap(card(two, 'a'), 'Prepared');
  await tab(one, 'Ready 1').click();
  await tap(card(one, 'a'), 'Picked-up');
  // This order was paid before it came, so the pick-up completes it at once, unlike the served
  // table above.
  await expect.poll(() => storedOrder(world, 'a').detail).toMatchObject({ state: 0, processdone: true, tableno: null });
  // Sorted, because the order in which the pushes are listed is not what is tested.
  await expect
    .poll(() => notices(world, 'customer').toSorted())
    .toEqual(['Done] Your food is now ready for pick up.', 'Update] Your food need 10 mins more.', 'Your food will be ready in 15 mins.']);
  // Two boards were open, yet the kitchen slip was printed once.
  expect(slips(world)).toHaveLength(1);

  await tab(one, 'Done 1').click();
  await tap(card(one, 'a'), 'APP-Paid');
  await one.getByText('App-Paid Tax Invoice').waitFor();
  await tap(one.locator('ion-action-sheet'), 'Print');
  // The second job is the tax invoice. With the `s` flag a dot also matches line breaks, so the
  // parts may stand on different lines but must keep this order.
  await expect.poll(() => slips(world)[1]).toMatch(/TAX INVOICE.*Takeaway.*#654321.*APP-PAID\(Card\).*ORDER NO: 41/s);

  // The same tool switches back and forth: the first use hides the finished order, the second
  // brings it back.
  for (const [notice, state] of [
    ['Display ongoing orders only', 'detached'],
    ['Display all orders', 'visible'],
  ] as const) {
    await tap(one, 'Tools');
    await one.getByText('Filter Order').click();
    await card(one, 'a').waitFor({ state });
    await one.getByText(notice).waitFor({ state: 'detached' });
  }
});

it('dockets are paid one by one, also after a refused card', async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world, { printer_setting: [] });
  // The cancelled cake must not be charged, so of 10.00 and 8.00 only 10.00 is due.
  const served = { ...shop, state: 0 as const, item: [dish('Soup', 10), dish('Cake', 8, { canceled: true })] };
  storeOrder(world, 'unpaid', { detail: { ...served, tableno: 3 } });
  storeOrder(world, 'manual', { orderinfo: { paid: 'pay-failed' }, detail: { ...served, tableno: 3 } });
  storeOrder(world, 'marked', { orderinfo: { paid: 'pay-failed' }, detail: served });
  const page = await openBoard(world, { as: 'staff', screen: 'phone' });
  const pay = payPage(page);
  await tab(page, 'Done 3').click();

  for (const orderkey of ['unpaid', 'manual']) {
    await tap(card(page, orderkey), /^(Unpaid|pay-failed)$/);
    // A refused payment first offers a choice, whereas "Unpaid" leads straight to the pay page.
    if (orderkey === 'manual') await tap(page, 'Manual Pay');
    await sees(pay, 'Soup', 'Sub total $10.00');
    await tap(pay, '$10');
    await tap(pay, 'Pay Cash');
    await tap(pay, 'Done');
    await pay.waitFor({ state: 'detached' });
  }
  await tap(card(page, 'marked'), 'pay-failed');
  await tap(page, 'Mark as paid');

  for (const orderkey of ['unpaid', 'manual', 'marked'])
    await expect
      .poll(() => storedOrder(world, orderkey))
      .toMatchObject({ orderinfo: { paid: 'paid' }, detail: { processdone: true, tableno: null } });
  // Marking as paid completes the order without making a bill, so there are two bills for three
  // orders.
  expect(
    billsAt(world, 'cafe1')
      .map(({ data }) => data.orderkeyArr.join())
      .toSorted(),
  ).toEqual(['manual', 'unpaid']);
});
