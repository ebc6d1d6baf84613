import { expect, it } from 'vitest';
import { textOf } from '../cloud/printers/read-job';
import { card, openBoard, staffAtCafe, storedOrder, storeOrder, tab } from './board-steps';
import { openWorld, PROJECT, type World } from './open-world';
import { sees, tap } from './steps';

const settings = { printer_autokitchen: true, POS_options: { big_customerorder_noti: true } };
const ALERT = 'Tap circle to see new order, or tap anywhere to close.';

const slips = ({ cloud }: World) => cloud.paperPrinter.jobs.map(({ bytes }) => textOf(bytes).join('\n'));
const notices = ({ cloud }: World, uid: string) =>
  cloud.outbox.pushes.list(PROJECT).flatMap(({ topic, body }) => (topic === uid ? body : []));

it("a table goes from its guests' order to being free again", async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world, settings);
  const page = await openBoard(world, { as: 'staff', screen: { width: 1280, height: 800 } });
  const [docket, table] = [card(page, 'a'), page.locator('[data-table="12"]')];
  await page.getByText('No order records found.').waitFor();

  const item = [{ menuname: 'Latte', quantity: 2, menuprice: 5, total: 12, extra: [{ title: 'Size', name: 'Large', price: 1 }] }];
  storeOrder(world, 'a', { orderinfo: { ordertotal: 12 }, detail: { ...shop, tableno: 12, item } });
  await page.getByText(ALERT).waitFor();
  await page.locator('app-newordernoti').getByText('1', { exact: true }).click();
  await sees(docket, 'Table.12', '#123456', 'Latte', '$10.00', '+$2.00', 'Total : $12.00', 'Unpaid');

  await tap(docket, 'Confirm');
  await expect.poll(() => slips(world)).toEqual([expect.stringMatching(/latte/i)]);
  for (const [name, action] of [
    ['Preparing 1', 'Prepared'],
    ['Ready 1', 'Served'],
  ]) {
    await tab(page, name).click();
    await tap(docket, action);
  }
  await expect
    .poll(() => storedOrder(world, 'a').detail)
    .toMatchObject({ state: 0, tableno: 12, processdone: null, confirmed: { uid: 'staff' } });

  await table.click();
  await tap(page, 'Combined');
  await sees(page.locator('app-combined-docket'), 'Table. 12', '#123456', 'Unpaid', 'Total : $12.00');
  await tap(page, /Check Out/);
  await page.waitForURL('/orderrecords/payatshop');
  await sees(page.locator('app-payatshop'), 'Latte');
  // Another till takes the money.
  world.documents.update('order/a', {
    'orderinfo.paid': 'paid',
    'detail.processdone': true,
    'detail.tableno': null,
    'detail.tablenowas': 12,
  });
  await page.goBack();
  await tab(page, 'Done 1').click();
  await sees(docket, 'paid', 'Completed');
  await expect.poll(() => table.evaluate(cell => cell.outerHTML)).toContain('colGray');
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
  const { takeorderdate } = storedOrder(world, 'a').detail;
  await tab(two, 'Preparing 1').click();
  await card(two, 'a')
    .getByText(/^1[45]m$/)
    .click();
  await two.getByText('Add delay Time').waitFor();
  await tap(two, /^10\s?min/);
  await expect.poll(() => storedOrder(world, 'a').detail).toMatchObject({ cooktime: 25, takeorderdate });

  await tap(card(two, 'a'), 'Prepared');
  await tab(one, 'Ready 1').click();
  await tap(card(one, 'a'), 'Picked-up');
  await expect.poll(() => storedOrder(world, 'a').detail).toMatchObject({ state: 0, processdone: true, tableno: null });
  await expect
    .poll(() => notices(world, 'customer').toSorted())
    .toEqual(['Done] Your food is now ready for pick up.', 'Update] Your food need 10 mins more.', 'Your food will be ready in 15 mins.']);
  expect(slips(world)).toHaveLength(1);

  await tab(one, 'Done 1').click();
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
