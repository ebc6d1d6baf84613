import type { ListedCategory, ListedItem } from '#menu/listing';
import { calcLastOrderTime, dayNames, type GroupCategory, type LimitTime, type QrLink, sellsByUnit, type Shop } from '#records';
import { countMarks } from './menu/listing';
import { firstDayCalc } from './summary/hours';

export const shopTabs = ['menu', 'info', 'review'] as const;
export type ShopTab = (typeof shopTabs)[number];

/** The guest count of a table that nobody has counted. */
export const USUAL_PAX = 2;

/** What the shop page knows. Whatever only repeats the shop document is read from it, so it cannot be left over from another shop. */
export class ShopState {
  /** From the entry, or a change of order type, until the menu is in. */
  loading = false;
  /** Why there is no menu to show. */
  failure?: 'missing' | 'unreadable' | 'refused';
  didEntered = false;
  activeTab: ShopTab = 'menu';

  // Which shop, and from where

  key = '';
  title = '';
  /** The table value of a shop link. */
  do = '';
  /** The table number or "takeaway" that the page was opened with; empty without one. */
  scannedQR = '';
  /** The link that the page follows: of a merged table, that of the table it is merged into. */
  scannedQRObj?: QrLink;
  specificCategoryToDisplay: string | null = null;

  // The shop

  shopdata?: Shop;
  /** Within the opening hours, whatever `shopstatus` says. */
  open = false;
  /** 0 is Sunday. It is yesterday while yesterday's hours run past midnight. */
  day = new Date().getDay();
  shopnotice = '';
  formnotice = '';
  autoPopupNotice = false;
  ratingAvg = 0;
  maxreviewcount = 0;

  // The menu

  menus: ListedItem[] = [];
  /** How many of the items are drawn yet. */
  drawn = 0;
  categories: ListedCategory[] = [];
  orderedCategories: ListedCategory[] = [];
  limittime: LimitTime[] = [];
  ingredientCount = countMarks([]);
  /** A category's slug; in a group also "All", or "nocategory" when the group has none. */
  selectedCat = '';
  /** The categories are gathered in groups. */
  groupfunc_client = false;
  groupCate: GroupCategory[] = [];
  selectedgroup = { name: '', slug: '' };
  /** The name of the group that is open; while it is empty, the groups' cards show. */
  groupfunc_client_selected = '';
  selectedCatArr: ListedCategory[] = [];
  /** The table's buffet is on. */
  flexGroupCatShow = false;

  // The table

  pax = USUAL_PAX;
  /** The menu waits until the guest has given a phone number. */
  tableOrderCustomerInfo = 0;
  customerInfoConfirmed = false;

  readonly dayarr = dayNames;

  /** Until then a cart from before a reload would open without its table, and be ordered as a takeaway. */
  get visitKnown() {
    return !!this.shopdata || this.failure === 'missing';
  }

  get gatePending() {
    return !!this.tableOrderCustomerInfo && !this.customerInfoConfirmed;
  }

  get dayarr_todayfirst() {
    return firstDayCalc(this.day);
  }

  get openhours() {
    return this.shopdata?.openhours ?? [];
  }

  get lastorderTime() {
    return this.shopdata?.lastorderTime ?? 0;
  }

  get lastorderHour() {
    return calcLastOrderTime(this.lastorderTime).hours;
  }

  get lastorderMin() {
    return calcLastOrderTime(this.lastorderTime).minutes;
  }

  get shortinfo() {
    return this.shopdata?.shortinfo ?? '';
  }

  get shopstatus() {
    return this.shopdata?.status;
  }

  get market() {
    return !!this.shopdata && sellsByUnit(this.shopdata);
  }

  get shopimg() {
    return this.shopdata?.img?.url ?? null;
  }

  get shopthumb() {
    return this.shopdata?.imgthumb?.url ?? null;
  }

  get shopaddr() {
    return this.shopdata?.address;
  }

  get shopcontact() {
    return this.shopdata?.contact;
  }

  get shopDeliverable() {
    return this.shopdata?.deliverable ?? true;
  }

  get shopTakeawayable() {
    return this.shopdata?.takeawayable ?? true;
  }

  get shopDineinable() {
    return this.shopdata?.dineinable ?? true;
  }

  get orderVote() {
    return !!this.shopdata?.orderVote;
  }

  get useCallattenant() {
    return !!this.shopdata?.POS_options?.QRcallattendant;
  }

  get useFlexGroupCat() {
    return !!(this.shopdata?.useFlexGroupCat || this.shopdata?.testfeature?.flexgroupcat);
  }

  get isBuffetOnly() {
    return !!this.shopdata?.timerServerOptions?.buffetOnly;
  }
}
