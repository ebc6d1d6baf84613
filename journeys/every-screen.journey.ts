/*
 * Runs one cafe on four screens at once and checks after each step that the guest's phone, the
 * till, the kitchen display, the waiter's hall screen and the printed slips tell the same story.
 * openCafe sets up the world and hands out agree(), which holds that comparison and remembers what
 * has been printed so far. The first journey takes a table through changes, a cancellation, two
 * payments and the next guests; the second takes a paid takeaway up to its collection. The order
 * of the steps matters, since each expectation counts on all that went before.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { menuItem } from '#testing/records';
import { textOf } from '../cloud/printers/read-job';
import { card, openBoard, staffAtCafe, tab } from './board-steps';
import { finishEntry, touch } from './entry-steps';
import { serve } from './hall-steps';
import { bump, openKitchen, prepareCafe } from './kitchen-steps';
import { openWorld } from './open-world';
import { checkOut, selectTable } from './pay-steps';
import { cartWith, ordersAt, payByCard, sees, tap } from './steps';

/**
 * Joins the names in the order they stand on the screen, so comparisons depend on that order too.
 * No lines give an empty string, which is what agree() expects by default.
 */
const namesIn = async (page: Page, lines: string) => (await page.locator(`${lines} strong`).allInnerTexts()).join(', ');

/** The test cafe with a till, a waiter at the hall screen, a kitchen with display and printer, and a guest who has scanned a code. */
async function openCafe(code: string) {
  const world = await openWorld();
  staffAtCafe(world, { printer_autokitchen: true });
  prepareCafe(world, { addorder_option: { onetouch: true }, POS_options: { displayProcess: 4, tableOrderForceExpire: true } });
  for (const name of ['Burger', 'Cake', 'Tea'])
    world.documents.set(`list/cafe1/menu/${name}`, menuItem({ name, category: 'Food', price_dinein: 8, price_pickup: 8 }));
  const [till, waiter, kitchen, guest] = await Promise.all([
    openBoard(world, { as: 'staff' }),
    openBoard(world, { as: 'staff', stored: { hallMode: true } }),
    openKitchen(world),
    world.open(code),
  ]);
  await tap(waiter, 'Hall screen');

  // Reads the printer's jobs afresh on each call, one list of text lines for each job.
  const slips = () => world.cloud.paperPrinter.jobs.map(({ bytes }) => textOf(bytes));
  // Keeps of each slip just the lines such as "1 x Latte" and drops slips that have none. A slip
  // that only carries a note therefore does not count as a docket.
  const dockets = () => slips().flatMap(slip => [slip.filter(line => / x /.test(line))].filter(lines => lines.length));
  // Grows over the whole journey, one entry for each expected slip.
  const paper: string[][] = [];
  /** Every screen says the same of the only open order, and the kitchen has got nothing on paper since but these lines. */
  async function agree(phone: Locator, state: string, { cooking = '', toServe = '', printed = [] as string[] }) {
    // The names given in one call stand for a single slip. A call without them checks that nothing
    // with item lines has come out since the last one, because the whole history is compared.
    if (printed.length) paper.push(printed);
    await sees(phone, state);
    // The number on the tab is the count of orders, so this holds only while a single order is in
    // that state.
    await tab(till, `${state} 1`).waitFor();
    await expect.poll(() => namesIn(kitchen, '.sv-line:not(.ready, .served, .canceled)')).toBe(cooking);
    await expect.poll(() => namesIn(waiter, 'app-hall-row')).toBe(toServe);
    await expect.poll(dockets).toEqual(paper);
  }
  return { world, till, waiter, kitchen, guest, slips, agree };
}

