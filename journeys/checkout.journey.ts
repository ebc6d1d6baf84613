/*
 * Takes orders from the cart to their end in browser pages, at a takeaway and at a table, and then
 * reads what the shop has stored. Each test opens its own world, fills carts through cartWith and
 * compares the screens with ordersAt. Pages and cloud work asynchronously, so the waits for text
 * set the order of the steps: stored orders are read after a cart has shown its result.
 */
import { expect, it } from 'vitest';
import { menuItem } from '#testing/records';
import { card, openBoard, staffAtCafe, tab } from './board-steps';
import { openWorld, PROJECT } from './open-world';
import { deleteCode } from './platform-steps';
import { cartWith, ordersAt, sees, tap } from './steps';

it('a takeaway whose answer is lost is placed once and followed until it is picked up', async () => {
  const world = await openWorld({ expectedErrors: /newOrderSupport/ });
  // Set before the checkout, because placing an order calls this function; the errors that follow
  // are announced to openWorld above.
  world.cloud.switches.add({ project: PROJECT, activity: 'function', target: 'newOrderSupport', outcome: 'cut' });
  staffAtCafe(world, { printer_setting: [] });
  const [page, board] = await Promise.all([world.open('/q/tw', { as: 'customer' }), openBoard(world, { as: 'staff' })]);
  const cart = await cartWith(page, 'Latte');

  await cart.getByLabel('Email').fill('casey@example.con');
  await cart.getByText('containing .con really correct?').waitFor();
  await cart.getByRole('radio', { name: 'Pay at the Restaurant' }).click();
  // A double press and a lost answer could each lead to a second order; the count of 1 at the end
  // covers both.
  await cart.getByRole('button', { name: 'Checkout' }).dblclick();
  await cart.getByText('Your order has been placed').waitFor();

  const docket = card(board, ordersAt(world, 'cafe1')[0].id);
  await tap(docket, '15m');
  await cart.getByText(/14min \d\dsec/).waitFor();
  await tab(board, 'Preparing 1').click();
  await tap(docket, 'Prepared');
  await tab(board, 'Ready 1').click();
  await tap(docket, 'Picked-up');
  await cart.locator('.step_0').waitFor();
  await cart.getByRole('button', { name: 'Close' }).click();
  await cart.waitFor({ state: 'detached' });
  expect(ordersAt(world, 'cafe1')).toHaveLength(1);
});

it('two guests at a table pay at the counter for one order', async () => {
  const world = await openWorld();
  const handOver = async (...names: string[]) => {
    const page = await world.open('/q/grill1');
    const cart = await cartWith(page, ...names);
    await page.getByText('The grill takes about 20 minutes.').waitFor();
    // A click aims at the middle by default, where the alert's own box would take it. The corner
    // at 5, 5 hits the backdrop and closes the alert.
    await page.locator('ion-alert ion-backdrop').click({ position: { x: 5, y: 5 } });

    // Seen before cash is chosen, so that its disappearance below is the effect of that choice and
    // not of a cart still being drawn.
    await cart.getByText('Processing fee').waitFor();
    await cart.getByLabel('ORDER CODE').fill('2468');
    await cart.getByRole('radio', { name: 'Pay Cash at the Counter' }).click();
    await cart.getByText('Processing fee').waitFor({ state: 'detached' });
    await cart.getByRole('button', { name: 'Place order' }).dblclick();
    await cart.getByText('Table.1 Order').waitFor();
    return cart;
  };
  const carts = await Promise.all([handOver('Short Rib'), handOver('Short Rib', 'Steamed Rice')]);
  // Phones reload a page that was put aside.
  await carts[0].page().reload();
  // One line from the first guest and two from the second make 3 in both carts, the reloaded one
  // included.
  for (const cart of carts) await expect.poll(() => cart.locator('.sv-line').count()).toBe(3);

  // The slower guest's button may have gone already.
  const taps = carts.map(cart =>
    cart
      .getByRole('button', { name: 'No, all done' })
      .click()
      .catch(() => undefined),
  );
  // A tap that fails resolves to undefined, so the slower one cannot reject the race. Whether the
  // order went through is settled by the waits below, in both carts.
  await Promise.race(taps);
  for (const cart of carts) await cart.getByText('Order has done').waitFor();
  expect(ordersAt(world, 'harbour')).toMatchObject([
    { data: { orderinfo: { ordertotal: 51 }, detail: { tableno: 1, item: { length: 3 } } } },
  ]);
});

it("a line that a rule refuses goes back to its guest, whose note stays with the rest; an expired code closes that guest's cart", async () => {
  const world = await openWorld();
  world.documents.set('list/harbour/menu/tea', menuItem({ name: 'Barley Tea', category: 'Sides' }));
  const handOver = async (note: string, ...names: string[]) => {
    const page = await world.open('/q/grill1');
    const cart = await cartWith(page, ...names);
    if (names.includes('Short Rib')) await page.locator('ion-alert ion-backdrop').click({ position: { x: 5, y: 5 } });
    await cart.getByLabel('Order note').fill(note);
    await cart.getByLabel('ORDER CODE').fill('2468');
    await cart.getByRole('radio', { name: 'Pay Cash at the Counter' }).click();
    await tap(cart, /Place order/);
    await cart.getByText('Table.1 Order').waitFor();
    return cart;
  };
  const first = await handOver('PEANUT ALLERGY', 'Short Rib', 'Barley Tea');
  const second = await handOver('No ice', 'Barley Tea');
  // The second guest finishes after seeing the first one's dish; earlier, the order could leave
  // before that line had joined it.
  await sees(second, 'Short Rib');
  await tap(second, 'No, all done');
  await second.getByText('Order has done').waitFor();
  await first.page().getByText('Short Rib was not ordered and is in your cart again.').waitFor();
  const [{ data }] = ordersAt(world, 'harbour');
  expect(data.orderinfo.comment).toMatch(/PEANUT ALLERGY.*No ice/s);
  // Both guests ordered the tea, and a set folds equal names into one: this checks which dishes
  // are left, not how many lines.
  expect(new Set(data.detail.item.map(line => line.menuname))).toEqual(new Set(['Barley Tea']));

  await deleteCode(world, 'harbour', '1: grill1');
  await first.waitFor({ state: 'detached' });
  await first.page().waitForURL('**/home');
});
