import type { SubBill } from './bill';
import type { BookingOptions } from './booking';
import type { Changes } from './changes';
import type { GiftcardSettings } from './giftcard';
import type { HallScreen } from './hall';
import type { ImageRef, Pictured } from './image';
import type { KitchenStation } from './kitchen';
import type { LimitTime } from './limit-time';
import type { GroupCategory, MenuCategory } from './menu-category';
import type { AmountUnit, MenuItem, PlateItem } from './menu-item';
import type { CustomOption } from './menu-option';
import type { OpenHoursDay } from './open-hours';
import type { ByServiceType, ServiceType } from './order-type';
import { collectionPath, docIn, docPath } from './paths';
import type { GeoPosition } from './position';
import type { PrinterSetting } from './printer';
import type { ReportOptions, ReportSection } from './report-layout';
import type {
  AddorderOptions,
  CartOptions,
  ClientTabletOptions,
  CustomerOptions,
  EftposConfig,
  KdsOptions,
  PosOptions,
  TestFeatureFlags,
} from './shop-options';
import type { PromotionEntry, StoredScreenConfig } from './screens';
import type { Stamp } from './stamp';
import type { TableCell } from './table';
import type { RatingSummary, ShopPart, ShopRole, ShopPermission } from './user';
import type { WaitConfig } from './waiting-list';

/**
 * `list/{shopkey}`: a shop and all its settings. Any field may be absent, and a stored null reads like an absent field.
 * Customers read this document, so its codes are kept in `list/{shopkey}/private/codes`; only older shops still hold them here.
 */
export interface Shop
  extends ShopIdentity, ShopHours, ShopServices, ShopPos, ShopMenu, ShopTables, ShopScreens, ShopExtras, Omit<ShopCodes, 'uber'> {}

export const shopsPath = collectionPath<Shop>('list');
export const shopPath = (shopkey: string) => docIn(shopsPath, shopkey);

/** A developer's copy of the shop, and every item of every copy of its menu. No screen reads them. */
export const backupPath = (shopkey: string) => docPath<Shop>('listbackup', shopkey);
export const backupMenuPath = (shopkey: string) => collectionPath<MenuItem>('listbackup', shopkey, 'menu');

export const ShopStatus = { pending: 0, temporarilyClosed: 1, openWithoutOrders: 5, open: 6 } as const;
export type ShopStatus = (typeof ShopStatus)[keyof typeof ShopStatus];

/** Anybody can register a shop. Until it is approved, its people count as strangers, and it costs the platform neither money nor much work. */
export const isApproved = (shop: { status?: ShopStatus } | undefined) => (shop?.status ?? ShopStatus.pending) !== ShopStatus.pending;

/** Anybody can found a shop. Until the platform has looked at it, strangers must not take its words for the platform's. */
export const isUnseen = ({ status, orderVote }: Pick<Shop, 'status' | 'orderVote'>) => status === ShopStatus.pending && !orderVote;

export const LONGEST_SHOP_NAME = 100;

/** For what others get to read. Older shops may hold anything as their name. */
export const nameOfShop = ({ name }: { name?: string | null }) =>
  String(name ?? '')
    .replace(/\s+/g, ' ')
    .slice(0, LONGEST_SHOP_NAME);

const LONGEST_ADDRESS = 1000;

/**
 * For people's own lists of shops. A shop can enter there by itself, so a long text in place of a picture's address must not fill the
 * person's document.
 */
export function pictureOfShop({ imgthumb }: Shop) {
  const address: unknown = imgthumb?.url;
  return typeof address === 'string' && address && address.length <= LONGEST_ADDRESS ? address : undefined;
}

export type PosType = 'table' | 'prepay' | 'basic';

/** `list/{shopkey}/private/codes`, which only members read. Each code has at most four digits. */
export interface ShopCodes {
  password_manage?: string | null;
  /** For clearing and removing bills. */
  password_clearbill?: string | null;
  /** For leaving a locked screen. */
  unlockcode?: string | null;
  uber?: Pick<UberStoreLink, 'email' | 'phoneNumber' | 'provisionAccessToken'> | null;
}

export const shopCodesPath = (shopkey: string) => docPath<ShopCodes>('list', shopkey, 'private', 'codes');

/** `list/{shopkey}/private/roles`: each member's role by uid. The access rules and the functions go by it; screens read the user. */
export type ShopRoles = Record<string, ShopRole>;

export const shopRolesPath = (shopkey: string) => docPath<ShopRoles>('list', shopkey, 'private', 'roles');

