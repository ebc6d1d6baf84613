// What owners do with their menu, on the shop page.
import type { Locator, Page } from 'playwright-core';
import { tap } from './steps';

/** From the shop page of somebody who may arrange its categories. */
export async function openManager(page: Page): Promise<Locator> {
  await page.getByRole('button', { name: 'Arrange categories' }).click();
  const manager = page.locator('app-categoryorder');
  await manager.locator('ion-reorder').first().waitFor();
  return manager;
}

/** Opens an item as a guest does. */
export async function openItem(page: Page, name: string): Promise<Locator> {
  await page.locator('button.sv-item', { hasText: name }).first().click();
  const detail = page.locator('app-detail');
  await detail.getByRole('heading', { name }).waitFor();
  return detail;
}

/** Staff swipe a choice of an open item to the left, on a phone. */
export async function markSoldOut(detail: Locator, choice: string) {
  const { mouse } = detail.page();
  const row = detail.getByRole('radio', { name: choice });
  await row.hover({ position: { x: 300, y: 20 } });
  await mouse.down();
  await mouse.move(150, ((await row.boundingBox())?.y ?? 0) + 20, { steps: 20 });
  await mouse.up();
  await tap(detail, 'Sold Out');
  await detail.getByRole('radio', { name: `Sold Out ${choice}`, disabled: true }).waitFor();
}

/** Under "Limited time": a window of every day, in which what is bound to it costs less. */
export async function addWindow(manager: Locator, name: string, [start, end]: [start: string, end: string], rate: number) {
  const page = manager.page();
  await tap(manager, 'Add New');
  const row = manager.locator('app-limit-pane ion-item').last();
  await tap(row, 'Add New Limit');
  await row.getByLabel('Name of the limit').fill(name);
  await row.getByLabel('Name of the limit').press('Enter');
  await tap(row, 'AM 11:30~PM 1:30');
  for (const [at, time] of [start, end].entries()) await tap(page.locator('ion-picker-column').nth(at), time);
  await tap(page, 'Ok');
  await tap(row, 'No Discount');
  await page.getByPlaceholder('Rate').fill(String(rate));
  await tap(page, 'Confirm');
}

/** Drags a row by its handle to where another row's handle is. */
export async function dragOnto(handle: Locator, target: Locator, steps = 10) {
  const { mouse } = handle.page();
  await target.scrollIntoViewIfNeeded();
  await handle.hover();
  const { x, y, width, height } = (await target.boundingBox())!;
  await mouse.down();
  await mouse.move(x + width / 2, y + height / 2, { steps });
  // The list follows the pointer once a frame.
  await handle.evaluate(() => new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve))));
  await mouse.up();
  await handle.page().locator('.reorder-selected').waitFor({ state: 'detached' });
}

/** Without a price for dine-in, that is the takeaway's. */
export async function addItem(page: Page, name: string, category: string, price: number, dineinPrice?: number) {
  await tap(page, 'Add menu item');
  const editor = page.locator('app-addmenu');
  await editor.getByLabel('Menu Name').fill(name);
  await editor.getByRole('textbox', { name: '* Category' }).fill(category);
  await editor.getByLabel('Takeaway price').fill(String(price));
  if (dineinPrice) await editor.getByLabel('Dine-in price').fill(String(dineinPrice));
  await tap(editor, 'Save');
  await editor.waitFor({ state: 'detached' });
}

/** In an item's editor: adds its next set of options, which is number `position`, with these choices. */
export async function addSet(editor: Locator, position: number, title: string, choices: [name: string, cost?: number][]) {
  await tap(editor, 'New Option');
  const set = editor.getByRole('group', { name: `Option ${position}`, exact: true });
  await set.getByLabel('Option name').fill(title);
  for (const [at, [name, cost]] of choices.entries()) {
    if (at > 1) await tap(set, 'Add selection');
    await set.getByLabel('Choice name').nth(at).fill(name);
    if (cost) await set.getByLabel('Takeaway cost', { exact: true }).nth(at).fill(String(cost));
  }
  return set;
}

/** On the page of the plates. */
export async function addPlate(page: Page, name: string, price: number) {
  await tap(page, 'Add Plate');
  await page.getByPlaceholder('Plate name').fill(name);
  await page.getByPlaceholder('Price').fill(String(price));
  await tap(page, 'Confirm');
  await page.getByLabel(`Color of ${name}`).waitFor();
}
