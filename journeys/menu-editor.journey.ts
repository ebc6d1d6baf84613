/*
 * Drives the menu item editor in a real browser as the shop's owner and then checks the outcome
 * from two sides: the records in the world's document store and what a page shows. The first
 * journey builds one item with all its option sets, saves it, and lets a guest in the same world
 * order it, so the price and the cart line depend on what the editor stored. The second puts a
 * large photo on an existing item and measures the stored pictures. Each journey opens its own
 * world.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { MenuItem, Shop } from '#records';
import { addSet } from './category-steps';
import { openWorld, PROJECT, type World } from './open-world';
import { tap } from './steps';

/**
 * Reads the store anew on each call, so it can be polled. The name must match exactly.
 */
const itemsNamed = (world: World, name: string) =>
  world.documents.list<MenuItem>({ collection: 'list/wattle/menu', where: [['name', '==', name]] }).map(({ data }) => data);

/**
 * The radio is looked up on the whole page with an exact name, while the button is looked up
 * inside the alert, since the page behind may have a button with the same text.
 */
async function answer(page: Page, choice: string, button: string) {
  await page.getByRole('radio', { name: choice, exact: true }).click();
  await tap(page.locator('ion-alert'), button);
}

it('an owner makes an item with every kind of option set, and a guest orders it', async () => {
  const world = await openWorld();
  const countBefore = world.documents.get<Shop>('list/wattle')?.itemcount ?? 0;
  const owner = await world.open('/q/takeaway', { as: 'owner', screen: 'tablet', shell: 'android' });
  // The editor copies options from the menu as the page has it when it opens.
  await owner.getByRole('button', { name: 'Edit Flat White' }).waitFor();
  await tap(owner, 'Add menu item');
  const editor = owner.locator('app-addmenu');
  // The blanks around the name must be gone when it is stored: the later lookup for exactly "Chai"
  // would otherwise find nothing. Likewise "drinks" has to end up as the category "Drinks".
  await editor.getByLabel('Menu Name').fill(' Chai ');
  await editor.getByRole('textbox', { name: '* Category' }).pressSequentially('drinks');
  await editor.getByLabel('Takeaway price').fill('5');
  // A slip onto the back button must not leave the page, which would take the editor with it.
  await owner.evaluate('shell.back()');

  const size = await addSet(editor, 1, 'Size', [
    ['Large', 0],
    ['Small', 2],
    ['Jug', 3],
  ]);
  // Small takes the first place, which makes it the default choice, as the guest's page confirms
  // later.
  await size
    .getByLabel('Drag')
    .first()
    .dragTo(size.getByLabel('Choice name').first(), { steps: 12, targetPosition: { x: 5, y: 0 } });
  // Small came with a cost of 2, but the default choice costs nothing. Until this notice is there,
  // index 1 below could still mean the row of Small.
  await owner.getByText('The price of default item has been set to 0').waitFor();
  // Large is now the second row and gets a cost of 1.
  await size.getByLabel('Takeaway cost', { exact: true }).nth(1).fill('1');

  const spices = await addSet(editor, 2, 'Spices', [['Ginger'], ['Clove', 0.5], ['Pepper', 0.25]]);
  await spices.getByRole('checkbox', { name: 'Multi-selectable option' }).click();
  await spices.getByRole('checkbox', { name: 'Must select at least one' }).click();
  await addSet(editor, 3, 'Cup', [['Paper'], ['Glass', 0.1]]);
  // Ties the Cup set to Large, so that a guest is asked for a cup only after choosing Large.
  await size.getByRole('button', { name: 'Link' }).nth(1).click();
  await answer(owner, 'Cup', 'Connect');
  await editor.getByText('"Large" of Option 1').waitFor();

  await tap(editor, 'Option by day');
  const daily = editor.getByRole('group', { name: 'Option 4' });
  await daily.getByLabel('Option name').fill('Every day');
  // The field is emptied and then typed key by key, so it passes through a lone minus sign before
  // it holds -1.
  await daily.getByLabel('Takeaway cost', { exact: true }).fill('');
  await daily.getByLabel('Takeaway cost', { exact: true }).pressSequentially('-1');
  for (const day of await daily.locator('.day').all()) await day.click();

  await tap(editor, 'Copy from others');
  await answer(owner, 'Flat White', 'Next');
  await answer(owner, 'Milk', 'Done');
  await tap(editor, 'Common option');
  await tap(editor, 'Onion');

  // The first save is refused by the server and the second goes through. The checks after it
  // demand exactly one Chai and a count raised by one, so the failed attempt must leave neither an
  // item nor a count behind.
  const refusal = world.cloud.switches.add({ project: PROJECT, activity: 'write', target: 'list/wattle/menu', outcome: 'refuse' });
  await tap(editor, 'Save');
  await owner.getByText('The item was not saved.').waitFor();
  world.cloud.switches.remove(refusal);
  await tap(editor, 'Save');
  await owner.getByRole('button', { name: 'Edit Chai' }).waitFor();
  expect(itemsNamed(world, 'Chai')).toMatchObject([{ category: 'Drinks', price_dinein: 5 }]);
  expect(world.documents.get<Shop>('list/wattle')?.itemcount).toBe(countBefore + 1);

  const guest = await world.open('/q/takeaway');
  await guest.locator('button.sv-item', { hasText: /^\s*Chai/ }).click();
  const detail = guest.locator('app-detail');
  // This wait must come before the count below, because a count does not wait and would also be 0
  // on a page that is still empty.
  await detail.getByRole('radio', { name: 'Small', checked: true }).waitFor();
  expect(await detail.getByRole('radio', { name: 'Glass' }).count()).toBe(0);
  // Large goes first: it brings up the Cup set, without which there is no Glass to click.
  for (const choice of ['Large', 'Glass', 'Skim']) await detail.getByRole('radio', { name: choice }).click();
  for (const choice of ['Clove', 'Pepper']) await detail.getByRole('checkbox', { name: choice }).click();
  await detail.getByRole('button', { name: 'Onion' }).click();
  // 5 for the item, 1 for Large, 0.50 for Clove, 0.25 for Pepper, 0.10 for Glass and -1 for the
  // daily option make 5.85. Skim adds nothing.
  await tap(detail, '$5.85 Add to Cart');

  await tap(guest, 'Cart, 1');
  const line = await guest.locator('app-cart .sv-line', { hasText: 'Chai' }).innerText();
  for (const part of ['Large', 'Clove', 'Pepper', 'Glass', 'Every day', 'Skim', 'No Onion']) expect(line).toContain(part);
});