/** Each member's permissions by uid, as the functions go by them. */
export const shopPermissionsPath = (shopkey: string) =>
  docPath<Partial<Record<string, ShopPermission>>>('list', shopkey, 'private', 'permissions');

interface ShopIdentity extends Pictured {
  name?: string;
  /** The slug of the name. */
  namelower?: string;
  /** The short description. */
  shortinfo?: string;
  pricelevel?: string | null;
  /** The phone number. */
  contact?: string;
  email?: string;
  address?: string;
  position?: GeoPosition | null;
  /** "Australia/Brisbane". Without it, hours and prices go by the zone of the device that asks. */
  timeZoneId?: string;
  /** What a search matches: the name's prefixes from three letters on, and the owner's keywords. */
  searchKeyword?: string[];
  /** The accent colour. */
  pointColor?: string;
  /** The business number on receipts. */
  abn?: string;
  /** The same, in older shops. */
  shopabn?: string;
  /** On receipts and tax invoices they stand in place of `name` and `contact`. */
  companyname?: string | null;
  companynumber?: string | null;
  /** A "market" sells by unit price. */
  businesstype?: string;
  /** The account holder. */
  uid?: string;
  /** The account holder has been removed from the members, and `uid` gives them no rights any more. */
  holderRemoved?: boolean;
  members?: string[];
  /** "permission" lists the members by role. */
  membersOrdering?: string;
  partlist?: ShopPart[];
  roster_options?: RosterOptions;
  reviews?: RatingSummary;
  createdDate?: Stamp;
  lastupdate?: Stamp;
  lastupdateUser?: { name: string | null; uid: string };
  lastStorebackup?: Stamp;
  lastMenubackup?: Stamp;
}

interface ShopHours {
  status?: ShopStatus;
  /** A pending shop is listed, so that people can vote for it. */
  orderVote?: boolean;
  openhours?: OpenHoursDay[];
  /** The cart refuses orders outside the hours. */
  strictopenhour?: boolean;
  strictopenhourForTablet?: boolean;
  /** Hours before closing; only shown. */
  lastorderTime?: number;
  /** The hour at which the business day starts. */
  resettime?: number;
}

interface ShopServices {
  /** These three and `shopPayable` are on when absent. */
  deliverable?: boolean;
  takeawayable?: boolean;
  dineinable?: boolean;
  /** Customers may pay at the restaurant. */
  shopPayable?: boolean;
  /** Customers may pay online. */
  appPayable?: boolean;
  appPayOnly?: boolean;
  servicestatus?: Partial<
    Record<ServiceType | 'selfdelivery' | 'QRtakeaway' | 'QRtable' | 'clienttablet' | 'onlineorder' | 'booking', boolean | null>
  >;
  dineinOnlyInShop?: boolean;
  dineinOnlyInShopMsg?: string;
  takeawayMessage?: string;
  takeawayMessageDisplay?: boolean;
  /** The built-in guest check-in, on when absent, and an address that replaces it. */
  servoraCheckin?: boolean;
  checkinlink?: string;
  /** Minutes that customers are told to expect (a text when automatic confirmation has set them), and for which order types. */
  preparingTime?: number | string | null;
  preparingTimeDisplay?: ByServiceType;
  /** Customers get the older cart. */
  activeOldcart?: boolean;
  cart_option?: CartOptions;
  customer_options?: CustomerOptions;
  shop_options?: {
    /** Menus are sorted by `menuorder`. */
    menusorting_aspos?: boolean;
    bookbutton_shoppage?: boolean;
  };
  /** The shop's notice as plain text and as markup. */
  notice?: string;
  notice_form?: string;
  notice_autopopup?: boolean;
}

interface ShopPos {
  POSTYPE?: PosType | false | null;
  /** Superseded by `POSTYPE`. */
  POSON?: boolean | null;
  POS_options?: PosOptions;
  /** The stations that have a kitchen display of their own. */
  kitchenList?: KitchenStation[];
  addorder_option?: AddorderOptions;
  /** Absent without a terminal account. */
  EFTPOS?: EftposConfig | null;
  giftcard?: GiftcardSettings;
  /** Staff may take the money before the order is placed. */
  showdirectcheckout?: boolean;
  showcashdrawer?: boolean;
  lockCashdrawer?: boolean;
  lockClearRemoveBill?: boolean;
  hidePrintButton?: boolean;
  /** When set, staff orders start as preparing. */
  docketmode?: string;
  /** Today's surcharge in percent. */
  surcharge?: number;
  /** Newest first. */
  surchargeHistory?: SurchargeChange[];
  /** Seven percentages, Sunday first. */
  surchargeByDay?: (number | null)[] | null;
  discountList?: SavedAdjust[];
  /** Which tools the order board's header shows, by name. */
  favTools?: Partial<Record<string, boolean>>;

