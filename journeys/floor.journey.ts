/*
 * Works through the till's floor plan: table states and calls, the lock on a table's tablet,
 * laying out the floor, the widths of the panels and the number on a guest's stand. Most journeys
 * prepare the cafe's settings first, then open the board and compare what the screen shows with
 * what the world has stored. Helpers find a table by its data attribute, measure it and drag it
 * with a real mouse. Several checks need a second page or a reload, to show that a change has
 * reached more than the screen it was made on.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { Shop } from '#records';
import { findCell } from '#records/layout';
import { expectNoFaults } from './addresses/usable';
import { card, cards, openBoard, staffAtCafe, storedOrder, storeOrder, tab } from './board-steps';
import { openWorld } from './open-world';
import { checkOut } from './pay-steps';
import { button, cartWith, onDevice, sees, tap } from './steps';

const cell = (page: Page, table: number | string) => page.locator(`[data-table="${table}"]`);
/**
 * boundingBox() gives null for a part that is not visible, so callers have to make sure that it is
 * shown first.
 */
const box = async (part: Locator) => (await part.boundingBox())!;
/**
 * Takes away the stored grid and table list, so that the journeys which spread this in do not
 * depend on a saved layout.
 */
const noFloor = { POSTYPE: 'table', gridSet: null, realTables: [], POS_options: {} };

async function editFloor(page: Page) {
  await tap(page, 'Tools');
  await page.getByText('Table Setting').click();
  await page.locator('gridster-item').first().waitFor();
}

async function drag(page: Page, part: Locator, by: { x: number; y: number }) {
  // Hovering scrolls the part into view and puts the mouse at its centre. Measured before that,
  // the box could be out of date.
  await part.hover();
  const { x, y, width, height } = await box(part);
  await page.mouse.down();
  // The target is the centre plus the wanted distance. Eight steps send moves in between, as a
  // hand would, instead of one jump.
  await page.mouse.move(x + width / 2 + by.x, y + height / 2 + by.y, { steps: 8 });
  await page.mouse.up();
}

it('a waiter sees a table fill, answers its call and takes its bill to the counter', async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world);
  const [page, guest] = await Promise.all([openBoard(world, { as: 'staff' }), world.open('/q/t12')]);
  // Adds an order straight to the stored documents, as if it had come from elsewhere while the
  // board is open.
  const order = (orderno: string) => storeOrder(world, orderno, { orderinfo: { orderno }, detail: { ...shop, tableno: 12 } });
  await cell(page, 12).locator('.colGray').waitFor();

  const cart = await cartWith(guest, 'Latte');
  await tap(cart, /Place order/);
  await sees(cart, 'Order has done!');
  await tap(cart, 'Close');
  await tap(guest, 'Call staff');
  await tap(guest, 'Call');
  await cell(page, 12).locator('.colWhite .state1').waitFor();
  await expect.poll(() => cell(page, 12).innerText()).toMatch(/\dm/);
  await cell(page, 12).getByLabel('Calls staff').waitFor();
  await cell(page, 12).click();
  await page.getByText('Checked table calling').waitFor();
  await button(guest, 'Call staff').waitFor();
  await cards(page).first().waitFor();

  order('102');
  order('103');
  await tap(page, 'Combined');
  // The guest's own order and the two stored ones make three. The next one raises the sum by
  // $5.50, so the two cost $11.00 and the guest's latte $5.00.
  await sees(page.locator('app-docket-list'), '~ #103', '(3)', '$16.00');
  order('104');
  await sees(page.locator('app-docket-list'), '(4)', '$21.50');
  await tap(page, 'Check Out');
  await sees(page.locator('app-payatshop'), 'Latte', '$21.50');
});

it("a till that is reloaded during a payment opens the table's tablet, and checks out again", async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world, { ...noFloor, clienttablet_options: { checkoutLock: true } });
  storeOrder(world, 'a', { detail: { ...shop, tableno: 5 } });
  // The grid starts as null here, hence the empty list; until a cell for table 5 is stored, the
  // result is undefined.
  const lock = () => findCell(world.documents.get<Shop>('list/cafe1')!.gridSet ?? [], 5)?.clientTabletLock;
  const page = await openBoard(world, { as: 'staff' });
  await checkOut(page, 5);
  await expect.poll(lock).toBe('checkout');
  await page.reload();
  // The reload cuts the payment short, and the lock must come off without anybody touching the
  // till. It has to be false, not merely absent.
  await expect.poll(lock).toBe(false);
  await cell(page, 5).locator('.colWhite').waitFor();
  await sees(await checkOut(page, 5), 'Latte');
});

