import type { Observable } from 'rxjs';
import type { Release } from '#platform';
import {
  type Bill,
  type BillDocket,
  type BookingDate,
  type CartEntry,
  type ClientInfo,
  type DeviceRegistration,
  type EftposConfig,
  type HallPrepareRow,
  isOwnerOrManager,
  isPlatformStaff,
  type KeyedBooking,
  type OrderType,
  type PrinterSetting,
  type ServeHistoryEntry,
  type Shop,
  type ShopCodes,
  type TableArrival,
  type TableCallRow,
  type TableCell,
  type TableOrderSession,
} from '#records';
import { DeviceSettings } from './device-settings';
import type { SessionUser } from './session/session-user';

/** A model question of the support chat with its answer. */
export interface QnaEntry {
  prompt?: string;
  completion?: string;
  /** The question's vector: its components joined by "@". */
  embedding?: string;
  /** How many answers it has given since the app started. Never stored. */
  count?: number;
}

/** The fields of `gv`, which other code reads and writes directly. One typed `unknown` holds a record that only its own screens know. */
export class GlobalState extends DeviceSettings {
  // The session and the device

  /** Absent until the session knows; null when nobody is signed in. */
  user?: SessionUser | null;
  /** The current shop. It counts only when `id` is the user's `shopkey`. */
  shoptemp?: { id: string; data: Shop } | null;
  /** The shop whose staff lock was opened on the home page, until that page is built anew. */
  unlockedShop?: string | null;
  /** The lock holds also for those who come to a page behind it by address. */
  get isStaffLocked() {
    const { user, unlockedShop } = this;
    return !!user?.shopkey && !isOwnerOrManager(user.shopowner) && !isPlatformStaff(user) && unlockedShop !== user.shopkey;
  }
  signin$?: Observable<{ uid: string } | null>;
  /** Three numbers in the shell, "Web 9.0.0" in a browser. */
  appver?: string;
  /** The app is older than the oldest version allowed. */
  updateRequired?: boolean;
  /** The "Update required" alert has been raised. */
  appclose = false;
  /** Seconds until the urgent push sound stops; 0 rings until the alert is closed. */
  stopnotisound_sec?: number;
  OS_MODEL = '';
  OS_VER = '';
  OS_PLATFORM = '';
  nativeShell = false;
  currentScreenUrl?: string;
  prevScreenUrl?: string;
  /** Only then does the board ring for new orders. */
  boardShowsToday = true;
  networkState?: { connected: boolean };
  /** 1 to 4. */
  fontlevel?: number;
  disabledSwipeMenu = false;
  deviceId = '';
  /** Null while the device waits for a new registration. */
  deviceName: string | null = 'Web';
  /** This device's document in the registry. */
  device?: DeviceRegistration;
  refreshDevices?: Release;
  /** The id of a visitor who is not signed in. */
  tid?: string;
  pushtoken?: string;
  /** The push topics that this device is meant to hold. */
  subscribe_notilist: string[] = [];
  tempname?: string;
  onsignin?: boolean;
  isAppPause = false;

  // The shop's settings, which the session copies from the live shop document

  POSTYPE?: Shop['POSTYPE'] | null;
  EFTPOSDATA: EftposConfig = { mode: null, detail: null };
  printer_setting: PrinterSetting[] = [];
  autokitchenprint?: boolean | null;
  /** How many printer records print stickers, and how many order-number slips. */
  autostickerprint?: number;
  autoordernoprint?: number;
  /** Comma list of the categories whose lines skip the kitchen states. */
  skipStatusCategory = '';
  preventSkipStatus = false;
  /** A slip is printed when a table timer starts. */
  printTimer = false;
  autoConfirmSkipUnpaid?: boolean;
  /** "servora" when the shop uses the platform's own card-terminal service. */
  payoutBoard?: string | null;
  /** Refunding is a mode of the pay page, and a bill may be cleared before its payments are refunded. */
  refundIgnoreFeature = false;
  /** A paid order that is finished also frees its table. */
  autoRemovePaidDocketWhenDone = true;
  saveDocketAndBillWhenAllPaid = false;
  autoBackWhenAllPaid = false;
  /** A docket is printed for cancelled lines, and for a whole cancelled order. */
  canceledOrderDocketPrint?: boolean;
  entireCancelDocketPrint?: boolean;