it('a large photo is stored small enough, with its thumbnail', async () => {
  const world = await openWorld();
  const owner = await world.open('/q/takeaway', { as: 'owner' });
  await tap(owner, 'Edit Chips');
  // The script below looks for the file input at once and does not wait for it, so the editor has
  // to be there first.
  await owner.getByLabel('Menu Name').waitFor();
  // Noise cannot be compressed: this photo has several megabytes.
  await owner.evaluate(`(async () => {
    const [canvas, noise] = [new OffscreenCanvas(2400, 1600), new ImageData(2400, 1600)];
    const pixels = new Uint32Array(noise.data.buffer);
    for (let at = 0; at < pixels.length; at++) pixels[at] = 0xff000000 | (Math.random() * 0x1000000);
    canvas.getContext('2d').putImageData(noise, 0, 0);
    const picked = new DataTransfer();
    picked.items.add(new File([await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.98 })], 'chips.jpg'));
    Object.assign(document.querySelector('app-addmenu [type=file]'), { files: picked.files }).dispatchEvent(new Event('change'));
  })()`);
  // The upload starts with the change event, and nobody taps Save. Until the path is stored it is
  // undefined, which fails the match and is tried again.
  await expect.poll(() => itemsNamed(world, 'Chips')[0].img?.path).toMatch(/^\/menu\/\d+chips\.jpg$/);

  const [{ img, imgthumb }] = itemsNamed(world, 'Chips');
  // The picture is fetched and decoded in the page, so the width is that of the real pixels and
  // not a number from the record.
  const widthOf = (address?: string) =>
    owner.evaluate<number>(`fetch('${address}').then(file => file.blob()).then(createImageBitmap).then(picture => picture.width)`);
  expect(await widthOf(img?.url)).toBeLessThanOrEqual(1500);
  expect(await widthOf(imgthumb?.url)).toBe(180);
});
