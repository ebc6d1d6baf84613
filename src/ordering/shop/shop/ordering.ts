import { inject } from '@angular/core';
import { addmenuModal } from '#menu';
import { isOutOfHours, type ListedItem } from '#menu/listing';
import { cartModal, consentModal, detailModal, type DetailOpener, passesAlert, SHOWN_ORDER, waitingAt } from '#ordering/cart';
import type { CartScreen } from '#ordering/cart/cart';
import { DeviceStorage, Held, TabStorage } from '#platform';
import { deepCopy, orderTypeNames } from '#records';
import { type Dialog, whileShown } from '#ui';
import { acartModal } from '../acart';
import type { ShopEntry } from './entry';
import type { ShopMenu } from './menu/shop-menu';
import type { Vote } from './menu/vote';
import type { ShopScroll } from './scrolling';
import type { ShopState } from './shop-state';

/** From a tapped item to the cart. */
export class Ordering {
  private readonly storage = inject(DeviceStorage);
  private readonly tab = inject(TabStorage);
  /** The cart stays when the page goes from under it, since it may be taking a payment. Only an expired link closes it. */
  readonly heldForCart = new Held();
  /** Set while the cart is open, and settles when it has closed. */
  cartModal?: Promise<unknown>;

  constructor(
    private readonly shop: ShopState,
    private readonly menu: ShopMenu,
    private readonly scroll: ShopScroll,
    private readonly entry: ShopEntry,
    private readonly vote: Vote,
  ) {}

  async showDetail(tapped: ListedItem) {
    const { shop, menu, storage } = this;
    const { held, dialogs } = shop;
    if (!shop.accepts(shop.orderType)) return shop.presentLoading(this.refusal);
    if (!(await passesAlert({ held, dialogs, storage }, shop.key, tapped.alert))) return;

    // A phone that slept has missed its checks, and the line is priced from what the item says now.
    shop.checkOpen();
    menu.limittimeCheck(true);
    const item = menu.menus.find(({ id }) => id === tapped.id);
    if (item && !isOutOfHours(item)) await this.openDetail(item);
  }

  /** Why no item can be opened while the shop does not take the order type. */
  private get refusal() {
    const { shopDeliverable, shopTakeawayable, shopDineinable } = this.shop.facts;
    return shopDeliverable || shopTakeawayable || shopDineinable
      ? `Currently unavailable ${orderTypeNames[this.shop.orderType]} order`
      : 'This store is currently unavailable for online ordering.';
  }

  private async openDetail(item: ListedItem) {
    const { shop, menu } = this;
    const { key: shopkey, title: shopname, shopdata = {}, facts, held } = shop;
    const { POSTYPE, KDS } = shopdata;
    const { categories, orderedCategories, menus } = menu;
    const inputs = { shopkey, shopname, shopdata, POSTYPE, KDS, orderVote: facts.orderVote, categories, orderedCategories, menus };
    // A choice that staff have marked sold out is still so when they open the item again.
    const parent: DetailOpener = {
      updatemenu: (id, { options }) => (menu.menus = menu.menus.map(listed => (listed.id === id ? { ...listed, options } : listed))),
    };
    // It would lie over the next dish's quantity.
    held.release('added');
    const closed = await shop.dialogs.open(held, detailModal, { ...inputs, parent, menu: deepCopy(item), menukey: item.id });
    if (closed.aborted) return;

    const line = closed.data?.item;
    if (line && !shop.gv.directorder) void this.priceToast('View Cart', `Added ${line.quantity} X ${line.menuname}`);
    await this.vote.wannaOrderCount();
  }

  private async priceToast(button: string, message: string) {
    const toast = this.shop.messages.toast(message, {
      duration: 1800,
      cssClass: 'pricetoast',
      button: { text: button, cssClass: 'gotocart' },
      closable: true,
    });
    if (await whileShown(this.shop.held, 'added', toast).closed) await this.showcart();
  }

  async showcart() {
    if (this.cartModal) return;
    const { key: shopkey, shopdata, pax, scannedQR } = this.shop;
    const useCustomerNo = !!shopdata?.addorder_option?.useCustomerNo;
    const inputs = { shopkey, shopdata, pax, useCustomerNo, scannedQR: !!scannedQR };
    const cart = this.shop.dialogs.open(this.heldForCart, this.cart, inputs);
    this.cartModal = cart;
    const { data, role } = await cart;
    this.cartModal = undefined;

    if (data?.pax) this.shop.pax = data.pax;
    if (role === 'addmore' && this.shop.activeTab !== 'menu') this.scroll.shoptabChange('menu');
    this.followOrderType();
  }

  /** The menu shows no sign of what waits in the table's cart or was just ordered, so a page that was reloaded goes back there. */
  async showWaiting() {
    const { gv, key } = this.shop;
    const [shares, shown] = await Promise.all([waitingAt(this.storage, gv, key), this.tab.get(SHOWN_ORDER)]);
    if (shares.length || (shown?.shopkey === key && !gv.cart.length)) await this.showcart();
  }

  /** The older cart has fees and rules of its own, which do not hold for lines from another shop. */
  private get cart(): Dialog<CartScreen> {
    const { gv, key, shopdata } = this.shop;
    return shopdata?.activeOldcart && gv.cart.every(({ shopkey }) => shopkey === key) ? acartModal : cartModal;
  }

  /** The cart may have changed the order type. */
  private followOrderType() {
    const { pricedFor } = this.menu;
    if (!this.shop.away && pricedFor && this.shop.orderType !== pricedFor) void this.entry.getshopinfo();
  }

  /** Fetches the screens that follow the menu while the connection lasts, so that they open at once and without it. */
  fetchNextScreens() {
    const hasAlerts = this.menu.categories.some(category => category.alert);
    const editor = this.shop.viewer.member && addmenuModal.load();
    Promise.all([detailModal.load(), this.cart.load(), hasAlerts && consentModal.load(), editor]).catch(error =>
      console.warn('The cart was not fetched ahead.', error),
    );
  }
}
