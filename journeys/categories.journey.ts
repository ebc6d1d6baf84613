/*
 * Tests the managers for categories, items and plates by what they store and what guests and the
 * kitchen then see. Most care goes to names: items, codes, stations and printers refer to a
 * category by its name, so a rename must reach them all. Several tests keep an older page open
 * while a second device saves, then save from the older page and check that both pieces of work
 * are there. The helpers leave changes in the open dialog, and saveAndClose is what stores them.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { MenuItem, Order, Shop } from '#records';
import { addItem, addPlate, addSet, addWindow, dragOnto, markSoldOut, openItem, openManager } from './category-steps';
import { openKitchen, titled } from './kitchen-steps';
import { docketsOf, placeOrder } from './night';
import { openWorld, PROJECT } from './open-world';
import { switchPlatesOn } from './platform-steps';
import { button, sees, tapTopmost } from './steps';

const SHOP = '/home/list/shop/wattle/Wattle';
const tab = (manager: Locator, name: string) => manager.getByRole('tab', { name }).click();

/**
 * Waits for the dialog to go, so it fails when a save is refused, since the dialog then stays
 * open. It also means that stored data can be read straight afterwards.
 */
async function saveAndClose(dialog: Locator) {
  await button(dialog, 'Save').click();
  await dialog.waitFor({ state: 'detached' });
}

async function editItem(page: Page, name: string) {
  await button(page, `Edit ${name}`).click();
  return page.locator('app-addmenu');
}

/**
 * Only fills in the notice; the caller still has to save the manager.
 */
async function warnOfNuts(manager: Locator, category: string) {
  await tab(manager, 'Alert');
  await button(manager, `Alert of ${category}`).click();
  await manager.getByRole('textbox', { name: 'Title' }).fill('Nuts');
  await manager.getByRole('textbox', { name: 'Message' }).fill('May contain nuts.');
}

/**
 * The position counts from 0 in the manager's order. In the example shop 0 is Breakfast, 1 is
 * Burgers, 2 is Mains and 4 is Drinks.
 */
async function rename(manager: Locator, position: number, name: string) {
  await tab(manager, 'Name/Desc');
  await manager.getByRole('textbox', { name: 'Category name' }).nth(position).fill(name);
}

async function categoriesShown(page: Page) {
  // Reading all texts does not wait for anything, so the first menu item is awaited; otherwise the
  // list could be read while still empty.
  await page.locator('button.sv-item').first().waitFor();
  return (await page.getByRole('navigation', { name: 'Categories' }).getByRole('button').allInnerTexts()).map(text => text.trim());
}

it('an owner renames and swaps categories, and a refused save loses nothing', async () => {
  const world = await openWorld();
  const page = await world.open(SHOP, { as: 'owner' });
  const manager = await openManager(page);
  await tab(manager, 'Name/Desc');
  // Burgers becomes Mains and Mains becomes Burgers, so for a moment two categories have the same
  // name. Items must follow their own category and not whichever one bears the name.
  for (const [at, name] of ['Brunch', 'Mains', 'Burgers'].entries())
    await manager.getByRole('textbox', { name: 'Category name' }).nth(at).fill(name);
  await manager.getByPlaceholder('Description of Brunch').fill('Until three');

  // Refuses a single write to the menu items. The dialog must keep all its entries, because the
  // second save is pressed without typing anything again.
  world.cloud.switches.add({ project: PROJECT, activity: 'write', target: 'list/wattle/menu', outcome: 'refuse', times: 1 });
  await button(manager, 'Save').click();
  await page.getByText('Your changes were not saved').waitFor();
  await saveAndClose(manager);
  // The cheeseburger was in Burgers, which is now called Mains. Its slug has to change along with
  // the name.
  expect(world.documents.get<MenuItem>('list/wattle/menu/classiccheeseburger')).toMatchObject({
    category: 'Mains',
    category_slug: 'mains',
  });

  const guest = await world.open('/q/table1');
  expect(await categoriesShown(guest)).toEqual(['Brunch', 'Mains', 'Burgers', 'Sweets', 'Drinks', 'Bar']);
  await guest.getByText('Until three').waitFor();
});

