// How the café gets from nothing to its first guest.
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { readJob } from '../../cloud/printers/read-job';
import { addItem } from '../category-steps';
import { openGiftcardList, typeCard } from '../giftcard-steps';
import { addMember, approveShop, registerShop, setManagementPassword, setting, signUp } from '../new-shop-steps';
import { selectTable } from '../pay-steps';
import { addPrinter } from '../printer-steps';
import { count } from '../report-steps';
import { becomeBusiness, registerByPhone } from '../sign-in-steps';
import { button, sees, tap, tapTopmost } from '../steps';
import type { World } from '../world';

export const NAME = 'Corner Door';
export const OWNER = { email: 'olive@corner.example', password: 'corner-door' };
/** Leads out of the screens that guests use. */
export const PASSWORD = '1234';

/** The new owner is left on the settings, and the platform's administrator too. */
export async function foundShop(world: World) {
  // The order is fixed: an account first, then the shop, which the administrator can approve only
  // once it is registered. Nothing is tapped on the owner's page after that.
  const owner = await world.open('/register', { screen: 'tablet' });
  await signUp(owner, { shop: NAME, name: 'Olive Owner', ...OWNER });
  await registerShop(owner, NAME);
  const admin = await approveShop(world, NAME);
  await tap(admin, /^Table POS/);
  await setting(admin, 'Unique QR control').getByRole('switch').click();
  // Waiting for this region means that chooseSettings can start at once on the page that is handed
  // back.
  await owner.getByRole('region', { name: 'POS Option' }).waitFor();
  return { owner, admin };
}

/** The administrator has one gift card made for the shop, and is done. */
export async function orderGiftcard(admin: Page) {
  await tap(admin, 'Home');
  await tap(admin, 'giftcard');
  await admin.locator('ion-menu-button').click();
  await admin.locator('ion-menu').getByText('Barcode Generator').click();
  await admin.getByRole('searchbox').fill(NAME);
  await admin.locator('app-barcode-generator').getByRole('button', { name: NAME }).click();
  await tap(admin, 'Generate Barcode');
  await admin.locator('ion-alert input').fill('1');
  await tap(admin, 'Generate');
  // What a textarea holds is its value and not its inner text, hence inputValue.
  const printed = await admin.locator('ion-alert textarea').inputValue();
  // The number may contain spaces and is returned with them. The first element of the match is the
  // whole text and is skipped; if the alert reads otherwise, there is no match and the step
  // throws.
  const [, barcodeNumber, cvv] = /Number: ([\d ]+)\nCVV : (\d+)/.exec(printed)!;
  // The page that foundShop returned cannot be used after this.
  await admin.close();
  return { barcodeNumber, cvv };
}

/**
 * Starts on the settings, where foundShop left the owner, and ends in the business view, where
 * writeMenu begins. The two therefore run one after the other, though other people's steps may run
 * beside them.
 */
export async function chooseSettings(owner: Page, printer: string) {
  await tap(owner, 'Set printer');
  const counter = await addPrinter(owner, 'Counter', printer);
  for (const name of ['Receipt', 'Docket']) await counter.getByRole('switch', { name }).click();
  await tapTopmost(owner, 'Save');
  await sees(setting(owner, 'Set printer'), 'Connected Printer: Counter');

  // A click turns a switch over instead of setting it, so a second run on the same shop would undo
  // the first.
  for (const name of ['Automatic docket printing', 'Open cashdrawer feature', 'One-touch Add Menu', 'Use booking link'])
    await setting(owner, name).getByRole('switch').click();
  await setManagementPassword(owner, PASSWORD);
  await tap(owner, 'Home');
  await becomeBusiness(owner);
}

/**
 * A single price serves for every way of ordering. Soup has two: the day's sums charge 11.50 for
 * it as takeaway and 12.50 at a table.
 */
