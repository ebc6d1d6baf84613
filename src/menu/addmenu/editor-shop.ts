import { inject, Injectable } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, type Doc } from '#platform';
import { categoriesOf, hasTill, type MenuItem, menuPath, sellsByUnit, shopPath, slugOf } from '#records';
import { type CategoryTag, type KeyedItem, ShopInputs } from './editor-inputs';

/** The shop whose item is edited, first as the opener knew it and then as it is stored, and the rights of who is at work. */
@Injectable()
export class EditorShop extends ShopInputs {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly authdata = inject(AuthDataService);

  /** The categories to pick from. */
  categoryTags: readonly CategoryTag[] = [];

  get shopkey() {
    return this.key ?? this.gv.user?.shopkey ?? undefined;
  }
  get shopPath() {
    return shopPath(this.shopkey!);
  }
  get menuPath() {
    return menuPath(this.shopkey!);
  }
  get isPosShop() {
    return hasTill(this);
  }
  get isDeveloper() {
    return !!this.gv.user?.developer;
  }
  get isAdmin() {
    return !!this.gv.user?.admin;
  }

  /** Settles when all has come, or failed. */
  read(): Promise<void> {
    return this.key ? this.takeStoredMenu() : this.takeCurrentShop();
  }

  /** Offers the items as they are now, and their categories in the shop's order: a former name would come back as a new category. */
  private async takeStoredMenu() {
    try {
      const [shop, items] = await Promise.all([this.db.current(this.shopPath), this.db.currentList({ collection: this.menuPath })]);
      const inUse = new Set(items.map(({ data }) => slugOf(data.category)));
      const known = [...categoriesOf(shop ?? {}), ...(this.categories ?? [])];
      const tags = known.filter(({ name }) => inUse.delete(slugOf(name))).map(({ name }) => ({ name, slug: slugOf(name) }));
      if (this.categoryTags === this.categories) this.categoryTags = tags;
      this.categories = tags;
      this.menus &&= inOrderOf(this.menus, items);
      this.menulist &&= inOrderOf(this.menulist, items);
    } catch (error) {
      console.warn('The editor offers the items and categories that its opener had.', error);
    }
  }

  private async takeCurrentShop() {
    const shop = (await this.authdata.knownShop())?.data;
    if (!shop) return;
    const { POSTYPE, plateitem, plateitemList } = shop;
    Object.assign(this, { POSTYPE, plateitem, plateitemList, market: sellsByUnit(shop) });
    this.categoryTags = this.categories = categoriesOf(shop);
    this.commonOptions = shop.addorder_option?.commonOptions;
  }
}

/** Those that the opener did not know come last. */
function inOrderOf(listed: KeyedItem[], stored: Doc<MenuItem>[]): KeyedItem[] {
  const places = new Map(listed.map(({ id }, place) => [id, place]));
  const placeOf = ({ id }: KeyedItem) => places.get(id) ?? listed.length;
  return stored.map(({ id, data }) => ({ ...data, id })).sort((one, other) => placeOf(one) - placeOf(other));
}