it('an administrator drags a category down, and keeps another with a notice and a discount for one table', async () => {
  const world = await openWorld();
  const page = await world.open(SHOP, { as: 'admin', screen: 'tablet' });
  const manager = await openManager(page);
  // Moving the first category to the third place turns Breakfast, Burgers, Mains into Burgers,
  // Mains, Breakfast.
  await dragOnto(manager.locator('ion-reorder').nth(0), manager.locator('ion-reorder').nth(2));
  await warnOfNuts(manager, 'Sweets');
  await tab(manager, 'Limited time');
  await addWindow(manager, 'Cake Day', ['AM 0:00', 'AM 12:00'], 50);
  // The new window applies to no category until it is chosen for one.
  await button(manager, 'Cake Day for Sweets').click();
  await tab(manager, 'Visibility');
  // From here Sweets is shown only to those who come by the code of table 3, which is why two
  // guests are compared below.
  await manager.getByText('Individual QR category').click();
  await button(manager, 'Show Sweets').click();
  await button(manager, 'Table QR for Sweets').click();
  await page.getByRole('checkbox', { name: 'Table.3' }).click();
  await button(page, 'Confirm').click();
  await saveAndClose(manager);

  const [three, four] = await Promise.all(['/q/table3', '/q/table4'].map(link => world.open(link)));
  expect(await categoriesShown(three)).toEqual(['Burgers', 'Mains', 'Breakfast', 'Sweets', 'Drinks', 'Bar']);
  expect(await categoriesShown(four)).toEqual(['Burgers', 'Mains', 'Breakfast', 'Drinks', 'Bar']);
  await sees(three.locator('#catehead-sweets'), 'Cake Day', '50% Off - AM 0:00~AM 12:00');
  const cake = three.locator('button.sv-item', { hasText: 'Lemon Cheesecake' }).first();
  // Half of $9.50, by the 50 percent of the window.
  await sees(cake, '$4.75');
  await cake.click();
  // The notice comes between the tap and the item's details, which open only once it is confirmed.
  await sees(three.locator('app-consentalert'), 'Nuts', 'May contain nuts.');
  await button(three, 'Confirm').click();
  await three.locator('app-detail').waitFor();
});

// An item holds both the position of its plate and a copy of the plate's data, so moving or
// recolouring a plate has to update the item as well.
it('an owner makes plates and puts an item on one, which stays on it when the plate is dragged to the end', async () => {
  const world = await openWorld();
  await switchPlatesOn(world, 'wattle');
  const page = await world.open('/plateitem', { as: 'owner' });
  const save = async () => {
    await button(page, 'Save').click();
    await page.waitForURL('**/home');
  };
  await addPlate(page, 'Red', 3);
  await addPlate(page, 'Gold', 4);
  await save();

  await page.goto(SHOP);
  await button(page, 'Edit Flat White').click();
  const editor = page.locator('app-addmenu');
  await button(editor, 'Plate Item').click();
  // Turning the choice on picks the first plate, Red at position 0, without another tap.
  await editor.getByRole('button', { name: 'Red $3', pressed: true }).waitFor();
  await saveAndClose(editor);

  await page.goto('/plateitem');
  // Swaps Red and Gold. The item must go from position 0 to 1 to stay on Red, rather than end up
  // on Gold.
  await dragOnto(page.locator('ion-reorder').nth(0), page.locator('ion-reorder').nth(1));
  await page.getByLabel('Color of Red').fill('#aa0000');
  await save();
  expect(world.documents.get<Shop>('list/wattle')?.plateitemList?.map(({ name }) => name)).toEqual(['Gold', 'Red']);
  // The copy inside the item has to carry the new colour too, although the item itself was not
  // opened again.
  expect(world.documents.get('list/wattle/menu/flatwhite')).toMatchObject({
    selectedPlateIdx: 1,
    selectedPlate: { price: 3, color: '#aa0000' },
  });
});

it('new categories keep the order in which they were made, and what is saved without a network shows at once', async () => {
  const world = await openWorld();
  const page = await world.open(SHOP, { as: 'owner', screen: 'tablet', shell: 'android' });
  const before = await categoriesShown(page);
  await addItem(page, 'Oysters', 'Starters', 30);
  await addItem(page, 'Fries', 'Sides', 6);
  // Starters was made before Sides, and both follow the older categories; sorting by name would
  // put them the other way round.
  await expect.poll(() => categoriesShown(page)).toEqual([...before, 'Starters', 'Sides']);

  // Tells the app through its shell that the connection is gone. The next item must then appear
  // from what the device itself holds.
  await page.evaluate('shell.setConnected(false)');
  await addItem(page, 'Mint', 'Extras', 1);
  await expect.poll(() => categoriesShown(page)).toEqual([...before, 'Starters', 'Sides', 'Extras']);
});

