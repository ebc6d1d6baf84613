import type { OrderLine } from './cart';
import type { Changes } from './changes';
import type { OrdertypeChoice } from './kitchen';
import type { MenuCategory } from './menu-category';
import type { Order, OrderInfo } from './order';
import type { Stamp } from './stamp';
import type { TableCall, TableCell } from './table';

/** What one device's hall list covers. */
export interface HallChoice {
  /** Categories that are listed first, and already while the kitchen is at work. */
  priorityCat: string[];
  /** Categories that are kept off the list. */
  delistCat: string[];
  hallOrdertype: OrdertypeChoice[];
  /** Empty until staff have saved a choice. A table of the floor that it lacks is on. */
  hallTableSet: HallTable[];
}

export interface HallSetting extends HallChoice {
  /** False silences the sound of a growing list. */
  notiSound?: boolean;
}

/** A board in hall mode, as the shop's tills know it. */
export interface HallScreen {
  /** When it has last said that it is one. */
  at: Stamp | Date;
  choice: HallChoice;
}

/** Older devices keep the categories as comma lists. */
export type StoredHallSetting = Partial<Omit<HallSetting, CategoryList> & Record<CategoryList, string | string[]>>;
type CategoryList = 'priorityCat' | 'delistCat';

export interface HallTable extends Pick<TableCell, 'tblno' | 'name'> {
  /** On unless false. */
  hallon?: boolean;
}

export interface HallCategory extends MenuCategory {
  selected: boolean;
  priority: boolean;
}

/** A line that is partly prepared in the hall. */
export interface HallPrepareRow extends Pick<Order, 'detail' | 'lineShifts'> {
  /** Stays the same when the line moves within its order. */
  key: string;
  orderkey: string;
  title: string;
  item: OrderLine;
  itemindex: number;
  /** Since when it waits. */
  orderdate?: Stamp | Date;
}

/** A line, or a priority option of a line, that waits to be served. */
export interface HallRow extends HallPrepareRow, Pick<Order, 'orderinfo' | 'itemstate' | 'itemsplit'>, Pick<OrderInfo, 'paid'> {
  shortno: number | string | null;
  /** How many lines of its order are neither served nor cancelled. */
  remainitem: number;
  priority?: boolean;
  priorityopt?: boolean;
  optionindex?: number;
}

export interface TableCallRow {
  key: string;
  tablecall: TableCall;
  tableno: string;
  /** Only a name that is not the table's number. */
  tablename?: string;
  createdDate?: Stamp;
}

export interface ServeHistoryEntry extends Pick<HallRow, 'title' | 'item' | 'orderkey'> {
  /** What the serve has written. The order's own fields join once the server has found that it was the last line. */
  updatedata: Changes<Order>;
  time: string;
}
