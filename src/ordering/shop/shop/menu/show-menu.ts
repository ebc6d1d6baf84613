import { finalPrices, type ListedCategory, type ListedItem, windowMarks, type WindowMarks } from '#menu/listing';
import type { Doc } from '#platform';
import { type MenuItem, shopClock, type WallClock, windowOf, windowState } from '#records';
import type { ShopPage } from '../shop.page';
import { listMenu } from './listing';

/** How many items are drawn between two frames. The first lot fills a screen. */
const LOT = 20;
const FRAME_MS = 20;

export function showMenu(page: ShopPage, documents: readonly Doc<MenuItem>[]) {
  const { menus, categories, ingredientCount } = listMenu(documents, page.shopdata ?? {}, {
    orderType: page.orderType,
    viewer: page.viewer,
    displayCategory: page.scannedQRObj?.displayCategory,
    specificCategoryToDisplay: page.specificCategoryToDisplay,
  });
  page.menus = menus;
  page.categories = page.orderedCategories = categories;
  page.ingredientCount = ingredientCount;
  page.pricedFor = page.orderType;
  page.limittimeCheck(false);
  drawUpTo(page, page.loading ? LOT : page.drawn);

  if (page.groupfunc_client) page.showgroup(page.selectedCat);
  else if (page.loading || !categories.some(({ slug }) => slug === page.selectedCat)) page.selectedCat = categories[0]?.slug ?? '';
}

/** A long menu can be read and scrolled at once, while the rest of it is still being drawn. */
function drawUpTo(page: ShopPage, count: number) {
  page.drawn = count;
  if (count < page.menus.length) page.held.after('drawing', FRAME_MS, () => drawUpTo(page, count + LOT));
}

/** Brings windows and prices up to the clock. A live check keeps the items it does not change, so their cells are not drawn again. */
export function checkWindows(page: ShopPage, live: boolean) {
  const now = shopClock(page.shopdata ?? {}, new Date());
  const changed = new Map<string, WindowMarks>();
  for (const category of page.categories) {
    const marks = windowMarks(category.limit, page.limittime, now, page.day);
    if (live && marks.isLimittimeNow === category.isLimittimeNow) continue;
    changed.set(category.slug, marks);
    category.isLimittimeNow = marks.isLimittimeNow;
    // Nothing folds away under the eyes of somebody who is reading.
    if (marks.isLimittimeNow) category.folded = false;
    else if (!live) category.folded = !page.groupfunc_client && !!marks.limit && typeof marks.limit === 'object';
    if (live) announce(page, category, now);
  }
  if (live && !changed.size) return;
  page.menus = page.menus.map(item =>
    live && !changed.has(item.slug) ? item : calcFinalPrice(page, { ...item, ...changed.get(item.slug) }),
  );
}

const calcFinalPrice = (page: ShopPage, item: ListedItem): ListedItem => ({ ...item, ...finalPrices(item, page.orderType) });

function announce(page: ShopPage, category: ListedCategory, now: WallClock) {
  const { name, isLimittimeNow: open } = category;
  const window = windowOf(category, page.limittime);
  if (!window || windowState(window, now, page.day) === 'offDay') return;
  const message = window.rate
    ? `[${window.label}] for ${name} category has ${open ? 'started' : 'finished'}`
    : `${name} category has ${open ? 'opened' : 'closed'}`;
  page.presentToast(message, undefined, open ? 'danger' : 'dark');
}
