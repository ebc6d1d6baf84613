import type { MenuCategory, OrderLine, OrderType, Shop } from '#records';
import type { DetailOpener, ShownItem } from './shown-item';

/** What the opener of the item detail hands in. */
export class DetailInputs {
  shopkey = '';
  shopname?: string | null;
  shopdata: Shop = {};
  menukey = '';
  /** Read by `menukey` when it is not given. */
  menu?: ShownItem;
  title?: string;
  POSTYPE?: Shop['POSTYPE'];
  KDS?: boolean;
  categories?: MenuCategory[];
  /** The guests that order entry has counted; otherwise the table's count is read. */
  pax?: number | null;
  /** The shop collects votes for online ordering in place of orders. */
  orderVote?: boolean;

  /** The line to change, which makes this edit mode. */
  addedmenu?: OrderLine;
  /** The options split off from that line (`splitLinesOf`); those of a line in the cart are found without it. */
  splitLines?: OrderLine[];
  orderedtype?: OrderType;
  comment?: string | null;

  /** Passed on to the menu editor. */
  menus?: ShownItem[];
  orderedCategories?: MenuCategory[];
  parent?: DetailOpener;
}
