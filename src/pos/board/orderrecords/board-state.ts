import type { ListedItem } from '#menu/listing';
import type { Doc } from '#platform';
import type { Docket } from '#pos/orders';
import {
  type AddorderOptions,
  type ByServiceType,
  businessDay,
  type GroupCategory,
  type LimitTime,
  type MenuCategory,
  type PlateItem,
  type PosOptions,
  type PosType,
  type PrinterSetting,
  type PseudoTable,
  type Shop,
  type TableCall,
} from '#records';
import type { BoardCategory, BoardGroup } from './feed/board-menu';

/** How many cards the list starts with, and how many it adds at its end. */
export const PAGE_SIZE = 12;

export type DocketType = 'docketsview' | 'combinedview' | 'simpleview';

/** The fields that all of the board reads. Lists and maps are replaced when they change, so that rows can tell. */
export class BoardState {
  // The shop, as its live document has it

  shopdata?: Shop;
  shopname?: string;
  shopinfoLoading = false;
  POSTYPE: PosType | false = false;
  KDS = false;
  POS_options?: PosOptions;
  addorder_option: AddorderOptions | null = null;
  printer_setting: PrinterSetting[] = [];
  /** One of the printers prints dockets. */
  printStatus = false;
  autokitchenprint = false;
  showcashdrawer = false;
  lockCashdrawer = false;
  /** Percent. */
  surchargerate = 0;
  favTools: NonNullable<Shop['favTools']> = {};
  market = false;
  setTableorderPassword = false;
  preparingTime?: Shop['preparingTime'];
  preparingTimeDisplay: ByServiceType = {};
  timerServerOptions: NonNullable<Shop['timerServerOptions']> = {};

  // Its menu

  menusLoading = true;
  menus: ListedItem[] = [];
  /** Those that have an item on sale. */
  categories: BoardCategory[] = [];
  orderedCategories: MenuCategory[] = [];
  groupfunc = false;
  groupCate: BoardGroup[] = [];
  soldoutCount = 0;
  limittime?: LimitTime[] | null;
  happyhour?: LimitTime[] | null;
  plateitem: boolean | null = null;
  plateitemList: PlateItem[] = [];
  plateitemGroupCate: GroupCategory[] = [];

  // Its tables. A document's id is the table's number.

  tablecalls: Doc<TableCall>[] = [];
  /** Those whose calls are followed. */
  calledTables: string[] = [];
  flexGroups: Doc<{ open?: boolean }>[] = [];

  // The day in view

  /** The hour at which the shop's business day starts. */
  resettime = 0;
  finalStart = businessDay(new Date()).start;
  finalEnd = businessDay(new Date()).end;
  isToday = true;
  dateStr = '';
  /** Its orders, newest first. */
  data: Docket[] = [];
  loading = true;
  /** Only the orders that have not left the board are read. */
  showOngoingorder = false;
  /** The customers' orders that wait to be confirmed, and how many of them have come since the alert was last closed. */
  customerorder_count = { total: 0, count: 0 };
  /** A developer's choice: another shop's key, or the empty text for all shops. */
  shoptofilter?: string;
  shoptofilterName?: string;

  // What the list shows

  /** A comma list of states; every state when empty. */
  selectedstate: string | null = '1,9';
  selectedtable: number | PseudoTable | '' | null = null;
  selectedtableName: string | null = '';
  /** Set while `selectedtable` is one of the four order-type cells. */
  filterType: PseudoTable | null = null;
  /** The order numbers of the one bill that the list is limited to. */
  payArr: string[] = [];
  dockettype: DocketType = 'docketsview';
  loadCount = PAGE_SIZE;
  /** The side menu's choice; 0 for as many as fit. */
  docketColumns = 0;
  /** How many orders are in the states 0 to 3. */
  ordercount = [0, 0, 0, 0];
  /** The state whose tab has just received an order. */
  blinkingTab: number | null = null;
  /** The docket whose table options were opened last. */
  selecteditem?: Docket | null;
  donefilterMore = false;
  paidfilter: 'paid' | 'unpaid' | null = null;
  /** `selectedstate` before a chip of the done filter, and before an order-type cell, was tapped. */
  saveSelectedstate: string | null = null;
  saveSelState: string | null = '';

  // The screen

  devWidth = 0;
  devHeight = 0;
  splitview = false;
  /** Px by which the split view's list is scrolled. */
  scrollable_content_scrolled = 0;
  /** The hall screen covers the board. */
  hidecontent = false;
  hallMode = false;
  awakemode = false;
  /** Another page lies above the board, so no alert opens. */
  newordernoti_blocker = false;
}
