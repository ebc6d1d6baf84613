import type { ListedItem } from '#menu/listing';
import type { Docket } from '#pos/orders';
import { type GroupCategory, hasTill, type MenuCategory, type PosType, type Shop, type TableCell, type TableTimerOptions } from '#records';

export type MenuGroup = GroupCategory & { soldoutCount?: number };

/** The board, whose live shop, menu and tables order entry shows. Its lists are replaced when they change. */
export interface EntryOpener {
  shop: {
    shopdata?: Shop;
    shopname?: string;
    POSTYPE: PosType | false;
    surchargerate: number;
    menus: ListedItem[];
    /** Those that have an item on sale. */
    categories: MenuCategory[];
    orderedCategories: MenuCategory[];
    groupfunc: boolean;
    groupCate: MenuGroup[];
    soldoutCount: number;
  };
  floor: { gridTables: TableCell[] };
  timers?: { tableTimerOptions: TableTimerOptions };
  /** The day's orders, newest first. */
  day: { data: Docket[] };
}

/** At its own address the screen has nothing to show. */
export const NO_OPENER: EntryOpener = {
  shop: {
    POSTYPE: false,
    surchargerate: 0,
    menus: [],
    categories: [],
    orderedCategories: [],
    groupfunc: false,
    groupCate: [],
    soldoutCount: 0,
  },
  floor: { gridTables: [] },
  day: { data: [] },
};
const NO_SHOP: Shop = {};

/** The shop that the order is for. What is sold out or repriced meanwhile shows at once. */
export class EntryShop {
  parent = NO_OPENER;
  shopkey = '';

  get live() {
    return this.parent.shop;
  }

  get shopdata() {
    return this.live.shopdata ?? NO_SHOP;
  }

  get shopname() {
    return this.live.shopname;
  }

  get POSTYPE() {
    return this.live.POSTYPE || undefined;
  }

  /** The shop places orders from the cart panel; a "basic" one goes through the customer's cart. */
  get hasTill() {
    return hasTill(this);
  }

  /** Percent. */
  get surcharge() {
    return this.live.surchargerate;
  }

  get addorder_option() {
    return this.shopdata.addorder_option ?? {};
  }

  get useshortno() {
    return !!this.addorder_option.useshortno;
  }

  get useCustomerNo() {
    return !!this.addorder_option.useCustomerNo;
  }

  get showdirectcheckout() {
    return !!this.shopdata.showdirectcheckout;
  }

  /** A shop that has never arranged its categories has those of its items. */
  get orderedCategories() {
    return this.live.orderedCategories.length ? this.live.orderedCategories : this.live.categories;
  }

  get plateitemList() {
    return this.shopdata.plateitemList;
  }
}