it('the manager and the editor start from what another device has stored, and a new name reaches a code', async () => {
  const world = await openWorld();
  const { documents } = world;
  documents.update('qrlink/takeaway', { specificCategoryToDisplay: 'Burgers' });
  const [page, other] = await Promise.all([world.open(SHOP, { as: 'owner', screen: 'tablet' }), world.open(SHOP, { as: 'manager' })]);
  // The first page has to hold the menu before the other device changes it, or it would simply
  // load the newer state.
  await categoriesShown(page);
  const othersEditor = await editItem(other, 'Flat White');
  await othersEditor.getByLabel('Takeaway price').fill('7.7');
  await saveAndClose(othersEditor);
  const othersManager = await openManager(other);
  await warnOfNuts(othersManager, 'Sweets');
  await saveAndClose(othersManager);

  const editor = await editItem(page, 'Flat White');
  // Compared as a number, so that 7.7 and 7.70 both pass, and polled, as the newer price may
  // arrive after the editor has opened.
  await expect.poll(async () => Number(await editor.getByLabel('Takeaway price').inputValue())).toBe(7.7);
  await button(editor, 'Close').click();
  await editor.waitFor({ state: 'detached' });

  const manager = await openManager(page);
  await rename(manager, 1, 'Buns');
  await saveAndClose(manager);
  const categories = documents.get<Shop>('list/wattle')?.newOrderedCate;
  // The rename was saved from the page that was open before the notice existed. The notice must
  // still be there afterwards.
  expect(categories?.find(({ name }) => name === 'Sweets')?.alert).toMatchObject({ title: 'Nuts' });
  const guest = await world.open('/q/takeaway');
  await guest.getByText('Classic Cheeseburger').first().waitFor();
  // The code shows a single category by name. If it still said Burgers after the rename, its
  // guests would find nothing under it.
  expect(documents.get('qrlink/takeaway')).toMatchObject({ specificCategoryToDisplay: 'Buns' });
});

it('an editor that is open while another device works keeps that work: sold-out choice, deleted picture, new options', async () => {
  const world = await openWorld();
  const { documents } = world;
  const path = 'list/wattle/menu/flatwhite';
  const stored = () => documents.get<MenuItem>(path)!;
  // All entries use the same picture file, and the name after the question mark tells them apart
  // when the list is read back.
  const pictures = (...names: string[]) => {
    const list = names.map(name => ({ url: `/assets/favicon/apple-touch-icon.png?${name}` }));
    return { img: list[0], imgthumb: list[0], imglist: list, imgthumblist: list };
  };
  documents.update(path, pictures('kept', 'deleted'));
  const [page, other] = await Promise.all([world.open(SHOP, { as: 'owner', screen: 'tablet' }), world.open(SHOP, { as: 'manager' })]);
  await categoriesShown(page);
  const chips = await editItem(other, 'Chips');
  // Gives Chips an option set that the open editor of Flat White can copy later on.
  await addSet(chips, 2, 'Dip', [['Aioli'], ['Mayo']]);
  await saveAndClose(chips);
  const manager = await openManager(other);
  await rename(manager, 4, 'Cups');
  await saveAndClose(manager);

  const editor = await editItem(page, 'Flat White');
  // This page was loaded before Drinks became Cups, so the editor must fetch the newer name
  // instead of saving the old one back.
  await expect.poll(() => editor.getByRole('textbox', { name: '* Category' }).inputValue()).toBe('Cups');
  const othersEditor = await editItem(other, 'Flat White');
  await button(othersEditor, 'Image 2').click();
  await button(other, 'Remove Image').click();
  await button(other, 'Remove').click();
  // Removing a picture is stored at once, without Save, so the other editor can be closed without
  // saving afterwards.
  await expect.poll(() => stored().imglist?.length).toBe(1);
  await button(othersEditor, 'Close').click();
  await othersEditor.waitFor({ state: 'detached' });
  await markSoldOut(await openItem(other, 'Flat White'), 'Skim');

  await editor.locator('[type=file]').setInputFiles('src/assets/favicon/apple-touch-icon.png');
  // The upload goes first, followed by the picture that was kept. The open editor started with the
  // deleted one in its list and must not bring it back.
  await expect.poll(() => stored().imglist?.map(({ url }) => /kept|deleted/.exec(url)?.[0] ?? 'new')).toEqual(['new', 'kept']);
  await editor.getByLabel('Takeaway cost').nth(1).fill('1.35');
  await button(editor, 'Copy from others').click();
  await page.getByRole('radio', { name: 'Chips', exact: true }).click();
  await tapTopmost(page, 'Next');
  await page.getByRole('radio', { name: 'Dip' }).click();
  await tapTopmost(page, 'Done');
  await saveAndClose(editor);

  const [size, milk, ...others] = stored().options!;
  // Each value comes from a different hand: the cost was typed in this editor, the sold-out milk
  // was set on the other device, and Dip was copied from Chips. One save has to keep all three.
  expect([size.items[1].addtionalcost, milk.items[1].soldout, others.at(-1)?.name]).toEqual([1.35, true, 'Dip']);
  expect([stored().category, stored().imglist?.length]).toEqual(['Cups', 2]);
});