export async function writeMenu(owner: Page) {
  await owner.locator('app-business-panel').getByRole('button', { name: NAME }).click();
  await addItem(owner, 'Burger', 'Food', 18);
  await addItem(owner, 'Soup', 'Food', 11.5, 12.5);
  await addItem(owner, 'Coffee', 'Drinks', 4.8);
  await addItem(owner, 'Lemonade', 'Drinks', 6);
  await tap(owner, 'Back');
}

/** Somebody who has the app, and can then be added to the shop's members. */
export async function registerWaiter(world: World) {
  // Needs nothing from the shop, so it can run while the owner is still busy with settings and
  // menu.
  const waiter = await world.open('/home', { screen: 'tablet' });
  await registerByPhone(world, waiter, '0412345678', 'Will Waiter');
  await tap(waiter.locator('app-side-menu'), 'Home');
  return waiter;
}

/**
 * The number is the one that registerWaiter signed up with, here typed with spaces. The waiter can
 * enter the business view only after being added, so the owner's part comes first.
 */
export async function hireWaiter(owner: Page, waiter: Page) {
  await addMember(owner, '0412 345 678');
  await tap(owner, 'Home');
  await becomeBusiness(waiter);
}

/** Table 4 gets a name, and table 3 a printed code, whose address is returned. */
export async function layTables(world: World, owner: Page) {
  await tap(owner, 'Tools');
  await owner.getByText('Table Setting').click();
  await tap(owner, 'Edit Table 4');
  const editor = owner.locator('app-tableedit');
  await editor.getByRole('textbox').fill('Terrace');
  await tap(editor, 'Save');
  // The editor has its own Save, and the table plan has another. With the editor gone, the next
  // tap can only mean the plan's.
  await editor.waitFor({ state: 'detached' });
  await tap(owner, 'Save');
  await owner.getByText('Table Set has been saved').waitFor();

  await selectTable(owner, 3);
  await tap(owner, 'Unique QR');
  await tap(owner, 'GENERATE');
  await owner.getByText('Generated unique QR Code.').waitFor();
  // Its controls close again if the list has had the new code by then.
  if ((await button(owner, 'Unique QR').getAttribute('aria-expanded')) !== 'true') await tap(owner, 'Setup');
  await tap(owner, 'PRINT QR');
  await tap(owner, 'OK'); // No phone can open the code.
  // Looks through the marks of every job on the paper printer and takes the first QR code, so no
  // other code may have been printed before. It is a function so that each poll reads the jobs
  // again.
  const printed = () => world.cloud.paperPrinter.jobs.flatMap(({ bytes }) => readJob(bytes)).find(mark => mark.kind === 'qrcode');
  await expect.poll(printed).toBeDefined();
  // Only the path is kept, which is what world.open is given when a guest scans the code.
  return new URL(printed()!.text).pathname;
}

/**
 * The card's details come from orderGiftcard. The balance is expected as the amount followed by
 * ".00", so the amount must be in whole dollars.
 */
export async function sellGiftcard(owner: Page, card: { barcodeNumber: string; cvv: string }, amount: number) {
  const list = await openGiftcardList(owner);
  await tap(list, 'Activate Card');
  await typeCard(owner, card);
  await tap(owner, 'Check Barcode');
  await owner.getByRole('textbox', { name: 'Amount' }).fill(String(amount));
  // The list behind has a button of the same name, so the search is kept to the dialog.
  await tap(owner.locator('app-giftcard-check'), 'Activate Card');
  await tapTopmost(owner, 'OK');
  await sees(list, `Total Balance $${amount}.00`);
  await tap(owner, 'Back');
}

/**
 * The pieces map a note or coin to how many there are. In the trading day 2 × $50, 3 × $20, 3 ×
 * $10 and 5 × $2 make the 200.00 that the drawer starts with.
 */
export async function countFloat(owner: Page, pieces: Record<string, number>) {
  await tapTopmost(owner, 'Sales Report');
  await tap(owner, 'Set Starting Cash');
  await tap(await count(owner, pieces), 'Save');
  await owner.locator('app-cashup').waitFor({ state: 'detached' });
  await tap(owner, 'Home');
}
