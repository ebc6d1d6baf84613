import type { ImagePair } from './image';
import type { CommonOption } from './menu-option';
import type { ByServiceType } from './order-type';

/** The shop's `POS_options`: the counter, and ordering at the table. */
export interface PosOptions {
  /** Staff orders start as done. */
  skipprocess?: boolean;
  exceptTakeawayDone?: boolean;
  /** The board watches over automatic confirmation. No screen sets it. */
  autoConfirmFix?: boolean;
  /** Paying clears the table; null leaves the choice to the payment screen. */
  doneAndProcessdone?: boolean | null;
  finaliseCheckout?: boolean | null;
  hideClearAfterPayment?: boolean;
  /** "Clear after payment" holds for dine-in only. */
  dineinOnlyCAP?: boolean;
  /** "cashselect" when absent. */
  cashpad?: 'cashselect' | 'numberinput' | 'dollarinput';
  cashpad_changeable?: boolean;
  /** The amount must be entered before a cash payment. */
  preventCash?: boolean;
  /** Percent. */
  cardSurcharge?: number;
  /** Percent. */
  cashDiscount?: number;
  /** Where a part-paid bill is kept; "device" when absent. */
  tempbilllocation?: 'device' | 'server';
  skipTempbill?: boolean;
  autoCountPlates?: boolean;
  /** How tables that still owe are marked; true underlines them. */
  showUnpaid?: boolean | 'outline';
  lockCancelOrder?: boolean;
  /** A customer's order pops up. */
  big_customerorder_noti?: boolean;
  /** Despite its name, only false silences that pop-up. */
  big_noti_disabled_sound?: boolean;
  /** A touch anywhere stops the new-order sound. */
  turnoffnoti_anywhere?: boolean;

  QRcallattendant?: boolean;
  /** What guests see of their table's orders: nothing, the orders (2, when absent), or their progress too (4). */
  displayProcess?: false | 2 | 4;
  /** Each sitting gets a QR code of its own. */
  uQRcontrol?: boolean;
  /** Only such a code opens a table. */
  blockTableOrderUrl?: boolean;
  /** Table orders are paid when placed: 0 no, 1 by card, 2 by card or cash. */
  tableOrderPayMode?: 0 | 1 | 2;
  /** 1 asks paying guests for their phone number, 2 for their name too. */
  tableOrderCustomerInfo?: 0 | 1 | 2;
  /** A table session ends `autoExpireTime` hours (3) after its last order and is forgotten after `autoRestoreTime` (6). */
  tableOrderAutoExpire?: boolean;
  autoExpireTime?: number | null;
  autoRestoreTime?: number | null;
  /** A table session ends when all is paid. */
  tableOrderForceExpire?: boolean;
}

/** The shop's `addorder_option`: order entry by staff. */
export interface AddorderOptions {
  /** An item without options goes into the cart at once. */
  onetouch?: boolean | null;
  /** Hides the price of items with options; true when the map exists without it. */
  hideprice_optionmenu?: boolean;
  /** Lines are sorted by category. */
  categoryordering?: boolean;
  /** Ready-made notes for a line. */
  notetag?: string[];
  commonOptions?: CommonOption[];
  /** Every order gets a short number. */
  useshortno?: boolean;
  lockdocket?: boolean | 'password';
  modifydocket?: boolean;
  /** The number of guests is asked. */
  useCustomerNo?: boolean;
}

/** The shop's `cart_option`: the customer's cart. */
export interface CartOptions {
  /** Takeaway orders are told that containers cost extra. */
  disposable?: boolean;
  disposableMessage?: string;
  disableMenunote?: boolean;
  disableOrdernote?: boolean;
  disableOrdernote_clienttablet?: boolean;
  /** As it was typed; older shops hold a number. */
  minimumOrderCount?: string | number;
  minimumOrderAlertTitle?: string;
  minimumOrderAlertMessage?: string;
  /** Shown when an item's required category was not ordered. */
  specificOrderAlertTitle?: string;
  specificOrderAlertMessage?: string;
  paymentMsg?: string;
  paymentWarnMsg?: string;
  /** The button that skips paying at the table; "Pay Cash On Counter" when absent. */
  tablePaySkipButton?: string;
  tablePaySkipAlert?: { type: 'tablePaySkipAlert'; title: string; message: string; confirm?: string } | null;
  tablePaySkipAlertToggle?: boolean;
  /** The guests of a table share one cart. */
  sumorder?: boolean;
  /** A customer's payment is confirmed at once. */
  directpayment?: boolean;
  scheduleOrderOn?: boolean;
}

