/*
 * Measures how smoothly the category manager scrolls, drags and takes typing, then how long a
 * rename takes to store and over how many commits it spreads. The shop's menu is replaced before
 * the page opens, and the manager is opened twice, the second time after a reload. The rename
 * typed in the second half is the one that Save then stores, so those steps depend on each other.
 */
import type { Page } from 'playwright-core';
import { type Shop, slugOf } from '#records';
import { dragOnto, openManager } from '../../journeys/category-steps';
import { PROJECT, World } from '../../journeys/world';
import { type Bench, percentile, report } from './figure';
import { framesDuring } from './probes';

const ITEMS = 600;
const CATEGORIES = 40;
const RENAMED = 80;

/** The first category holds the items that the rename touches; the others share the rest. */
function prepare({ documents }: World) {
  const names = Array.from({ length: CATEGORIES }, (_, at) => `Category ${at + 1}`);
  const newOrderedCate = names.map(name => ({ name, slug: slugOf(name) }));
  documents.batch(batch => {
    // The old dishes go in the same batch that writes the new ones, which leaves exactly 600
    // items. The wait for the last item cell counts on that number.
    for (const { id } of documents.list({ collection: 'list/wattle/menu' })) batch.delete(`list/wattle/menu/${id}`);
    batch.set('list/wattle', { ...documents.get<Shop>('list/wattle'), newOrderedCate, groupCateFunc: false });
    for (let at = 0; at < ITEMS; at++) {
      // Items 0 to 79 get the first category. The other 520 go round the remaining 39, so each
      // holds 13 or 14: item 80 gets index 1 + 80 % 39 = 3, which is "Category 4".
      const category = names[at < RENAMED ? 0 : 1 + (at % (CATEGORIES - 1))];
      batch.set(`list/wattle/menu/item${at}`, { name: `Dish ${at}`, category, category_slug: slugOf(category), price_pickup: 10 });
    }
  });
}

/** The shop page beneath has drawn all its dishes and come to rest, so the frames counted are the manager's own. */
async function openOverWholeMenu(page: Page) {
  await page
    .locator('app-item-cell')
    .nth(ITEMS - 1)
    .waitFor({ state: 'attached' });
  const manager = await openManager(page);
  await page.waitForTimeout(3000);
  return manager;
}

async function scrollDownAndUp(page: Page) {
  // Thirty steps of 60 px down and thirty up ask for 1800 px each way, so the list ends at the
  // top, where it began, and the drag finds its handles there.
  for (let step = 0; step < 60; step++) await page.mouse.wheel(0, step < 30 ? 60 : -60);
}

const bench: Bench = async browser => {
  const world = await World.start(browser);
  prepare(world);
  const page = await world.open('/home/list/shop/wattle/Wattle', { as: 'owner', screen: 'tablet' });
  let manager = await openOverWholeMenu(page);
  const handles = manager.locator('ion-reorder');
  // The wheel acts on whatever lies under the pointer, so the pointer has to be over the manager's
  // list before the scrolling starts.
  await handles.first().hover();
  const scrolling = await framesDuring(page, () => scrollDownAndUp(page));
  const dragging = await framesDuring(page, () => dragOnto(handles.nth(0), handles.nth(6), 90));
  report(`Frame while ${CATEGORIES} categories scroll, 95th percentile`, percentile(scrolling, 95), 'ms', 20);
  report('Frame while one is dragged, 95th percentile', percentile(dragging, 95), 'ms', 20);

  await page.reload();
  manager = await openOverWholeMenu(page);
  await manager.getByRole('tab', { name: 'Name/Desc' }).click();
  // The first field must belong to the category with the 80 items, or the rename would touch
  // another number of them.
  const field = manager.getByRole('textbox', { name: 'Category name' }).first();
  await field.clear();
  const typing = await framesDuring(page, () => field.pressSequentially('Seasonal specials of the house', { delay: 40 }));
  report('Frame while its name is typed, 95th percentile', percentile(typing, 95), 'ms', 20);

  // The listener is registered before the tap, so that a quick commit can't slip by. The first
  // commit settles the promise and later ones change nothing.
  const stored = new Promise<number>(resolve => world.documents.onCommit(() => resolve(performance.now())));
  const tapped = performance.now();
  await manager.getByRole('button', { name: 'Save' }).click();
  const took = (await stored) - tapped;
  await manager.waitFor({ state: 'detached' });
  // Counts the menu paths in each commit by the owner and drops the commits without any. If all 80
  // items go in one commit, this is [80] and the report says 1 batch.
  const itemsPerBatch = world.cloud.firestore.journal
    .writes(PROJECT)
    .filter(({ uid }) => uid === 'owner')
    .map(({ paths }) => paths.filter(path => path.includes('/menu/')).length)
    .filter(Boolean);
  report(`Rename among ${ITEMS} items, from the tap until stored`, took, 'ms', 1000);
  report(`Batches for its ${itemsPerBatch.reduce((sum, count) => sum + count, 0)} items`, itemsPerBatch.length, 'batches', 1);
  await world.close();
};
export default bench;
