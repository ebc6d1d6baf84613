import type { Doc } from '#platform';
import { categoriesOf, deepCopy, type MenuItem, slugOf } from '#records';
import type { AddmenuPage } from './addmenu.page';
import { discountOf, type DraftItem, prepareDraft, putBack } from './draft';
import type { KeyedItem } from './editor-inputs';
import { editedFields } from './edits';
import { itemRecord } from './record';

/** Makes `menu`, as it stands, the item from which the editing starts. */
export function startFrom(page: AddmenuPage, menu: DraftItem) {
  page.snapshot = deepCopy(menu);
  page.item = prepareDraft(menu, page);
  Object.assign(page, discountOf(page.item));
  page.discountrateToggle = !!page.discountrate;
}

/** The opener's copy may be hours old. When the item cannot be read, it has to do. */
export async function takeStoredItem(page: AddmenuPage) {
  try {
    const stored = await page.held.latest('item', page.db.current(page.itemPath));
    if (page.closed || editedFields(page).length) return;
    if (stored) return replaceItem(page, stored);
    page.presentToast('This item is no longer on the menu.');
    page.menuChanged = true;
    page.close(false);
  } catch (error) {
    console.warn('The editor works with what its opener had.', error);
  }
}

/** What screens have hung on their copy stays on it. */
function replaceItem(page: AddmenuPage, stored: MenuItem) {
  const handled = itemRecord(page.item, page);
  const hungOn = Object.fromEntries(Object.entries(page.snapshot).filter(([field]) => !(field in handled)));
  putBack(page.item, { ...hungOn, ...stored });
  startFrom(page, page.item);
}

/** Offers the items as they are now, and their categories in the shop's order: a former name would come back as a new category. */
export async function takeStoredMenu(page: AddmenuPage) {
  try {
    const reading = Promise.all([page.db.current(page.shopPath), page.db.currentList({ collection: page.menuPath })]);
    const [shop, items] = await page.held.latest('categories', reading);
    const inUse = new Set(items.map(({ data }) => slugOf(data.category)));
    const known = [...categoriesOf(shop ?? {}), ...(page.categories ?? [])];
    const tags = known.filter(({ name }) => inUse.delete(slugOf(name))).map(({ name }) => ({ name, slug: slugOf(name) }));
    if (page.categoryTags === page.categories) page.categoryTags = tags;
    page.categories = tags;
    page.menus &&= inOrderOf(page.menus, items);
    page.menulist &&= inOrderOf(page.menulist, items);
  } catch (error) {
    console.warn('The editor offers the items and categories that its opener had.', error);
  }
}

/** Those that the opener did not know come last. */
function inOrderOf(listed: KeyedItem[], stored: Doc<MenuItem>[]): KeyedItem[] {
  const places = new Map(listed.map(({ id }, place) => [id, place]));
  const placeOf = ({ id }: KeyedItem) => places.get(id) ?? listed.length;
  return stored.map(({ id, data }) => ({ ...data, id })).sort((one, other) => placeOf(one) - placeOf(other));
}
