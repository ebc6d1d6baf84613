import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { MenuItem, Shop } from '#records';
import { dragOnto, openManager } from './category-steps';
import { openWorld, PROJECT } from './open-world';
import { button } from './steps';

const SHOP = '/home/list/shop/wattle/Wattle';
const tab = (manager: Locator, name: string) => manager.getByRole('tab', { name }).click();

async function categoriesShown(page: Page) {
  await page.locator('button.sv-item').first().waitFor();
  return (await page.getByRole('navigation', { name: 'Categories' }).getByRole('button').allInnerTexts()).map(text => text.trim());
}

it('an owner renames and swaps categories, and a refused save loses nothing', async () => {
  const world = await openWorld();
  const page = await world.open(SHOP, { as: 'owner' });
  const manager = await openManager(page);
  await tab(manager, 'Name/Desc');
  for (const [at, name] of ['Brunch', 'Mains', 'Burgers'].entries())
    await manager.getByRole('textbox', { name: 'Category name' }).nth(at).fill(name);
  await manager.getByPlaceholder('Description of Brunch').fill('Until three');

  world.cloud.switches.add({ project: PROJECT, activity: 'write', target: 'list/wattle/menu', outcome: 'refuse', times: 1 });
  await button(manager, 'Save').click();
  await page.getByText('Your changes were not saved').waitFor();
  await button(manager, 'Save').click();
  await manager.waitFor({ state: 'detached' });
  expect(world.documents.get<MenuItem>('list/wattle/menu/classiccheeseburger')).toMatchObject({
    category: 'Mains',
    category_slug: 'mains',
  });

  const guest = await world.open('/q/table1');
  expect(await categoriesShown(guest)).toEqual(['Brunch', 'Mains', 'Burgers', 'Sweets', 'Drinks', 'Bar']);
  await guest.getByText('Until three').waitFor();
});

it('an owner drags a category down and keeps another for one table', async () => {
  const world = await openWorld();
  world.documents.update('list/wattle', { individualQRcategory: true });
  const page = await world.open(SHOP, { as: 'owner', screen: 'tablet' });
  const manager = await openManager(page);
  await dragOnto(manager.locator('ion-reorder').nth(0), manager.locator('ion-reorder').nth(2));
  await tab(manager, 'Visibility');
  await button(manager, 'Show Sweets').click();
  await button(manager, 'Table QR for Sweets').click();
  await page.getByRole('checkbox', { name: 'Table.3' }).click();
  await button(page, 'Confirm').click();
  await button(manager, 'Save').click();
  await manager.waitFor({ state: 'detached' });

  const [three, four] = await Promise.all(['/q/table3', '/q/table4'].map(async link => categoriesShown(await world.open(link))));
  expect(three).toEqual(['Burgers', 'Mains', 'Breakfast', 'Sweets', 'Drinks', 'Bar']);
  expect(four).toEqual(['Burgers', 'Mains', 'Breakfast', 'Drinks', 'Bar']);
});

it('a plate that is dragged to the end keeps its items', async () => {
  const world = await openWorld();
  const plateitemList = ['Red', 'Gold'].map((name, at) => ({ key: name, name, color: name, price: 3 + at }));
  world.documents.update('list/wattle', { plateitem: true, plateitemList });
  world.documents.update('list/wattle/menu/flatwhite', { selectedPlate: plateitemList[0], selectedPlateIdx: 0 });
  const page = await world.open('/plateitem', { as: 'owner' });
  await dragOnto(page.locator('ion-reorder').nth(0), page.locator('ion-reorder').nth(1));
  await page.getByLabel('Color of Red').fill('#aa0000');
  await button(page, 'Save').click();
  await page.waitForURL('**/home');

  expect(world.documents.get<Shop>('list/wattle')?.plateitemList?.map(({ name }) => name)).toEqual(['Gold', 'Red']);
  expect(world.documents.get('list/wattle/menu/flatwhite')).toMatchObject({
    selectedPlateIdx: 1,
    selectedPlate: { price: 3, color: '#aa0000' },
  });
});

async function addItem(page: Page, name: string, category: string, price: number) {
  await button(page, 'Add menu item').click();
  const editor = page.locator('app-addmenu');
  await editor.getByLabel('Menu Name').fill(name);
  await editor.getByRole('textbox', { name: '* Category' }).fill(category);
  await editor.getByLabel('Takeaway price').fill(String(price));
  await button(editor, 'Save').click();
  await editor.waitFor({ state: 'detached' });
}

it('new categories keep the order in which they were made, and what is saved without a network shows at once', async () => {
  const world = await openWorld();
  const page = await world.open(SHOP, { as: 'owner', screen: 'tablet', shell: 'android' });
  const before = await categoriesShown(page);
  await addItem(page, 'Oysters', 'Starters', 30);
  await addItem(page, 'Fries', 'Sides', 6);
  await expect.poll(() => categoriesShown(page)).toEqual([...before, 'Starters', 'Sides']);

  await page.evaluate('shell.setConnected(false)');
  await addItem(page, 'Mint', 'Extras', 1);
  await expect.poll(() => categoriesShown(page)).toEqual([...before, 'Starters', 'Sides', 'Extras']);
});

it('the manager and the editor start from what another device has stored, and a new name reaches a code', async () => {
  const world = await openWorld();
  const { documents } = world;
  const page = await world.open(SHOP, { as: 'owner', screen: 'tablet' });
  await categoriesShown(page);
  const categories = () => documents.get<Shop>('list/wattle')?.newOrderedCate ?? [];
  const alert = { type: 'information', title: 'Nuts', message: 'May contain nuts.' };
  documents.update('list/wattle', { newOrderedCate: categories().map(category => ({ ...category, alert })) });
  documents.update('list/wattle/menu/flatwhite', { price_pickup: 7.7 });
  documents.update('qrlink/takeaway', { specificCategoryToDisplay: 'Burgers' });

  await button(page, 'Edit Flat White').click();
  const editor = page.locator('app-addmenu');
  await expect.poll(async () => Number(await editor.getByLabel('Takeaway price').inputValue())).toBe(7.7);
  await button(editor, 'Close').click();
  await editor.waitFor({ state: 'detached' });

  const manager = await openManager(page);
  await tab(manager, 'Name/Desc');
  await manager.getByRole('textbox', { name: 'Category name' }).nth(1).fill('Buns');
  await button(manager, 'Save').click();
  await manager.waitFor({ state: 'detached' });
  expect(categories().map(category => category.alert?.title)).toEqual(categories().map(() => 'Nuts'));
  const guest = await world.open('/q/takeaway');
  await guest.getByText('Classic Cheeseburger').first().waitFor();
  expect(documents.get('qrlink/takeaway')).toMatchObject({ specificCategoryToDisplay: 'Buns' });
});
