/*
 * Lets the page edit two texts for customers: each editor asks with the stored text filled in and
 * saves the answer under its own setting.
 */
import type { RegisterPage } from '../../register.page';

/**
 * Shown as a placeholder in the editor, so leaving the field blank saves an empty text and not
 * this one.
 */
export const USUAL_DINE_IN_NOTICE = 'Dine-in orders should be placed in the restaurant. Please follow the restaurant instructions.';

export async function editTakeawayMessage(page: RegisterPage) {
  const entered = await page.askValues({
    header: 'Takeaway Message',
    fields: { msg: { type: 'textarea', placeholder: 'Takeaway message for customer', value: page.shopoptions.takeawayMessage } },
    ok: 'Save',
  });
  // The answer is an object, so an emptied text is saved too; only a cancelled alert is skipped.
  if (entered) await page.save({ takeawayMessage: entered.msg });
}

export async function editDineInNotice(page: RegisterPage) {
  const entered = await page.askValues({
    header: 'Shop notice for app dine-in users',
    fields: { msg: { type: 'textarea', placeholder: USUAL_DINE_IN_NOTICE, value: page.shopoptions.dineinOnlyInShopMsg } },
    ok: 'Save',
  });
  if (entered) await page.save({ dineinOnlyInShopMsg: entered.msg });
}
