import { arrayUnion, increment, serverTime, Timestamp } from '#platform';
import { categoriesOf, docIn, type MenuItem, type MenuCategory, slugOf, userPath, type Written } from '#records';
import { tellIfQueued } from '#ui';
import type { AddmenuPage } from './addmenu.page';
import { matchingCategory } from './basics/texts';
import { hasPlate } from './draft';
import { withoutOvertaken } from './edits';
import { problemOf, settleSet } from './options/sets';
import { itemRecord } from './record';

/** The item, its new category and the shop's count are stored together or not at all, so a second try stores it once. */
export async function save(page: AddmenuPage) {
  if (page.nowsaving || page.loading || page.closed) return;
  // On a touch screen a tap on Save need not take the focus from the field that was typed in last.
  page.stringTrimmer();
  page.textareaBlured();
  const problem = firstProblem(page);
  if (problem) return page.presentToast(problem);

  page.nowsaving = true;
  try {
    await store(page);
  } catch (error) {
    return page.tellFailure('The item was not saved.', error);
  } finally {
    page.nowsaving = false;
  }
  page.close(true);
}

export async function removeAlert(page: AddmenuPage) {
  const agreed = await page.messages.confirm({
    header: 'Delete Menu Item',
    subHeader: 'Are you sure want to delete this item?',
    message: 'If this menu is last item on the category, Please open and save category setting after deleting',
    ok: 'Okay!',
  });
  if (!agreed || page.nowsaving) return;

  page.nowsaving = true;
  try {
    // Somebody else may have deleted it, and counted it off, meanwhile.
    const stillThere = await page.db.current(page.itemPath).then(Boolean, () => true);
    await page.db.batch(writes => {
      writes.delete(page.itemPath);
      if (stillThere) writes.update(page.shopPath, { itemcount: increment(-1) });
    });
  } catch (error) {
    return page.tellFailure('The item was not deleted.', error);
  } finally {
    page.nowsaving = false;
  }
  page.close(true);
  page.presentToast('The item has been deleted.');
}

/** Fills in the empty costs of the option sets on the way. */
function firstProblem(page: AddmenuPage): string | undefined {
  const { item, discountrate, discounttype } = page;
  if (!slugOf(item.name)) return 'Please check menu name';
  if (!slugOf(item.category)) return 'Please check category';
  if (!page.shopkey) return 'Please sign in to your shop first.';
  if (hasPlate(item)) return undefined;
  if (discountrate && (discountrate < 0 || (discounttype === '%' && discountrate > 100))) return 'Please check the discount';

  for (const [position, set] of (item.options ?? []).entries()) {
    const problem = problemOf(set);
    if (problem) {
      page.showOptionProblem(position);
      return problem;
    }
    settleSet(set);
  }
  return undefined;
}

async function store(page: AddmenuPage) {
  const { db, item, menukey } = page;
  const { user } = page.gv;
  const newCategories = await settleCategory(page);
  const record = menukey ? await withoutOvertaken(page) : itemRecord({ ...item, menustatus: true }, page);
  const savedBy = { name: user?.name || 'no user name', uid: user?.uid ?? null, role: user?.shopowner ?? null };
  const document = { ...record, lastUpdated: { ...savedBy, servertime: serverTime() } };
  const id = menukey ?? db.newId();
  const shopChanges = {
    ...(!menukey && { itemcount: increment(1) }),
    ...(record.category && newCategories.length > 0 && { newOrderedCate: arrayUnion(...newCategories) }),
  };

  const outcome = await db.batch(writes => {
    if (menukey) writes.update(page.itemPath, document);
    else writes.set(docIn(page.menuPath, id), document as Written<MenuItem>);
    if (Object.keys(shopChanges).length) writes.update(page.shopPath, shopChanges);
  });
  Object.assign(item, record, { id, lastUpdated: { ...savedBy, servertime: Timestamp.now() } });
  tellIfQueued(page.messages, outcome);
  if (!menukey && user) markMenuRegistered(page, user.uid).catch(error => console.warn('The first item was not noted.', error));
}

/** Gives the item the shop's own spelling of its category, or else answers with what the shop's list has to gain. */
async function settleCategory(page: AddmenuPage): Promise<MenuCategory[]> {
  const { item } = page;
  const shop = await page.db.current(page.shopPath).catch(() => undefined);
  const listed = shop ? categoriesOf(shop) : page.orderedCategories;
  // Unknown: an item may well be in a category that the list lacks, but the list must not hold one twice.
  if (!listed) return [];

  const known = matchingCategory(listed, item.category);
  item.category = known?.name ?? item.category;
  if (known) return [];
  // An older shop keeps its list under another name, which the new list would hide.
  const carriedOver = shop && !shop.newOrderedCate ? listed : [];
  return [...carriedOver, { limit: null, name: item.category, slug: slugOf(item.category), visible: true }];
}

async function markMenuRegistered({ db }: AddmenuPage, uid: string) {
  const profile = await db.get(userPath(uid));
  if (!profile?.menuregistered) await db.update(userPath(uid), { menuregistered: true });
}