// Station, printers, finishing rule and stored orders all go by category names. The test renames
// Burgers and Drinks, then places one order under a new name and one under an old name.
it('renamed categories keep their station, their printers and their way to done, and a newer happy-hour rate stays', async () => {
  const world = await openWorld();
  const { documents } = world;
  const shop = () => documents.get<Shop>('list/wattle')!;
  const [, kitchen] = shop().printer_setting!;
  // Only Burgers is selected, so the Grill station has to show burgers and nothing else.
  const shopCate = shop().newOrderedCate!.map(category => ({ ...category, selected: category.name === 'Burgers' }));
  // The reset hour keeps the day from changing during the test: at 05 UTC it is 3, and in a zone
  // at UTC+10, where it is then 15, that is twelve hours away. The Bar printer leaves out both
  // categories that are renamed, and Drinks is the one that skips the way to done.
  documents.update('list/wattle', {
    KDS: true,
    resettime: (new Date().getUTCHours() + 22) % 24,
    kitchenList: [{ name: 'Grill', shopkey: 'wattle', shopCate, ordertype: [{ type: 'pickup', selected: true }], tableSet: [] }],
    printer_autokitchen: true,
    printer_setting: [kitchen, { ...kitchen, name: 'Bar', exceptPrintCategory: ['Burgers', 'Drinks'] }],
    skipStatusCategory: 'Drinks',
    limittime: [{ label: 'Happy', daytxt: 'every day', text: 'PM 3:00~PM 5:00', rate: 10 }],
  });
  const stored = { selectedKitchen: [{ name: 'Grill', shopkey: 'wattle' }], autoorderconfirm: '2', autoorderconfirmTime: '15' };
  const grill = await openKitchen(world, { stored });
  await titled(grill, 'Grill');
  const [page, other] = await Promise.all(['owner', 'manager'].map(as => world.open(SHOP, { as })));
  // Makes this page load the shop while the rate is still 10, so that its later save could
  // overwrite the newer 25.
  await categoriesShown(page);
  const othersManager = await openManager(other);
  await tab(othersManager, 'Limited time');
  await button(othersManager, '10% Off').click();
  await other.getByPlaceholder('Rate').fill('25');
  await button(other, 'Confirm').click();
  await saveAndClose(othersManager);

  const manager = await openManager(page);
  await rename(manager, 1, 'Buns');
  await rename(manager, 4, 'Cups');
  await saveAndClose(manager);
  // Saving the renames must write only what this page changed and leave the other device's rate
  // alone.
  expect(shop().limittime).toMatchObject([{ rate: 25 }]);

  // The burger was ordered before its category got its new name.
  const [drink, burger] = ['Cups', 'Burgers'].map((category, at) => placeOrder(world, at + 1, new Date(), category));
  // The order names Burgers, but the station must recognise it and show it under Buns.
  await sees(grill.locator('app-kds'), 'Buns', burger);
  // State 0 is done. The drink gets there by itself only if the skipping rule followed the rename
  // from Drinks to Cups.
  await expect.poll(() => documents.get<Order>(`order/${drink}`)?.detail.state).toBe(0);
  // One docket for each order, sorted because they may print in either order. If Bar's exceptions
  // still held the old names, the drink would be printed there as well.
  await expect.poll(() => docketsOf(world).sort()).toEqual([drink, burger]);
});