  printer_setting?: PrinterSetting[];
  /** Confirming an order prints its docket; on only when true or 1. */
  printer_autokitchen?: boolean | number;
  autoConfirmSkipUnpaid?: boolean;
  canceledOrderDocketPrint?: boolean;
  entireCancelDocketPrint?: boolean;
  /** Comma list of the categories whose lines count as served at once. */
  skipStatusCategory?: string;
  /** A paid order whose lines are all skipped is not finished by itself. */
  preventSkipStatus?: boolean;
  /** A slip is printed when a table timer starts. */
  printTimer?: boolean;
  /** The pay page's relaxed refund rules. */
  refundIgnoreFeature?: boolean;
  /** A paid order that is finished frees its table; on unless false. */
  autoRemovePaidDocketWhenDone?: boolean | null;
  /** What the pay page does by itself once all is paid. */
  saveDocketAndBillWhenAllPaid?: boolean;
  autoBackWhenAllPaid?: boolean;
  print_largekitchen?: boolean;
  print_category?: boolean;
}

/** A named adjustment that the counter keeps for one tap. */
export interface SavedAdjust {
  name: string;
  /** Negative for a surcharge. */
  rate: number;
  type: AmountUnit;
  /** The panel stays open after it. */
  pinned?: boolean;
}

export interface SurchargeChange {
  uid: string;
  name: string;
  date: Stamp | Date;
  /** As it was entered; null for less than 0. */
  value: number | null;
  /** By the quick toggle. */
  direct: boolean;
}

interface ShopMenu {
  /** The number of menu items. */
  itemcount?: number;
  /** The categories; older shops hold them in `orderedCategories`. */
  newOrderedCate?: MenuCategory[];
  orderedCategories?: MenuCategory[];
  limittime?: LimitTime[] | null;
  /** Older shops only: more windows like `limittime`. */
  happyhour?: LimitTime[] | null;
  groupCategories?: GroupCategory[];
  /** Groups are shown to staff. */
  groupCateFunc?: boolean;
  /** Groups are shown to customers. */
  groupfunc_client?: boolean;
  /** Groups follow a table's buffet mode. */
  useFlexGroupCat?: boolean;
  /** A table's QR link may show categories of its own. */
  individualQRcategory?: boolean;
  /** The shop sells by plate. */
  plateitem?: boolean;
  plateitemList?: PlateItem[];
  /** The groups that the plates belong to. */
  plateitemGroupCate?: GroupCategory[];
  /** The slots of the custom options grid, four to a row. */
  globalOptions?: (CustomOption | null)[];
  globalOptionsKeepopen?: boolean;
}

interface ShopTables {
  /** Tables and bricks, then the four cells "dinein", "pickup", "delivery" and "all". */
  gridSet?: TableCell[] | null;
  /** The number of tables and bricks. */
  gridLasttable?: number | null;
  /** The grid's size, counted in tables; 10 by 15 when absent. */
  gridOptions?: { tableMaxCols?: number; tableMaxRows?: number };
  /** The table numbers. */
  realTables?: number[];
  hideDeliveryCell?: boolean;
  bookingOption?: BookingOptions | null;
  timerServerOptions?: { showCustomerTablet?: boolean; buffetOnly?: boolean };
  /** A table's timer and guests outlast its payment. */
  keepTableTimer?: boolean;
  /** Orders take their guest count from the table timer. */
  useTableTimer?: boolean;
  useTablePax?: boolean;
  /** Ordering at a table needs its order code. */
  setTableorderPassword?: boolean;
  /** A table's tablet offers a refresh button while the table has no open order. */
  clientRefreshable?: boolean;
  clienttablet_options?: ClientTabletOptions;
}

interface ShopScreens {
  /** The shop runs kitchen displays. */
  KDS?: boolean;
  KDS_options?: KdsOptions;
  /** The hall screen. */
  HS_options?: { addPrintButton?: boolean; printWhenItemDone?: boolean };
  /** Those that list the same share one entry. */
  hallScreens?: HallScreen[];
  pickupboard_message?: string;
  /** All three when absent. */
  pickupboard_ordertype?: ByServiceType;
  /** All but `neworder` when absent. */
  pickupboard_orderstate?: { neworder?: boolean; preparing?: boolean; ready?: boolean; message?: boolean };
  pickupboard_adjustsize?: boolean;
  pickupboard_displayname?: boolean;
  promotionScreenArr?: PromotionEntry[];
  /** What the shop's TVs show. */
  configure?: { screen?: StoredScreenConfig | null } | null;
  /** The background of the screen that faces the customer. */
  secondScreenBg?: ImageRef | null;
  /** The video that plays beside it. */
  secondScreenAd_youtube_id?: string;
  /** What the older customer screen shows. Nothing here writes it. */
  shopcart?: Partial<SubBill>;
}

