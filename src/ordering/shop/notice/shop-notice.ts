/*
 * Shows a shop's notice and lets its people rewrite it, keeping the loaded shop data in step with
 * what was stored. The dialog stores its own changes and hands them back, so showShopnotice_modal
 * only copies them. The plain editor hands back mere text, which setnotice stores first and copies
 * afterwards.
 */
import { inject } from '@angular/core';
import { Database } from '#platform';
import { shopPath } from '#records';
import { htmlOf, modal, tellFailure, tellIfQueued, whileShown } from '#ui';
import type { ShopState } from '../shop/shop-state';

/**
 * The page's code is fetched when the dialog is first needed.
 */
const noticeModal = modal(() => import('./notice.page').then(m => m.NoticePage), {
  cssClass: 'auto-height border-radius-3',
  keyboardClose: true,
});

/** What the shop has to tell its customers. */
export class ShopNotice {
  private readonly db = inject(Database);

  constructor(private readonly shop: ShopState) {}

  /** It pops up by itself. */
  get due() {
    // The tick alone is not enough: with both texts empty there is nothing to pop up.
    const { autoPopupNotice, formnotice, shopnotice } = this.shop.facts;
    return autoPopupNotice && !!(formnotice || shopnotice);
  }

  async showShopnotice_modal() {
    const { gv, held, dialogs, key, shopdata = {}, facts } = this.shop;
    const { shopnotice, formnotice, autoPopupNotice } = facts;
    if (gv.isAppPause) return;
    const inputs = {
      key,
      notice: formnotice ? formnotice.replace(/\r?\n/g, '<br />') : htmlOf(shopnotice),
      autoPopupNotice,
      // The tick is stored before the dialog closes, so it is copied at once; closing without
      // saving would otherwise lose it here.
      autoPopupStored: (on: boolean) => void (shopdata.notice_autopopup = on),
    };
    const { data, role } = await dialogs.open(held, noticeModal, inputs);
    // An edit brings no data, so the next line ends the method after the editor is done.
    if (role === 'edit') await this.editShopnotice();
    if (role !== 'save' || !data) return;
    const { notice, notice_form, autoPopupNotice: notice_autopopup } = data;
    Object.assign(shopdata, { notice, notice_form, notice_autopopup });
  }

  async editShopnotice() {
    const { messages, held, facts } = this.shop;
    const { shopnotice, formnotice } = facts;
    const editor = messages.prompt({
      subHeader: 'Edit Notice',
      message: formnotice ? 'All customised style get disabled as plain text' : undefined,
      cssClass: 'wide textarea_size2',
      field: { type: 'textarea', label: 'Notice', placeholder: 'Enter notice here', value: shopnotice },
      ok: 'Save',
    });
    const typed = await whileShown(held, 'noticeEditor', editor);
    // Undefined means nothing was submitted; an empty text is a real answer and clears the notice.
    if (typed !== undefined) await this.setnotice(typed);
  }

  /** A formatted notice would go on hiding the plain one, so it takes the same text. */
  private async setnotice(notice: string) {
    const { key, messages, shopdata = {}, facts } = this.shop;
    // With a formatted notice present, "a <b> c" is stored there as "a &#60;b&#62; c", so the
    // typed signs are shown and not read as tags.
    const notice_form = facts.formnotice ? htmlOf(notice) : undefined;
    try {
      const outcome = await this.db.update(shopPath(key), { notice, notice_form });
      tellIfQueued(messages, outcome);
      // After the update, so a refused change leaves the page as it was.
      Object.assign(shopdata, { notice, notice_form });
    } catch (error) {
      tellFailure(messages, 'The notice was not saved.', error);
    }
  }
}
