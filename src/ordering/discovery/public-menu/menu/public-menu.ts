import { DestroyRef, inject, Injectable } from '@angular/core';
import { GlobalVarService, OrderDestination } from '#app';
import { CartLines, passesAlert } from '#ordering/cart';
import { Database, DeviceStorage, Held } from '#platform';
import { categoriesOf, menuPath, type Shop, shopClock, shopPath } from '#records';
import { linesTotal } from '#records/sale';
import { Dialogs, Messages, whileShown } from '#ui';
import { oldCartModal, oldDetailModal } from '../dialogs';
import { type PublicItem, publicItems, type PublicSection, publicSections } from './sections';

/** A shop's menu, read once. The public menu page and the site page each have their own. */
@Injectable()
export class PublicMenu {
  readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly destination = inject(OrderDestination);
  private readonly cartLines = inject(CartLines);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly storage = inject(DeviceStorage);
  private readonly held = new Held(inject(DestroyRef));

  shopkey = '';
  shopdata?: Shop;
  items: PublicItem[] = [];
  loading = true;
  loadFailed = false;

  private listed?: { seenAs: string; sections: PublicSection[] };

  get type() {
    return this.gv.pickup ?? 'pickup';
  }

  /** Made again when the session has found out who looks, and when the cart changes the order type. */
  get sections(): PublicSection[] {
    const { type, items, shopdata: shop = {} } = this;
    const viewer = { member: this.gv.user?.shopkey === this.shopkey, admin: !!this.gv.user?.admin };
    const seenAs = [type, viewer.member, viewer.admin].join();
    if (this.listed?.seenAs !== seenAs) {
      this.listed = { seenAs, sections: publicSections(items, { shop, type, now: shopClock(shop, new Date()) }, viewer) };
    }
    return this.listed.sections;
  }

  async open(shopkey: string) {
    const { gv, destination } = this;
    this.shopkey = shopkey;
    destination.change({ directorder: false, pickup: gv.pickup ?? (await destination.storedType()) ?? 'pickup' });
    await this.getmenu();
  }

  async getmenu() {
    this.loading = true;
    this.loadFailed = false;
    try {
      const [shop, menu] = await this.held.latest(
        'menu',
        Promise.all([this.getshopinfo(), this.db.list({ collection: menuPath(this.shopkey) })]),
      );
      this.shopdata = shop;
      this.items = publicItems(menu, shop);
      this.listed = undefined;
    } catch (error) {
      console.warn('The menu was not read.', error);
      this.loadFailed = true;
    }
    this.loading = false;
  }

  async showDetail(menu: PublicItem) {
    const { shopkey, shopdata = {}, held, dialogs, storage } = this;
    const category = categoriesOf(shopdata).find(({ slug }) => slug === menu.slug);
    if (!(await passesAlert({ held, dialogs, storage }, shopkey, category?.alert))) return;
    // It would lie over the dish's own button.
    this.hideTotal();
    const { role } = await dialogs.open(held, oldDetailModal, { menu, menukey: menu.id, shopkey, shopdata });
    if (role === 'add') await this.priceToast('View Cart', linesTotal(this.cartLines.lines));
  }

  /** A reloaded page still has what was in the cart, and nobody has added a dish that would lead there. */
  async offerKeptCart() {
    const { lines } = this.cartLines;
    if (lines.length) await this.priceToast('View Cart', linesTotal(lines), 0);
  }

  async priceToast(text: string, total: number, duration?: number) {
    const toast = this.messages.toast(`Total $${total}`, { duration, cssClass: 'pricetoast', button: { text, cssClass: 'gotocart' } });
    if (await whileShown(this.held, 'total', toast).closed) await this.showcart();
  }

  hideTotal() {
    this.held.release('total');
  }

  async showcart() {
    this.hideTotal();
    await this.dialogs.open(this.held, oldCartModal, {});
  }

  private getshopinfo() {
    return this.db.get(shopPath(this.shopkey)).catch(error => {
      console.warn('The menu is shown without its shop.', error);
      return undefined;
    });
  }
}
