/*
 * Carries out the Save: it finishes open name edits, checks the groups, stores everything and
 * closes the manager with the stored lists as its result. `saving` is set for the whole run and
 * cleared on success and failure alike.
 */
import { slugOf } from '#records';
import type { CategoryorderComponent } from './categoryorder.component';
import { reportFailure, InvalidInput } from './failure';
import { endRenaming } from './limits/limit-editing';
import type { SavedCategories } from './manager-inputs';
import { currentShop, storeCategories } from './storing';

/** Closes the manager once everything is stored. After a failure every edit is still there for the next try. */
export async function saveAndClose(manager: CategoryorderComponent) {
  if (manager.busy || !finishTyping(manager)) return;
  manager.saving = true;
  try {
    // `save` is awaited before `close` is called, so a failed write never closes the manager.
    await manager.dialogs.close(manager, await save(manager), 'save');
  } catch (error) {
    reportFailure(manager, 'Your changes were not saved, but they are still here.', error);
  } finally {
    manager.saving = false;
  }
}

/** On a touch screen a field keeps the focus while Save is tapped. */
function finishTyping(manager: CategoryorderComponent): boolean {
  for (const row of manager.limits) endRenaming(manager, row);
  // Stops at the first name that `cateeditdone` turns down, and the Save then does not start.
  return manager.entries.filter(entry => entry.typedName !== entry.name).every(entry => manager.cateeditdone(entry));
}

async function save(manager: CategoryorderComponent): Promise<SavedCategories> {
  const shop = await currentShop(manager);
  const { groups, groupfunc = false } = manager;
  // One group with a member is enough to pass, and so is having no groups.
  if ((groupfunc || manager.groupfunc_client) && groups.length && groups.every(group => group.count === 0))
    throw new InvalidInput('Please select at least one sub category for group category');

  const groupfunc_client = groupfunc && !!manager.groupfunc_client;
  const { newOrderedCate, ...lists } = await storeCategories(manager, shop, {
    happyhour: null,
    groupCateFunc: groupfunc,
    groupfunc_client,
    useFlexGroupCat: manager.useFlexGroupCat && groups.some(group => group.flexGroupCat != null),
  });

  const limits = new Map(newOrderedCate.map(({ slug, limit }) => [slug, limit]));
  // Each item is copied with the limit of its category, found by slug; null stands for a category
  // without one.
  const menus = manager.menus.map(item => ({ ...item, limit: limits.get(slugOf(item.category)) ?? null }));
  return { ...lists, menus, newCatelist: newOrderedCate, happyhour: null, scroll: true, groupfunc, groupfunc_client };
}
