/*
 * Offers the developer actions as functions that keep no state: each takes the page and reads the
 * item, the shop key and the services from it when called. The item is read as it stands in the
 * editor, with unsaved edits.
 */
import { appDataPath } from '#records';
import type { AddmenuPage } from '../addmenu.page';
import { dropEditorMarks } from '../draft';
import { itemRecord } from '../record';

const asJson = ({ item }: AddmenuPage) => JSON.stringify(item, null, 2);

export function dataCheck(page: AddmenuPage) {
  console.log(asJson(page));
}

export async function dataCheck_alert(page: AddmenuPage) {
  const field = { type: 'textarea', value: asJson(page) } as const;
  await page.messages.prompt({ header: 'menu data', field, cancel: false, cssClass: 'wide textarea_size3' });
}

export async function addoptionSelect(page: AddmenuPage) {
  // Resolves to the function of the chosen option, which runs only after the dialog is done.
  const add = await page.messages.choose<() => unknown>({
    header: 'Select Option Type',
    options: [
      { label: 'New Option', value: page.addoption, checked: true },
      { label: 'New Day Option', value: page.adddailyoption },
      { label: 'Copy option from others', value: () => page.copyfromothers() },
      { label: 'Copy linked option from others', value: () => page.copyfromothers(true) },
    ],
    ok: 'Select',
  });
  await add?.();
}

/** The item as the editor holds it, saved or not. */
export async function copyto(page: AddmenuPage) {
  // The page is also the second argument, from which the record takes the discount. The record is
  // spread last, so its values replace the draft's.
  const copy = { ...page.item, ...itemRecord(page.item, page) };
  // Works on the copy, as the page's item still needs these fields.
  dropEditorMarks(copy);
  if (page.shopkey) await page.copies.copyto(copy, page.shopkey);
}

export async function copytocategory({ copies, item, shopkey }: AddmenuPage) {
  if (shopkey) await copies.copytocategory(item.category, shopkey);
}

export async function downexcel(page: AddmenuPage) {
  try {
    const data = await page.db.get(appDataPath);
    if (data?.bulkupdate_excel_url) console.log(`url = ${data.bulkupdate_excel_url}`);
    else if (data) page.presentToast('Failed to download');
  } catch {
    page.presentToast('Failed to download');
  }
}

/** Only on this device, and only until the user's document changes next. */
export function switchOffRight({ gv }: AddmenuPage, right: 'admin' | 'developer') {
  if (gv.user) gv.user[right] = false;
}