interface ShopExtras {
  waitconfig?: WaitConfig;
  testfeature?: TestFeatureFlags;

  /** The shop's own layout of the printed sales report. */
  reportOptions?: Partial<ReportOptions>;
  reportOrder?: ReportSection[];
  franchiseAlert?: boolean;
  franchiseList?: { shopkey: string }[];
  /** The group of shops that share their rewards. */
  shopGroupId?: string | null;
  uber?: UberStoreLink | null;
}

export interface UberStoreLink {
  loginDate?: Stamp | Date;
  storeId?: string;
  storeName?: string;
  name?: string;
  /** These three belong in the shop's codes. */
  email?: string;
  phoneNumber?: string;
  provisionAccessToken?: string;
}

export const categoriesOf = (shop: Shop): MenuCategory[] => shop.newOrderedCate ?? shop.orderedCategories ?? [];

const groupsBySlug = new WeakMap<GroupCategory[], Map<string, GroupCategory>>();

/** Looked up once, because each category and each line of an order asks. Of two groups with one slug, the first counts. */
function groupsOf({ groupCategories }: Shop): Map<string, GroupCategory> {
  if (!groupCategories) return new Map();
  const known = groupsBySlug.get(groupCategories) ?? new Map(groupCategories.toReversed().map(group => [group.slug, group]));
  groupsBySlug.set(groupCategories, known);
  return known;
}

/** A buffet group is never hidden: the table's buffet decides. */
export const isHiddenGroup = (group: GroupCategory) => !!group.hide && !group.flexGroupCat;

/** The groups under which customers find the category, or nothing where they need none. */
function customersGroups(category: MenuCategory | undefined, shop: Shop) {
  if (!shop.groupfunc_client || !category?.groupCate?.length) return undefined;
  const groups = groupsOf(shop);
  return category.groupCate.map(copy => groups.get(copy.slug) ?? copy).filter(group => !isHiddenGroup(group));
}

/** Customers find the category only at a table whose buffet is on. Its dishes often cost nothing, as the seat has paid for them. */
export function isForBuffets(category: MenuCategory | undefined, shop: Shop): boolean {
  const groups = customersGroups(category, shop);
  return !!groups?.length && groups.every(group => group.flexGroupCat);
}

/** All groups of the category are hidden from customers, so its dishes are the staff's. */
export const isInHiddenGroups = (category: MenuCategory | undefined, shop: Shop) => customersGroups(category, shop)?.length === 0;

/** The shop has more than the basic till. */
export const hasTill = ({ POSTYPE }: Pick<Shop, 'POSTYPE'>) => !!POSTYPE && POSTYPE !== 'basic';

export const sellsByUnit = (shop: Shop) => shop.businesstype === 'market';

export const printsDocketsAutomatically = (shop: Pick<Shop, 'printer_autokitchen'>) =>
  shop.printer_autokitchen === true || shop.printer_autokitchen === 1;

/** In a shop without order-entry options prices show. Once it has some, an absent key would read as "hide". */
export const withPricesShown = (shop: { addorder_option?: AddorderOptions | null }, changes: Changes<Shop>): Changes<Shop> =>
  shop.addorder_option || !Object.keys(changes).some(path => path.startsWith('addorder_option.'))
    ? changes
    : { 'addorder_option.hideprice_optionmenu': false, ...changes };

export interface RosterOptions {
  /** On exactly when `lateTimeFrom` is set. */
  displayLateTime?: boolean;
  /** An arrival is late when it is more than these minutes after the first shift's start. */
  lateTimeFrom?: number | null;
  /** What staff see: the others' shifts, the others' worked hours, and the column of worked totals. */
  memberCheckOtherShift?: boolean;
  memberCheckOtherAttend?: boolean;
  memberSeeTotalAttend?: boolean;
}

/** A store as the marketplace tells of it. */
export interface MarketplaceStore {
  id: string;
  name: string;
  contact?: { email?: string; name?: string; phone_number?: string };
}

interface UberToken {
  loginDate: Stamp;
  accessToken: string;
  scope?: string;
}

/** One for the whole system: the last link of any shop replaces it. No device reads it. */
export const marketplaceTokenPath = docPath<UberToken>('app/uber');