/** The shop's `customer_options`: what a finished order says, and fees in percent. */
export interface CustomerOptions {
  ordernotice_general?: string;
  ordernotice_dinein?: string;
  ordernotice_takeaway?: string;
  ordernotice_delivery?: string;
  /** The customer pays the processing fee. */
  addProcessingFee?: boolean | null;
  appFeeRate?: number | null;
  customerFeeRate?: number | null;
  appFeeRateForTakeaway?: number | null;
  customerFeeRateForTakeaway?: number | null;
}

/** The shop's `clienttablet_options`: the self-order tablet at a table. */
export interface ClientTabletOptions {
  /** The POS can lock each tablet. */
  activation?: boolean;
  checkoutLock?: boolean;
  hidePrices?: boolean;
  displaySoldout?: boolean;
  activeAnimation?: boolean;
  /** Guests may change font size and columns. */
  adjustSize?: boolean;
  displayKitchenName?: boolean;
  includeKitchenName?: boolean;
  maxItemsOnce?: number | null;
  maxItemsOnce_msg?: string;
  welcomeMessages?: string;
  /** The checkout button calls an attendant, or shows `checkoutMessage`. */
  checkoutWorks?: 'informCounter' | null;
  checkoutMessage?: string;
  /** For stands that cover the screen's edge. */
  screenMargin?: number | string | null;
  screenBgcolor?: string | null;
  /** The standby slides. */
  banner?: ImagePair[] | null;
}

/** The shop's `KDS_options`: the kitchen display. */
export interface KdsOptions {
  categoryordering?: boolean;
  categorylabel?: boolean;
  instantlyDone?: boolean;
  /** A cooked line skips the hall screen. */
  skipItemStateReady?: boolean;
  kitchenName?: boolean;
  /** The menu name beside the kitchen name. */
  showOrgName?: boolean;
  orderbyConfirmTime?: boolean;
  receive_neworder?: boolean;
  printbutton?: boolean;
  printAddlInfos?: boolean;
  separateDocketPrint?: boolean;
  doubleTap?: boolean;
  doubleTapItem?: boolean;
  menuTap?: boolean;
  kdssound?: boolean;
  itemshowtime?: boolean;
  itemshowimage?: boolean;
  itemcontrol?: boolean;
  /** Docket headers are coloured by table or by `headerColorOrdertype`. */
  headerColor?: boolean;
  headerColorOrdertype?: ByServiceType<string>;
  fullCoveredColor?: boolean;
  fromTopToBottom?: boolean;
  showpax?: boolean;
  showpaid?: boolean;
  paidBar?: boolean;
  separateBar?: boolean;
  showDupItemCount?: boolean;
  optLabelType?: boolean;
  manualReloadButton?: boolean;
  leftRightArrow?: boolean;
  docketWidthLevel?: number | null;
}

/** The shop's `EFTPOS`: its card terminal account. */
export interface EftposConfig {
  /** "servora" for the platform's own terminals. */
  mode?: string | null;
  plan?: string | null;
  /** Paid out daily to the shop, not weekly by hand. */
  toMerchantBank?: boolean;
  /** A partial reversal names no balance to take the money from. */
  refundBlock?: boolean;
  detail?: {
    accountHolderID?: string;
    balanceAccID?: string;
    defaultDeviceID?: string;
    storeName?: string;
    printCustomerReceiptOnPOS?: boolean;
    printMerchantReceiptOnPOS?: boolean;
  } | null;
}

export type TestFeatureFlags = Partial<Record<TestFeature, boolean>>;

/** What the platform can switch on for a single shop. */
export type TestFeature =
  | 'addorderOrdertype'
  | 'aiSupport'
  | 'calendar'
  | 'deviceUUID'
  | 'docketHistory'
  | 'duplicateReport'
  | 'eGiftcard'
  | 'expenseManage'
  | 'flexgroupcat'
  | 'giftcard'
  | 'gridSet'
  | 'KDStableColor'
  | 'lastOrderClientTablet'
  | 'mergeTable'
  | 'nosales'
  | 'rewards'
  | 'rosterEarning'
  | 'rosterLatetime'
  | 'smsMarketing'
  | 'tablePax'
  | 'tableTimer'
  | 'uber'
  | 'voucher'
  | 'waitlist'
  | 'watermarkClientTablet';