it('all screens agree on a table until its next guests have come', async () => {
  const { world, till, waiter, kitchen, guest, slips, agree } = await openCafe('/q/t12');
  const phone = guest.locator('app-tableorder');

  const cart = await cartWith(guest, 'Latte');
  await tap(cart, 'Place order');
  await tap(cart, 'Close');
  await tap(guest, 'Orders of this table');
  await agree(phone, 'Preparing', { cooking: 'Latte', printed: ['1 x Latte'] });

  await selectTable(till, 12);
  // Finds the card by the order's id, read from the stored documents after the kitchen has already
  // shown the order.
  const docket = card(till, ordersAt(world, 'cafe1')[0].id);
  await docket.getByRole('checkbox', { name: 'Latte' }).click();
  await tap(docket, 'Option');
  await till.locator('app-detail').getByRole('radio', { name: 'Large' }).click();
  await tap(till.locator('app-detail'), /Edit$/);
  await sees(kitchen.locator('app-kds-docket'), 'Large');
  // The change of size prints the item a second time, marked as updated, and adds no second line
  // to the display.
  await agree(phone, 'Preparing', { cooking: 'Latte', printed: ['UPDATED - 1 x Latte'] });
  await bump(kitchen);
  await agree(phone, 'Ready', { toServe: 'Latte' });

  await tap(docket, 'Add items');
  await touch(till, 'Burger', 'Cake', 'Tea');
  await finishEntry(till, 'Add Menu to Order');
  // The new items put the order back to Preparing, while the finished latte goes on waiting to be
  // served. All three items share one slip.
  await agree(phone, 'Preparing', { cooking: 'Burger, Cake, Tea', toServe: 'Latte', printed: ['1 x Burger', '1 x Cake', '1 x Tea'] });

  await tap(docket, 'Note');
  await docket.getByLabel('Order note').fill('No nuts');
  await tap(docket, 'Save');
  await sees(kitchen.locator('app-kds-docket'), 'No nuts');
  // Looks at the raw slips, since dockets() leaves out a slip without item lines.
  await expect.poll(() => slips().at(-1)!.join()).toContain('No nuts');

  await docket.getByRole('checkbox', { name: 'Tea' }).click();
  await tap(docket, 'Cancel');
  await tap(till.locator('ion-alert'), 'Done');
  await serve(waiter, 'Latte');
  await agree(phone, 'Preparing', { cooking: 'Burger, Cake' });

  // They pay before the kitchen is ready
  const bill = await checkOut(till, 12);
  await tap(bill, '$10');
  await tap(bill, 'Pay Cash');
  await tap(bill, 'Back');
  await tap(till, 'Save and exit');
  await bill.waitFor({ state: 'detached' });
  await checkOut(till, 12);
  // Burger and cake make $16.00, which leaves $6.00 for the large latte; the canceled tea is not
  // charged. The $10 paid before leaves $12.00. The locator from the first visit is used again, as
  // it looks up the page anew each time.
  await sees(bill, 'Sub total $22.00', '$12.00 Total');
  await tap(bill, 'Pay Cash');
  await bill.getByText('Clear after Payment').click();
  await tap(bill, 'Done & Clear');
  await guest.getByText('Thanks for your visit!').waitFor();
  await tap(guest, 'Takeaway Order');
  await guest.getByRole('button', { name: 'Latte $4.50' }).waitFor();

  const next = await world.open('/q/t12');
  const order = await cartWith(next, 'Tea');
  await tap(order, 'Place order');
  await sees(order, 'Order has done!');
  await bump(kitchen);
  // Looks at every line whatever its state, so the first party's docket must have left the
  // display. The bump before it was for that docket, as the hall screen now has its burger and
  // cake to serve.
  await expect.poll(() => namesIn(kitchen, '.sv-line')).toBe('Tea');
  await expect.poll(() => namesIn(waiter, 'app-hall-row')).toBe('Burger, Cake');
  // Only the new guests' tea at $8.00 is on the bill, nothing from the party before them.
  await sees(await checkOut(till, 12), 'Sub total $8.00');
});

it('all screens agree on a takeaway until it is picked up', async () => {
  const { world, till, kitchen, guest, agree } = await openCafe('/q/tw');

  const cart = await cartWith(guest, 'Burger', 'Cake');
  await cart.getByLabel('Name').fill('Robin');
  await cart.getByLabel('Contact Number').fill('0400000099');
  await cart.getByLabel('Email').fill('robin@example.com');
  await payByCard(guest, '$16.00');
  await sees(cart, 'Order has done!');
  const docket = card(till, ordersAt(world, 'cafe1')[0].id);
  const step = cart.locator('[aria-current=step]');

  // The order is paid, but the kitchen gets its slip only after staff have chosen a time.
  await tap(docket, '15m');
  await agree(step, 'Preparing', { cooking: 'Burger, Cake', printed: ['1 x Burger', '1 x Cake'] });
  await bump(kitchen);
  await agree(step, 'Ready', { toServe: 'Burger, Cake' });
  await tab(till, 'Ready 1').click();
  await tap(docket, 'Picked-up');
  await cart.locator('.step_0').waitFor();
  await tap(cart, 'Close');
  await cart.waitFor({ state: 'detached' });
});
