import type { MenuCategory } from './menu-category';
import type { Order } from './order';
import type { OrderType } from './order-type';
import { collectionPath } from './paths';
import type { Stamp } from './stamp';
import type { TableCell } from './table';

export interface OrdertypeChoice {
  type: OrderType;
  selected?: boolean;
}

export interface StationCategory extends MenuCategory {
  selected?: boolean;
}

export interface StationTable extends Pick<TableCell, 'tblno' | 'name'> {
  /** The table's orders show at the station. */
  kdson?: boolean;
  docketHeaderColor?: string;
}

/** Which orders and lines a kitchen display receives. */
export interface StationSetup {
  ordertype: OrdertypeChoice[];
  shopCate: StationCategory[];
  tableSet: StationTable[];
}

/** An element of the shop's `kitchenList`. A menu item's `exp_kds` names the stations that do not get it. */
export interface KitchenStation extends Partial<StationSetup> {
  name: string;
  shopkey?: string;
  /** The categories that were selected when it was made; nothing reads them. */
  activeCate?: StationCategory[];
  selected?: boolean;
}

/** `list/{shopkey}/kitchenHistory/{orderkey}`: a docket that a station has finished lately. */
export interface KitchenHistoryEntry extends Pick<Order, 'detail' | 'orderinfo' | 'itemstate' | 'itemPrintState'> {
  kdsdoneDate: Stamp;
}

export const kitchenHistoryPath = (shopkey: string) => collectionPath<KitchenHistoryEntry>('list', shopkey, 'kitchenHistory');
