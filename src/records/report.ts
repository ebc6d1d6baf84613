import type { Denomination } from './cash-drawer';
import type { MenuItem, PlateItem } from './menu-item';
import { collectionPath } from './paths';
import type { Stamp } from './stamp';
import type { Payments } from './takings';

/** What a day, a week or a month has sold and taken. Amounts are dollars and not rounded, so compare them in cents. */
export interface SalesFigures extends Payments {
  /** In the online payments that have no bill. */
  docketsurcharge: number;
  /** Cash handed over, and given back as change. */
  todayreceived: number;
  todaychanges: number;

  /** On single lines and on whole sub-bills. The sums are positive; each day's entries are newest first. */
  itemdiscount: number;
  itemrefund: number;
  itemsurcharge: number;
  billdiscount: number;
  billrefund: number;
  billsurcharge: number;
  itemdiscountList: AdjustmentEntry[];
  itemrefundList: AdjustmentEntry[];
  itemsurchargeList: AdjustmentEntry[];
  billdiscountList: AdjustmentEntry[];
  billrefundList: PaymentRefundEntry[];
  billsurchargeList: AdjustmentEntry[];
  count_itemdc: number;
  count_itemrf: number;
  count_billdc: number;
  /** Always 0. */
  count_billrf: number;

  billtips: number;
  cashtips: number;
  cardtips: number;
  cashtipCount: number;
  cardtipCount: number;

  billCount: number;
  /** Takings on bills; a cash refund does not lower it. */
  billTotal: number;
  /** 0 without bills. */
  highestBill: number;
  lowestBill: number;
  gstfreeAmount: number;
  pax: number;

  /** The paid orders' lines, before anything that the counter did. */
  totalamount_withoutdc: number;
  ordertypes: ByOrderKind;
  ordertypesTotal: ByOrderKind;
  moneyData: { data: MenuSalesEntry[]; catdata: CategorySalesEntry[] };
  groupcatnames: GroupSalesEntry[];
  platenames: PlateSalesEntry[];
  unsoldMenulist: UnsoldItem[];

  /** A day has its 24 hours, with a series of items and one of plates. A week or month has its days' payments. */
  barChartLabels: string[];
  barChartData: ChartSeries[];

  /** How many orders and bills could not be read. */
  leftOut: number;
  /** How many days were counted by a device in another time zone, whose business day begins at another moment than the shop's. */
  otherHours: number;
}

export type ByOrderKind = Record<'delivery' | 'takeaway' | 'dinein' | 'missing', number>;

export interface Sold {
  total: number;
  count: number;
}

export interface SalesEntry extends Sold {
  /** How many of the lines had an option with a negative price. */
  optdiscount: number;
  /** Percent of its list's total. */
  ratio: number;
}

export interface SoldOption {
  title: string;
  name: string;
  qty: number;
}

/** Of an entry that was begun by a line which is priced by its plate. */
interface PlatePriced {
  selectedPlate?: PlateItem;
  selectedPlateIdx?: number;
}

export interface MenuSalesEntry extends SalesEntry, PlatePriced {
  menukey: string | null;
  menuname: string;
  /** Its key is its own, and not that of the dish for which it was chosen. Older reports don't tell. */
  isDish?: true;
  category?: string;
  options: SoldOption[];
  edittotalkey?: string;
  plateitem?: boolean;
  platecolor?: string;
  quickmenu?: boolean;
}

export interface CategorySalesEntry extends SalesEntry, PlatePriced {
  category: string;
  slug: string;
}

export interface GroupSalesEntry extends SalesEntry {
  groupCate_name: string;
  groupCate_slug: string;
}

interface PlateSalesEntry extends Sold {
  menukey: string | null;
  menuname: string;
  category: string;
  platecolor?: string;
}

/** No more than this is kept of an item, or a large menu would not fit into a report. */
export type UnsoldItem = { id: string } & Pick<MenuItem, 'name' | 'category' | 'price_pickup' | 'price_dinein'>;

/** One discount, refund or surcharge, and the bill that it stands on. */
export interface DetailEntry {
  /** Negative for discounts and refunds. */
  amount: number;
  type: string;
  name: string | null;
  /** The sub-bill's tenders. */
  paymethod: string[];
  createdDate?: Stamp | Date;
  /** "#123456~(+2)" */
  ordernoStr: string;
  /** "Table.12", "Takeaway" */
  ordertype: string;
  orderkeyArr: string[];
}

interface AdjustmentEntry extends DetailEntry {
  type: 'item' | 'bill';
  /** On a share of a discount: the first order's number and id. */
  desc?: string;
  orderkey?: string;
}

interface PaymentRefundEntry extends DetailEntry {
  type: 'full' | 'partly';
}

export interface ChartSeries {
  /** Null for a day without a report. */
  data: (number | null)[];
  label?: string;
  barThickness?: number;
  backgroundColor?: string;
  hoverBackgroundColor?: string;
  borderColor?: string;
}

/** What staff have counted and noted. Unlike the rest of a daily report, it cannot be computed again. */
export interface Cashup {
  startmoney?: Denomination[] | null;
  startingcash?: number | null;
  /** The closing count. Older reports hold the empty text for nothing. */
  cashindrawer?: Denomination[] | '' | null;
  othercash_drawer?: number | '' | null;
  totalamount_drawer?: number | null;
  cashupnote?: string | null;
  cashupDate?: Stamp | null;
  /** The earlier ones, oldest first. */
  cashupDateHistory?: Stamp[];
}

export const cashupFields = [
  'startmoney',
  'startingcash',
  'cashindrawer',
  'othercash_drawer',
  'totalamount_drawer',
  'cashupnote',
  'cashupDate',
  'cashupDateHistory',
] as const satisfies (keyof Cashup)[];

/** When the figures were computed, and on whose device. */
export interface Computation {
  createdDate?: Stamp;
  createUser?: string;
  /** Older reports list choices that print as a line of their own under the name of another, or of their dish. */
  listsChoices?: boolean;
}

/**
 * `report/{shopkey}/daily/{id}`: the figures of one business day, kept once they are computed, and its cash-up.
 * Without `ordertypes` it holds no figures. Older days may have several reports.
 */
export interface DailyReport extends Partial<SalesFigures>, Computation, Cashup {
  /** When the business day starts in the shop. */
  startdate: Stamp;
  id?: string;
}

export const holdsCashup = (report: DailyReport) => cashupFields.some(field => field in report);

/** All that can be worked out again from the day's orders and bills. */
export const computedFields = (report: DailyReport) =>
  Object.keys(report).filter(field => field !== 'startdate' && !cashupFields.some(kept => kept === field));

export const dailyReportsPath = (shopkey: string) => collectionPath<DailyReport>('report', shopkey, 'daily');

export interface DayPaymentsEntry extends Payments {
  startdate: Stamp;
}

/** `report/{shopkey}/monthly/{id}`: the sum of a past month's daily reports. */
export interface MonthlyReport extends Partial<SalesFigures>, Computation {
  monthkey: string;
  dailydata?: DayPaymentsEntry[];
  /** They would not fit: its discounts, refunds and surcharges one by one are in the daily reports only. */
  lacksDetails?: boolean;
}

export const monthlyReportsPath = (shopkey: string) => collectionPath<MonthlyReport>('report', shopkey, 'monthly');

/** "3/2023" */
export const monthkeyOf = (date: Date) => `${date.getMonth() + 1}/${date.getFullYear()}`;