  // What the ordering screens leave for each other

  /** The current shop's entry is the first. */
  cart: CartEntry[] = [];
  cartcount = 0;
  /** The question that a table's QR link asks before ordering. */
  cartcustom: { label?: string; tag?: string; inputholder?: string; inputmode?: string } | null = null;

  // Whom an order is for. Only `OrderDestination` writes it

  pickup?: OrderType | null;
  /** Staff are entering the order themselves. */
  directorder?: boolean;
  /** A table number, or "takeaway". */
  directorderTable?: string | number | null;
  directorderTableName?: string | number | null;
  directorderTableType?: string | null;
  /** Staff have moved the guests there from the table whose code they have scanned. */
  directorderMoved?: boolean;
  /** How the guest came to the table. */
  arrival?: TableArrival;
  /** The scanned code by which the customer came to the shop. */
  qrkey?: string | null;

  // What other screens leave for each other

  addorderModal?: HTMLIonModalElement;
  /** The ids of the orders that were keyed in on this device since it started. It does not ring for them. */
  readonly keyedIn = new Set<string>();
  /** By order, what this device is changing of its lines, until the kitchen's paper about that is owed too. */
  readonly linesOnTheirWay = new Map<string, Promise<unknown>>();
  selectedtable?: TableCell | null;
  /** The device of a customer who orders by QR code. */
  clientinfo?: ClientInfo;
  clientTablet = false;
  clientTablet_number?: number;
  tableorder?: TableOrderSession[];
  tableorderShopkey?: string;
  tableorderShoptit?: string;
  /** Where a screen's back button leads. */
  backrouter = '';
  backtoshophome?: boolean;
  afterAddmenu = false;
  locationon = false;
  refreshhomerequire = false;
  reloadlist = false;
  /** What the form for a new shop starts with, the next time it opens. */
  shopPrefill?: Pick<Shop, 'name' | 'address' | 'contact' | 'email'>;
  homeShowCont?: 'personal' | 'business' | 'driver' | null;

  // What the pay page is opened with. Only `PayPage` writes it

  /** The page takes the first. */
  tbldata?: BillDocket[] | null;
  /** The id that it will have, if it is a new order. */
  newOrderKey?: string;
  /** A stored bill that the pay page reopens. */
  billdata?: Bill | null;
  /** The shop of that bill, where it may be another than the current one. */
  billshop?: { id: string; data: Shop; codes?: ShopCodes } | null;
  billid?: string | null;
  /** A table's orders that are already paid and done; they are released when it checks out. */
  tableDocketsAPADOrderkeys: string[] = [];
  /** The staff order goes straight to payment. */
  directCheckout = false;

  // What board, counter and kitchen leave for each other

  /** This device shows the payment on its customer-facing screen. */
  viewbillmode = false;
  /** The layout of the cash keypad. */
  cashpad = 1;
  printpage?: { content: HTMLElement; element?: unknown; shopkey: string };
  printAddlInfos?: boolean;
  /** One for each Bluetooth printer record. */
  bluetoothConnectState: boolean[] = [];
  splitview?: boolean;
  /** The hall's last ten serves, five calls and five preparations, newest first. */
  menuDoneHistory: ServeHistoryEntry[] = [];
  callDoneHistory: TableCallRow[] = [];
  prepareDoneHistory: HallPrepareRow[] = [];
  /** The home screen's business summary. */
  shop?: { todayprofit?: number; todayapppay?: number; todaytotal?: number; data?: Shop };
  needConfirmBookingData?: unknown;
  /** What staff have just saved or cancelled; the calendar offers its mail. */
  bookingconfirmletter?: KeyedBooking;
  /** The time that was tapped on the calendar. Without an end, only its day is meant. */
  bookingpredata?: { bookingdate: BookingDate };
  deliveryItem?: unknown;
  /** The driver's standing "Your service is now on". */
  watchingToast?: { dismiss(): unknown };

  // The support chat

  /** The greeting, which may be empty, then the user's and the assistant's texts in turn. */
  chatList: string[] = [];
  qnaList: QnaEntry[] = [];
  faqList?: string[];
  systemMessage?: string;
  loggingKeyword?: string;
}
