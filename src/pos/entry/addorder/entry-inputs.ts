import type { ListedItem } from '#menu/listing';
import type { Docket } from '#pos/orders';
import {
  type GroupCategory,
  hasTill,
  type MenuCategory,
  type OrderType,
  type PosType,
  type Shop,
  type TableCell,
  type TableTimerOptions,
} from '#records';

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

/** What the screen is opened for. */
export type Errand = Partial<Pick<EntryInputs, 'pickup' | 'tableno' | 'selectedtableName' | 'pax' | 'order' | 'modifying' | 'splitview'>>;

/** After a new order was placed: its table, which need not be the one selected on the board, and whether its timer is to start. */
export interface EntryResult {
  tableno: number | null;
  timerStart: boolean;
}

/** At its own address the screen has nothing to show. */
const NO_OPENER: EntryOpener = {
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

/** What the opener hands to order entry, and what is read from it. Whatever is sold out or repriced meanwhile shows at once. */
export class EntryInputs {
  parent = NO_OPENER;
  shopkey = '';
  pickup: OrderType = 'dinein';
  tableno: number | null = null;
  selectedtableName: string | null = null;
  pax: number | null = null;
  /** The placed order that lines are added to or, with `modifying`, whose lines are reworked. */
  order?: Docket;
  modifying = false;
  /** Menu and cart stand side by side; null leaves that to the screen's width. */
  splitview: boolean | null = null;
  viewmode: 'image' | null = null;

  get shopdata() {
    return this.parent.shop.shopdata ?? NO_SHOP;
  }

  get shopname() {
    return this.parent.shop.shopname;
  }

  get POSTYPE() {
    return this.parent.shop.POSTYPE || undefined;
  }

  /** The shop places orders from the cart panel; a "basic" one goes through the customer's cart. */
  get hasTill() {
    return hasTill(this);
  }

  /** Percent. */
  get surcharge() {
    return this.parent.shop.surchargerate;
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
    return this.parent.shop.orderedCategories.length ? this.parent.shop.orderedCategories : this.parent.shop.categories;
  }

  get plateitemList() {
    return this.shopdata.plateitemList;
  }

  /** The docket's place in the day. */
  get numindex() {
    return this.order?.index ?? (this.parent === NO_OPENER ? undefined : this.parent.day.data.length + 1);
  }
}
