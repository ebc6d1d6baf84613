import { shopPath } from '#records';
import { htmlOf, modal, tellFailure, tellIfQueued, whileShown } from '#ui';
import type { ShopPage } from '../shop/shop.page';

const noticeModal = modal(() => import('./notice.page').then(m => m.NoticePage), {
  cssClass: 'auto-height border-radius-3',
  keyboardClose: true,
});

/** What the shop has to tell its customers. */
export class ShopNotice {
  constructor(private readonly page: ShopPage) {}

  /** It pops up by itself. */
  get due() {
    const { autoPopupNotice, formnotice, shopnotice } = this.page;
    return autoPopupNotice && !!(formnotice || shopnotice);
  }

  async showShopnotice_modal() {
    const { page } = this;
    if (page.gv.isAppPause) return;
    const inputs = {
      key: page.key,
      notice: page.formnotice ? page.formnotice.replace(/\r?\n/g, '<br />') : htmlOf(page.shopnotice),
      autoPopupNotice: page.autoPopupNotice,
      autoPopupStored: (on: boolean) => void (page.autoPopupNotice = on),
    };
    const { data, role } = await page.dialogs.open(page.held, noticeModal, inputs);
    if (role === 'edit') await this.editShopnotice();
    if (role !== 'save' || !data) return;
    page.shopnotice = data.notice;
    page.formnotice = data.notice_form;
    page.autoPopupNotice = data.autoPopupNotice;
  }

  async editShopnotice() {
    const { page } = this;
    const editor = page.messages.prompt({
      subHeader: 'Edit Notice',
      message: page.formnotice ? 'All customised style get disabled as plain text' : undefined,
      cssClass: 'wide textarea_size2',
      field: { type: 'textarea', label: 'Notice', placeholder: 'Enter notice here', value: page.shopnotice },
      ok: 'Save',
    });
    const typed = await whileShown(page.held, 'noticeEditor', editor);
    if (typed !== undefined) await this.setnotice(typed);
  }

  /** A formatted notice would go on hiding the plain one, so it takes the same text. */
  private async setnotice(notice: string) {
    const { page } = this;
    const notice_form = page.formnotice ? htmlOf(notice) : undefined;
    try {
      const outcome = await page.db.update(shopPath(page.key), { notice, notice_form });
      tellIfQueued(page.messages, outcome);
      page.shopnotice = notice;
      page.formnotice = notice_form ?? '';
    } catch (error) {
      tellFailure(page.messages, 'The notice was not saved.', error);
    }
  }
}
