import { popover } from '#ui';
import type { ShopPage } from '../shop/shop.page';
import { choseLately, FRANCHISE_CLICKS } from './franchise-clicks';

const franchisePopover = popover(() => import('./franchiselist.page').then(m => m.FranchiselistPage), {
  cssClass: 'franchisePopover',
  showBackdrop: true,
});

const POPOVER_AFTER_MS = 1000;
const NOTICE_AFTER_MS = 500;

/** Makes sure that a takeaway customer orders from the branch they mean. */
export class Franchise {
  /** The branches have been offered on this page. */
  franchiseChecked = false;

  constructor(private readonly page: ShopPage) {}

  get offered() {
    const shop = this.page.shopdata;
    return !!shop?.franchiseAlert && !!shop.franchiseList?.length;
  }

  /** What pops up when the shop has been read: its branches, then its notice. Neither, for somebody who has just chosen this branch. */
  async greet() {
    const { page } = this;
    page.held.release('greeting');
    if (this.offered && !this.franchiseChecked && page.orderType === 'pickup' && !page.gv.directorder) {
      const clicks = await page.held.latest('greeting', page.storage.get(FRANCHISE_CLICKS));
      if (choseLately(clicks ?? [], page.key, new Date())) return;
      await this.checkFranchise();
    }
    if (page.notice.due) await page.showShopnotice_modal();
  }

  async popoverFranchiseList(event: Event) {
    const { page } = this;
    const { title, shopimg, shopaddr, key: shopkey } = page;
    const inputs = { title, shopimg, shopaddr, shopkey, franchiseList: page.shopdata?.franchiseList };
    const { data } = await page.dialogs.open(page.held, franchisePopover, inputs, { event });
    this.franchiseChecked ||= !!data?.franchiseChecked;
  }

  private async checkFranchise() {
    const { page } = this;
    await page.held.wait('greeting', POPOVER_AFTER_MS);
    // The customer may have been quicker.
    if (!page.dialogs.isOpen(page.held, franchisePopover)) page.titleTapped({ target: page.titleEl?.nativeElement } as unknown as Event);
    this.franchiseChecked = true;
    await page.held.wait('greeting', NOTICE_AFTER_MS);
  }
}