it('staff lay out their floor, which another till shows at once', async () => {
  const world = await openWorld();
  staffAtCafe(world, noFloor);
  // Both tills get the same fixed size, as the drags and the panel width below are in pixels.
  const visit = { as: 'staff', screen: { width: 1280, height: 800 } };
  const [page, other] = await Promise.all([openBoard(world, visit), openBoard(world, visit)]);
  const stored = () => world.documents.get<Shop>('list/cafe1')!;
  await editFloor(page);
  await tap(page, 'Add table');
  await tap(page, 'Add brick');

  await tap(page, 'Edit Table 7');
  const editor = page.locator('app-tableedit');
  await editor.getByRole('textbox').fill('12');
  // Table 12 is on the floor already, so the name is refused and the editor stays open for
  // another.
  await sees(editor, 'The table 12 already exists');
  await editor.getByRole('textbox').fill('Terrace');
  await tap(editor, 'Save');
  await editor.waitFor({ state: 'detached' });

  // The distance between two neighbours is the width of one grid step, so three times that moves
  // table 17 by three columns whatever the scale of the screen.
  const [from, next] = [await box(cell(page, 17)), await box(cell(page, 18))];
  await drag(page, cell(page, 17), { x: 3 * (next.x - from.x), y: 0 });
  await drag(page, page.getByRole('separator', { name: 'Width of the table panel' }), { x: -200, y: 0 });
  await tap(page, 'Save');
  // The stored shop is read directly afterwards without polling, so the save has to be finished
  // first.
  await page.getByText('Table Set has been saved').waitFor();
  expect([stored().gridSet?.length, stored().gridLasttable]).toEqual([22, 18]);
  expect(findCell(stored().gridSet!, 17)).toMatchObject({ x: 15, y: 25 });
  // The other till has not been reloaded; the new name must reach it by itself.
  await sees(cell(other, 7), 'Terrace');

  // The width is kept on the device under the key of the shop, and the reload shows that it is
  // read back.
  expect(await onDevice(page, 'panelsize_table')).toEqual([{ shopkey: 'cafe1', panelwidth: 375 }]);
  await page.reload();
  await expect.poll(async () => (await box(page.locator('app-table-panel'))).width).toBe(375);
});

it("a till that starts on the board takes its own shop's panel width", async () => {
  const world = await openWorld();
  // The entry that should win stands second, so taking simply the first one would give 500 and
  // fail.
  const panelsize_table = [
    { shopkey: 'cafe1', panelwidth: 500 },
    { shopkey: 'till-table', panelwidth: 600 },
  ];
  const page = await openBoard(world, { stored: { panelsize_table } });
  await expect.poll(async () => (await box(page.locator('app-table-panel'))).width).toBe(600);
});

it('on a narrow screen the dockets lie below the floor, and the order bar stays in reach', async () => {
  const world = await openWorld();
  const page = await openBoard(world, { screen: { width: 700, height: 500 } });
  // Waits for the card to exist, not to be seen, because on this screen it may lie below the
  // visible part.
  await cards(page).first().waitFor({ state: 'attached' });
  await tab(page, 'Preparing').click();
  await tab(page, 'Preparing').click();
  // The window is 500 high. A top edge above 300 means that the card has really come into view.
  await expect.poll(async () => (await box(cards(page).first())).y).toBeLessThan(300);

  await cell(page, 2).click();
  await expect.poll(async () => (await box(button(page, 'New Order'))).y).toBeLessThan(500);
});

it("a prepay counter notes the number on a guest's stand", async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world, { ...noFloor, POSTYPE: 'prepay' });
  storeOrder(world, 'a', { orderinfo: { pickup: 'dinein', customerorder: false }, detail: shop });
  const page = await openBoard(world, { as: 'staff', screen: 'phone' });
  await card(page, 'a')
    .getByRole('button', { name: /number/i })
    .first()
    .click();
  await page.locator('app-tablenumber').waitFor();
  await expectNoFaults(page);
  await tap(page.locator('app-tablenumber'), '##');
  await page.getByPlaceholder('##').fill('42');
  await page.keyboard.press('Enter');
  // The number typed as text must be stored as the number 42.
  await expect.poll(() => storedOrder(world, 'a').detail.dineinno).toBe(42);
});
