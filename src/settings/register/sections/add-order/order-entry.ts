/*
 * Changes the order-entry options through the page that is handed in, which supplies the current
 * options, the typed tag, the busy flags and the dialogs. Option switches go to page.change under
 * the addOrder group, while tags, skipped categories and the docket lock await page.save.
 */
import { arrayRemove, arrayUnion } from '#platform';
import type { AddorderOptions } from '#records';
import type { RegisterPage } from '../../register.page';
import { inMap } from '../../saving/changes';

export const MOST_TAGS = 15;

export function changeOptions(page: RegisterPage, options: AddorderOptions) {
  // Prices are hidden only together with one-touch adding.
  const prices = options.onetouch === false && { hideprice_optionmenu: false };
  // Turning off onetouch gives two paths, addorder_option.onetouch and
  // addorder_option.hideprice_optionmenu, both false. In other cases `prices` is false, and
  // spreading false adds nothing. It is spread last, so it wins over a value in `options`.
  page.change('addOrder', inMap('addorder_option', { ...options, ...prices }));
}

export async function addTag(page: RegisterPage) {
  const { notetag } = page.shopoptions.addorder_option;
  const tag = page.tagKeyword;
  if (page.savingNoteTag) return;
  // With 14 tags one more is accepted, with 15 none.
  if (notetag.length >= MOST_TAGS) return page.presentToast('All tags have been entered.');
  if (!tag) return page.presentToast('The tag should be a character at least.');
  if (notetag.includes(tag)) {
    page.tagKeyword = '';
    return page.presentToast('This tag is already entered.');
  }

  page.savingNoteTag = true;
  const isSaved = await page.save({ 'addorder_option.notetag': arrayUnion(tag) }, 'Tag Save Success.');
  page.savingNoteTag = false;
  // The field is emptied only if it still holds the tag that was saved; a refused tag stays for
  // another try.
  if (isSaved && page.tagKeyword === tag) page.tagKeyword = '';
}

export async function removeTag(page: RegisterPage, position: number) {
  page.savingNoteTag = true;
  await page.save({ 'addorder_option.notetag': arrayRemove(page.shopoptions.addorder_option.notetag[position]) });
  page.savingNoteTag = false;
}

export async function saveSkippedCategories(page: RegisterPage, skipStatusCategory: string) {
  page.skipStatusCategorySaving = true;
  await page.save({ skipStatusCategory }, 'Skip Status Category Save Success.');
  page.skipStatusCategorySaving = false;
}

export async function chooseDocketLock(page: RegisterPage) {
  // A lock that was never stored counts as false, so "Unlock" is preselected.
  const stored = page.shopoptions.addorder_option.lockdocket || false;
  const locks = [
    { label: 'Unlock', value: false },
    { label: 'Lock', value: true },
    { label: 'Lock with password', value: 'password' },
  ] as const;
  const options = locks.map(lock => ({ ...lock, checked: lock.value === stored }));
  const lock = await page.ask(messages => messages.choose<boolean | 'password'>({ header: 'Docket Midification', options, ok: 'Save' }));
  // Compared with undefined, since a plain truth test would drop the choice "Unlock", whose value
  // is false.
  if (lock !== undefined) await page.save({ 'addorder_option.lockdocket': lock });
}
