import type { Locator, Page } from 'playwright-core';
import { openBoard } from '../../../journeys/board-steps';
import { payPage, selectTable } from '../../../journeys/pay-steps';
import { button, tap } from '../../../journeys/steps';
import type { World } from '../../../journeys/world';
import { SHOP } from './shop';

/** Somebody at a screen. */
export interface Worker {
  page: Page;
  /** Does what there is to do; false when that is nothing. */
  work(): Promise<boolean>;
}

/** Has the device try again whenever it asks about a docket that its printer did not take. */
export const answerPrinterAlerts = (page: Page) =>
  page.addLocatorHandler(page.locator('ion-alert.warning'), alert => alert.getByRole('button').last().click(), { noWaitAfter: true });

/** A table that has just been paid for. What is taken all the same is refused and given back, or was taken twice and shows in the books. */
const readPaidNotices = (page: Page) =>
  page.addLocatorHandler(page.locator('ion-alert', { hasText: /Already paid|Please check this payment/ }), notice => tap(notice, 'OK'), {
    noWaitAfter: true,
  });

/** No screen takes a tap on what has only just moved under the finger. */
const AIM_MS = 350;
const COOKING_MS = 2000;
const REACHING_MS = 5000;

/** Notes when the docket of each note first stood on the screen. */
const NOTE_DOCKETS = `(() => {
  window.shownAt = {};
  new MutationObserver(() => {
    for (const docket of document.querySelectorAll('app-kds-docket')) {
      const [note] = /g\\d+ o\\d+/.exec(docket.textContent) ?? [];
      if (note) shownAt[note] ??= Date.now();
    }
  }).observe(document.body, { childList: true, subtree: true });
})()`;

/** By a guest's note, the time at which one of the stations showed the order. */
export async function shownAt(cooks: Worker[]): Promise<Record<string, number>> {
  const times = await Promise.all(cooks.map(({ page }) => page.evaluate<Record<string, number>>('shownAt')));
  return times.reduce((all, more) => {
    for (const [note, time] of Object.entries(more)) all[note] = Math.min(time, all[note] ?? Infinity);
    return all;
  }, {});
}

/** Finishes all dockets of a station at once, a moment after the first has come. */
export async function cook(world: World, station: string): Promise<Worker> {
  const stored = { selectedKitchen: [{ name: station, shopkey: SHOP.shopkey }] };
  const page = await world.open('/kds', { as: 'staff', screen: 'tablet', stored });
  await page.getByText('Waiting new order').waitFor();
  await page.evaluate(NOTE_DOCKETS);
  const heads = page.locator('app-kds-docket .head');
  return {
    page,
    async work() {
      if (!(await heads.count())) return false;
      await page.waitForTimeout(COOKING_MS);
      // From the last one on, so that none moves before its turn.
      for (let at = (await heads.count()) - 1; at >= 0; at--) await heads.nth(at).click();
      await page.waitForTimeout(AIM_MS);
      return true;
    },
  };
}

export async function waiter(world: World): Promise<Worker> {
  const page = await openBoard(world, { as: 'staff', stored: { hallMode: true } });
  await tap(page, 'Hall screen');
  const served = page.locator('app-hall-row:not(.gone)').getByRole('button', { name: 'Served' });
  return {
    page,
    async work() {
      if (!(await served.count())) return false;
      await served.last().click();
      return true;
    },
  };
}

/** Takes cash at some tables, one after the other, on a till that confirms and prints the shop's new orders. */
export async function cashier(world: World, as: string, tables: number[]): Promise<Worker> {
  const page = await openBoard(world, { as, stored: { autoorderconfirm: '2', autoorderconfirmTime: '15' } });
  await answerPrinterAlerts(page);
  await readPaidNotices(page);
  const isOccupied = async (number: number) => /\d[mh]/.test(await page.locator(`[data-table="${number}"]`).innerText());
  const takeCash = async () => {
    // Money that was taken before the cloud went away is on the bill again after a moment.
    await page.waitForTimeout(AIM_MS);
    const done = button(payPage(page), 'Done');
    // Or in the very moment in which somebody reaches for the button. On a slow machine, it may take more than one reach.
    const payCash = button(payPage(page), /^Pay Cash/);
    for (let reach = 0; reach < 6 && !(await done.isVisible()); reach++)
      await payCash.click({ timeout: REACHING_MS }).catch(() => undefined);
    await done.click();
    const refusal = page.locator('ion-alert', { hasText: 'Payment not stored' });
    const closed = payPage(page).waitFor({ state: 'detached' });
    await Promise.race([closed, refusal.waitFor()]);
    if (await refusal.count()) await giveBack(refusal);
    await closed;
  };
  /** The board was behind, and the table has been paid before. */
  const giveBack = async (refusal: Locator) => {
    console.warn((await refusal.innerText()).replace(/\s+/g, ' '));
    await tap(refusal, 'OK');
    await tap(payPage(page), 'Back');
    await tap(page, 'Just exit');
  };
  const clear = async (completed: Locator) => {
    await completed.click();
    await tap(page, 'Filter & Clear');
  };
  return {
    page,
    async work() {
      // Where something broke off.
      if (await payPage(page).count()) await takeCash();
      let isBusy = false;
      for (const number of tables) {
        if (!(await isOccupied(number))) continue;
        isBusy = true;
        await selectTable(page, number);
        const checkOut = button(page, 'Check Out');
        const completed = button(page, 'Completed');
        await checkOut.or(completed).or(page.getByText('No orders exist yet')).first().waitFor();
        if (!(await checkOut.count())) {
          // Paid without a network while it was still being cooked. Or paid just now, and the cell is about to be drawn anew.
          if (await completed.count()) await clear(completed.first());
          continue;
        }
        await checkOut.click();
        await takeCash();
      }
      return isBusy;
    },
  };
}
