import type { Browser, Page } from 'playwright-core';
import { button, cartWith, tap } from '../../../journeys/steps';
import type { World } from '../../../journeys/world';
import type { Dish } from './shop';
import { answerPrinterAlerts } from './staff';

/** Longer than a phone waits before it tells its guest that an order did not get through. */
const PATIENCE = { timeout: 60_000 };
const SOON = { timeout: 3000 };

export interface Guest {
  page: Page;
  /** Chooses dishes and gets everything ready but the last tap. */
  choose(dishes: Dish[], note: string): Promise<void>;
  /** The last tap. */
  place(): Promise<void>;
  /** Waits for the answer; false when the guest is told to try again. */
  isPlaced(): Promise<boolean>;
}

/** The moment of a guest's latest click, by the page's own clock: the driver's wish to click comes before it. */
export const clickedAt = ({ page }: Guest) => page.evaluate<number>('clickedAt');
const noteClicks = (page: Page) => page.evaluate(`addEventListener('click', () => (window.clickedAt = Date.now()), true)`);

/** Closes the cart after an order. A takeaway's tracker may ask once more. */
async function closeCart(page: Page) {
  const cart = page.locator('app-cart');
  const question = page.locator('ion-alert');
  await button(cart, 'Close').click();
  for (let waited = 0; waited < 200 && (await cart.count()); waited++) {
    if (await question.count()) await tap(question, 'Close').catch(() => undefined);
    await page.waitForTimeout(100);
  }
}

let phones = 0;

/** Orders from the table, and pays at the till. It uses its own network: one address may place no more unpaid orders than a kitchen can cook. */
export async function phoneAtTable(world: World, table: number, browser: Browser): Promise<Guest> {
  const page = await world.open(`/q/rush${table}`, { browser });
  await page.setExtraHTTPHeaders({ 'x-forwarded-for': `203.0.113.${++phones}` });
  await noteClicks(page);
  const cart = page.locator('app-cart');
  const placed = page.getByText('Order has done');
  const failed = page.getByText('Sorry, Network connection');
  // An order whose answer was lost may turn out to be there, also while its guest is about to try again.
  const arrived = page.getByText('has reached the shop');
  let note = '';
  return {
    page,
    async choose(dishes, wanted) {
      note = wanted;
      await cartWith(page, ...dishes);
      await page.getByLabel('Order note').fill(note);
    },
    async place() {
      const again = async () => {
        if (!(await cart.count())) await page.getByRole('button', { name: /^Cart, / }).click();
        await page.getByLabel('Order note').fill(note);
        await tap(page, 'Place order');
      };
      await Promise.race([again(), arrived.waitFor(PATIENCE)]);
    },
    async isPlaced() {
      await placed.or(failed).or(arrived).first().waitFor(PATIENCE);
      const isPlaced = !(await failed.count());
      if (await arrived.count()) await tap(page, 'OK');
      if (await cart.count()) await closeCart(page);
      return isPlaced;
    },
  };
}

/** Takes the order away, and pays by card on the phone. */
export async function phoneTakingAway(world: World, name: string, browser: Browser): Promise<Guest> {
  const page = await world.open('/q/tw', { browser });
  await noteClicks(page);
  // The cart was opened while the cloud was away, which it may still be.
  const tryAgain = async () => {
    await tap(page, 'Ok');
    await page.waitForTimeout(500);
    await tap(page, 'Try again');
  };
  await page.addLocatorHandler(page.getByText('Failed to load avaiable payment method'), tryAgain, { noWaitAfter: true });
  const pay = page.getByRole('button', { name: /^Pay \$/ });
  return {
    page,
    async choose(dishes, note) {
      const cart = await cartWith(page, ...dishes);
      const form = { 'Order note': note, Name: name, 'Contact Number': '0412345678', Email: 'guest@example.com' };
      for (const [label, text] of Object.entries(form)) await cart.getByLabel(label).fill(text);
      await pay.first().waitFor();
      // The phone keeps the card of its first order.
      if (await page.getByText('Remove this card').count()) return;
      await page.getByText('Choose a test card').click();
      await tap(page, /Is approved/);
    },
    async place() {
      await pay.first().click();
    },
    async isPlaced() {
      const placed = page.getByText('Your order has been placed').or(page.getByText('Order has done'));
      const notice = page.locator('ion-alert');
      for (;;) {
        await placed.or(notice).first().waitFor(PATIENCE);
        const text = (await notice.count()) ? await notice.innerText() : 'Order placed';
        if (await notice.count()) {
          // The next one may come before this has gone.
          const id = await notice.getAttribute('id');
          await tap(notice, 'Ok');
          await page.locator(`#${id}`).waitFor({ state: 'detached' });
        }
        // After a lost answer, the phone finds out by itself whether the card was charged.
        if (text.includes('Payment not confirmed yet')) continue;
        const isPlaced = text.includes('Order placed');
        if (isPlaced && (await page.locator('app-cart').count())) await closeCart(page);
        return isPlaced;
      }
    },
  };
}

/** The dishes' own notes carry the order's: a tablet asks for no other. */
export async function tabletAtTable(world: World, table: number, browser: Browser): Promise<Guest> {
  const page = await world.open('/', {
    as: 'staff',
    screen: 'tablet',
    browser,
    stored: { clientTablet_number: table, lock_clientTablet: true },
  });
  // Its moving ground, drawn without a graphics card, would take the processor from the others.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await answerPrinterAlerts(page);
  await noteClicks(page);
  const start = page.getByRole('button', { name: 'Touch anywhere to start' });
  await start.waitFor();
  const detail = page.locator('app-detail');
  // While the till takes the table's money, the tablet is locked; then it begins anew.
  const asOftenAsNeeded = async (step: () => Promise<void>) => {
    for (let isDone = false; !isDone;) {
      if (await start.isVisible()) await start.click(SOON).catch(() => undefined);
      isDone = await step().then(
        () => true,
        () => false,
      );
    }
  };
  let order: [dishes: Dish[], note: string];
  const choose = async () => {
    const [dishes, note] = order;
    for (const dish of dishes)
      await asOftenAsNeeded(async () => {
        if (!(await detail.count())) await page.locator('app-menu-card', { hasText: dish }).click(SOON);
        await page.getByPlaceholder('Note for menu').fill(note, SOON);
        await button(detail, /Add/).click(SOON);
        await detail.waitFor({ state: 'detached' });
      });
  };
  return {
    page,
    choose(...wanted) {
      order = wanted;
      return choose();
    },
    place: () =>
      asOftenAsNeeded(async () => {
        // The cart goes with the party that has paid.
        if (await page.getByText('Tap menus to start order').isVisible()) await choose();
        // Begun anew, it shows the table's orders first.
        if (!(await button(page, 'Place Order').isVisible())) await tap(page, /^Cart/);
        await button(page, 'Place Order').click(SOON);
      }),
    async isPlaced() {
      // Without a connection the order is kept and sent later; either way the cart is emptied.
      await button(page, 'Place Order').waitFor({ state: 'detached', ...PATIENCE });
      return true;
    },
  };
}
