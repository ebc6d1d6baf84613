// How orders reach the café, and their guests.
import type { Page } from 'playwright-core';
import { textOf } from '../../cloud/printers/read-job';
import { cards, tab } from '../board-steps';
import { finishEntry, touch } from '../entry-steps';
import { AIM_MS, hall, serveNext } from '../hall-steps';
import { bump, titled } from '../kitchen-steps';
import { selectTable } from '../pay-steps';
import { becomeBusiness, signInAtShop } from '../sign-in-steps';
import { payByCard, sees, tap } from '../steps';
import type { World } from '../world';
import { NAME, OWNER } from './opening';

/** On the shop page: a name for each piece. */
async function fillCart(guest: Page, ...names: string[]) {
  // A name given twice is added twice, as with the two coffees of table 3. The detail must be gone
  // before the next item is clicked, or it could still cover the list.
  for (const name of names) {
    await guest.locator('app-shop button.sv-item', { hasText: name }).click();
    await tap(guest, /Add to Cart/);
    await guest.locator('app-detail').waitFor({ state: 'detached' });
  }
  await tap(guest, /^Cart, /);
  return guest.locator('app-cart');
}

/**
 * The code is the path that layTables returns, and the table number expected here is the one it
 * was printed for. The page is returned with its cart open, and the trading day uses it again as
 * the phone of the waitlist's party.
 */
export async function orderByCode(world: World, code: string, ...names: string[]) {
  const guest = await world.open(code);
  await sees(guest.locator('app-shop'), NAME, 'Table. 3');
  const cart = await fillCart(guest, ...names);
  await tap(cart, 'Place order');
  await sees(cart, 'Order has done!');
  return guest;
}

/** On a device that the owner signs in and leaves at the table. */
export async function orderAtTablet(world: World, table: number, ...names: string[]) {
  const tablet = await world.open('/home', { screen: 'tablet' });
  await signInAtShop(tablet, OWNER);
  await becomeBusiness(tablet);
  await tap(tablet, 'Customer Tablet');
  await tablet.getByPlaceholder('Table Number').fill(String(table));
  await tap(tablet, 'Enter');
  await tap(tablet.locator('app-attract-screen'), 'Touch anywhere to start');
  // The same round as in fillCart, but the tablet has its own cards and a side panel in place of
  // the cart, so that helper does not fit.
  for (const name of names) {
    await tablet.locator('app-menu-card', { hasText: name }).click();
    await tap(tablet.locator('app-detail'), /Add/);
    await tablet.locator('app-detail').waitFor({ state: 'detached' });
  }
  const panel = tablet.locator('app-tablet-side-panel');
  await tap(panel, 'Place Order');
  await sees(panel, 'Your order has been placed!');
}

/** Somebody nearby finds the café in the list, and pays by card. */
export async function orderTakeaway(world: World, total: string, ...names: string[]) {
  // The total is the text on the payment, dollar sign included, such as "$16.30".
  const customer = await world.open('/home', { position: { latitude: -27.471, longitude: 153.021 } });
  await tap(customer, 'Servora!');
  await customer.locator('app-list').getByRole('button', { name: NAME }).click();
  const cart = await fillCart(customer, ...names);
  await cart.getByLabel('Name').fill('Tara Takeaway');
  await cart.getByLabel('Contact Number').fill('0400000099');
  await cart.getByLabel('Email').fill('tara@example.com');
  await payByCard(customer, total);
  await sees(cart, 'Order has done!');
  return customer;
}

/** On the board of a waiter. */
export async function orderAtTable(waiter: Page, table: number, ...names: string[]) {
  // The button may have either name. The trading day calls this for table 3, which has ordered
  // already, and for table 4, which has not.
  await selectTable(waiter, table);
  await tap(waiter, /^(New Order|Add Menu)$/);
  await touch(waiter, ...names);
  await finishEntry(waiter);
}

/** A customer is told how long it takes, a table is not. */
export async function confirmAll(waiter: Page, count: number) {
  await tab(waiter, `New Order ${count}`).click();
  // Each round waits for the tab to count one less, so that the first card is a new one and not
  // the docket just confirmed. From 5 the tab goes to 4, 3, 2 and 1; zero is falsy, and so the
  // last round waits for "_" instead.
  for (let left = count; left > 0; left--) {
    const docket = cards(waiter).first();
    await tap(docket, /^(Confirm|15m)$/);
    await tab(waiter, `New Order ${left - 1 || '_'}`).waitFor();
  }
}

/** At a display beside the owner's till. */
export async function cookAll(till: Page, count: number) {
  // A page of the same browser context shares the till's sign-in, so the display needs none of its
  // own.
  const kitchen = await till.context().newPage();
  await kitchen.goto('/kds');
  for (let left = count; left > 0; left--) {
    // The title must show the remaining number before anything is bumped, which proves that the
    // previous bump has counted: "5 Orders" down to "2 Orders", then "1 Order".
    await titled(kitchen, left > 1 ? `${left} Orders` : '1 Order');
    await kitchen.waitForTimeout(AIM_MS);
    await bump(kitchen);
  }
  await sees(kitchen.locator('app-kds'), 'Waiting new order');
  // A browser draws a covered page once a second.
  await till.bringToFront();
}

/**
 * Lines are counted, not pieces. The trading day orders 11 pieces, but two coffees and two
 * lemonades each share a line, which leaves 2 + 2 + 2 + 1 + 2 = 9.
 */
export async function serveAll(waiter: Page, lines: number) {
  await waiter.bringToFront();
  await tap(waiter, 'Tools');
  await waiter.locator('app-more').getByText('Hall Screen').click();
  await tap(waiter, 'Hall screen');
  await serveNext(waiter, lines);
  await sees(hall(waiter), 'No items to dispaly');
  await tap(hall(waiter), 'Close');
}

/** What the kitchen's printer has been sent. */
export const printedDockets = ({ cloud }: World) =>
  cloud.paperPrinter.jobs.map(({ bytes }) => textOf(bytes).filter(line => /^\d+ x /.test(line))).filter(lines => lines.length);
