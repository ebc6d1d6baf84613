// What staff do at the counter.
import type { Page } from 'playwright-core';
import { type Bill, type OrderInfo, type OrderLine, OrderState, slugOf } from '#records';
import { storeOrder } from './board-steps';
import { tap } from './steps';
import type { World } from './world';

export const payPage = (page: Page) => page.locator('app-payatshop');

/**
 * Fields are spread last, so whatever the caller passes wins, even over the computed total. The
 * total otherwise follows the quantity, which is 1 if not given: a price of 5 with a quantity of 5
 * gives a total of 25.
 */
export function dish(menuname: string, menuprice: number, fields: Partial<OrderLine> = {}): OrderLine {
  const { quantity = 1 } = fields;
  return { menukey: slugOf(menuname), menuname, menuprice, category: 'Food', quantity, total: menuprice * quantity, ...fields };
}

/** Stores an unpaid order of a table at the test cafe, which the kitchen is preparing. */
export function seatAtCafe(world: World, id: string, tableno: number, item: OrderLine[], orderinfo: Pick<OrderInfo, 'surcharge'> = {}) {
  // Adds up the line totals, not the prices, so a line of five counts in full. An empty list gives
  // 0.
  const ordertotal = item.reduce((sum, line) => sum + line.total, 0);
  const detail = { shopkey: 'cafe1', shopname: 'Test Cafe', state: OrderState.preparing, tableno, item };
  storeOrder(world, id, { orderinfo: { ordertotal, customerorder: false, ...orderinfo }, detail });
}

export async function selectTable(page: Page, table: number) {
  const cell = page.locator(`[data-table="${table}"] button`);
  // A table that is already pressed gets no second click, so this can be called again for the same
  // table.
  if ((await cell.getAttribute('aria-pressed')) !== 'true') await cell.click();
}

/** From the board to the table's bill. */
export async function checkOut(page: Page, table: number) {
  await selectTable(page, table);
  await tap(page, 'Check Out');
  await payPage(page).locator('app-bill-docket').waitFor();
  return payPage(page);
}

/**
 * The query runs on each call, so a test that waits for a bill has to call this again.
 */
export const billsAt = ({ documents }: World, shopkey: string) =>
  documents.list<Bill>({ collection: 'bill', where: [['shopkey', '==', shopkey]] });
