/*
 * Saves, applies, deletes and borrows named table layouts for the shop of the given page. The sets
 * live in a collection under the shop, and `page.gridSetList` mirrors them for the chooser:
 * `selectGridSet` refills it, `enterGridSetName` appends to it, and `deleteGridSet` works from
 * what it holds. A chosen set replaces the floor only after `mayBecome` agrees.
 */
import { docIn, type TableCell } from '#records';
import { tableSetsPath, withLocksOf } from '#records/layout';
import { tellFailure, tellIfQueued } from '#ui';
import type { RegisterPage } from '../../register.page';
import { changeLayout, mayBecome } from '../layout';
import { readTypedShop } from '../typed-shop';

const MOST_SETS = 3;

/**
 * Reports a failure itself and returns undefined, so callers need only tell that apart from an
 * empty list.
 */
async function readSets({ db, shopkey, heldInView, messages }: RegisterPage) {
  try {
    return await heldInView.latest('table sets', db.list({ collection: tableSetsPath(shopkey) }));
  } catch (error) {
    tellFailure(messages, 'The table sets did not load.', error);
    return undefined;
  }
}

async function chooseSet(page: RegisterPage, header: string) {
  const sets = page.gridSetList.map(set => ({ text: set.data.name, value: set }));
  const chosen = await page.ask(messages => messages.sheet({ header, buttons: [...sets, 'Cancel'] }));
  // Turns the text button into undefined, leaving callers with either a set or nothing.
  return chosen === 'Cancel' ? undefined : chosen;
}

export async function saveGridset(page: RegisterPage) {
  const sets = await readSets(page);
  // With three sets stored the name is not even asked for; with two, the current working layout
  // becomes the third.
  if (sets && sets.length >= MOST_SETS) page.presentToast(`Max Table Set number is ${MOST_SETS}`);
  else if (sets) await enterGridSetName(page, page.workingLayout);
}

async function enterGridSetName(page: RegisterPage, gridSet: TableCell[]) {
  const values = await page.askValues({ header: 'Enter table set name', fields: { name: { placeholder: 'Table set name' } }, ok: 'Save' });
  const name = values?.name.trim();
  if (!name) return;
  try {
    const { id, outcome } = await page.db.add(tableSetsPath(page.shopkey), { name, gridSet });
    // Only reached when the add succeeded, so the chooser never offers a set that was refused.
    page.gridSetList.push({ id, data: { name, gridSet } });
    tellIfQueued(page.messages, outcome, 'Saved the table set.');
  } catch (error) {
    tellFailure(page.messages, 'The table set was not saved.', error);
  }
}

export async function selectGridSet(page: RegisterPage) {
  const sets = await readSets(page);
  if (!sets) return;
  page.gridSetList = sets;
  if (!sets.length) return page.presentToast('No saved table set');
  const cells = (await chooseSet(page, 'Select Table Set'))?.data.gridSet;
  if (!Array.isArray(cells) || !(await mayBecome(page, cells))) return;
  // `changeLayout` hands in the stored cells, from which the tablet locks are taken over. When it
  // returns nothing, unsaved edits stay in the draft.
  if (await changeLayout(page, stored => withLocksOf(stored, cells))) page.layoutDraft = undefined;
}

export async function deleteGridSet(page: RegisterPage) {
  const set = await chooseSet(page, 'Select Table Set to delete');
  // Cancelling either the chooser or the confirmation leaves the set in place.
  if (!set || !(await page.ask(messages => messages.confirm({ header: `Delete "${set.data.name}"?`, ok: 'Delete' })))) return;
  try {
    tellIfQueued(page.messages, await page.db.delete(docIn(tableSetsPath(page.shopkey), set.id)), 'Deleted the table set.');
    // The chooser returns the object from this list, so comparing references removes exactly that
    // set.
    page.gridSetList = page.gridSetList.filter(other => other !== set);
  } catch (error) {
    tellFailure(page.messages, 'The table set was not deleted.', error);
  }
}

export async function getGridsetFromOtherShop(page: RegisterPage) {
  const values = await page.askValues({
    header: 'Enter shop key to get Table Set',
    fields: { key: { placeholder: 'shopkey' } },
    ok: 'Confirm',
  });
  const other = await readTypedShop(page, values?.key);
  // The tables of the other shop are kept as a new set here; the floor itself does not change
  // until the set is selected.
  if (other?.data.gridSet?.length) await enterGridSetName(page, other.data.gridSet);
  else if (other) page.presentToast('This shop has no tables.');
}
