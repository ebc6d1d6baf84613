import { inject } from '@angular/core';
import { DeviceStorage } from '#platform';
import { popover } from '#ui';
import type { ShopNotice } from '../notice/shop-notice';
import type { ShopScroll } from '../shop/scrolling';
import type { ShopState } from '../shop/shop-state';
import { choseLately, FRANCHISE_CLICKS } from './franchise-clicks';

const franchisePopover = popover(() => import('./franchiselist.page').then(m => m.FranchiselistPage), {
  cssClass: 'franchisePopover',
  showBackdrop: true,
});

const POPOVER_AFTER_MS = 1000;
const NOTICE_AFTER_MS = 500;

/** Makes sure that a takeaway customer orders from the branch they mean. */
export class Franchise {
  private readonly storage = inject(DeviceStorage);
  /** The branches have been offered on this page. */
  franchiseChecked = false;

  constructor(
    private readonly shop: ShopState,
    private readonly scroll: ShopScroll,
    private readonly notice: ShopNotice,
  ) {}

  get offered() {
    const { shopdata } = this.shop;
    return !!shopdata?.franchiseAlert && !!shopdata.franchiseList?.length;
  }

  /** What pops up when the shop has been read: its branches, then its notice. Neither, for somebody who has just chosen this branch. */
  async greet(titleEl?: HTMLElement) {
    const { shop, notice } = this;
    shop.held.release('greeting');
    if (this.offered && !this.franchiseChecked && shop.orderType === 'pickup' && !shop.gv.directorder) {
      const clicks = await shop.held.latest('greeting', this.storage.get(FRANCHISE_CLICKS));
      if (choseLately(clicks ?? [], shop.key, new Date())) return;
      await this.checkFranchise(titleEl);
    }
    if (notice.due) await notice.showShopnotice_modal();
  }

  titleTapped(event: Event) {
    if (this.offered && this.scroll.scrTop < 10) void this.popoverFranchiseList(event);
    else void this.scroll.gotop();
  }

  private async popoverFranchiseList(event: Event) {
    const { title, facts, key: shopkey, shopdata, held, dialogs } = this.shop;
    const { shopimg, shopaddr } = facts;
    const inputs = { title, shopimg, shopaddr, shopkey, franchiseList: shopdata?.franchiseList };
    const { data } = await dialogs.open(held, franchisePopover, inputs, { event });
    this.franchiseChecked ||= !!data?.franchiseChecked;
  }

  private async checkFranchise(titleEl?: HTMLElement) {
    const { held, dialogs } = this.shop;
    await held.wait('greeting', POPOVER_AFTER_MS);
    // The customer may have been quicker.
    if (!dialogs.isOpen(held, franchisePopover)) this.titleTapped({ target: titleEl } as unknown as Event);
    this.franchiseChecked = true;
    await held.wait('greeting', NOTICE_AFTER_MS);
  }
}
