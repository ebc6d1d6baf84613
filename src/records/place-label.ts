import type { OrderDetail } from './order';
import { type OrderType, orderTypeNames } from './order-type';

export interface PlacedAt {
  orderinfo: { pickup?: OrderType | null };
  detail: Partial<Pick<OrderDetail, 'tableno' | 'tablenowas' | 'tableName' | 'dineinno'>>;
}

/** How one screen or slip words a place. */
export interface PlaceWording {
  /** What stands before a table's number; "Table. " unless told. */
  table?: string;
  /** What stands before a dine-in number, or alone without one; "Dine-in " unless told. */
  dineIn?: string;
  /** For an order of no known type; nothing unless told. */
  noType?: string;
  /** A market has only "Delivery" and "Click & Collect". */
  market?: boolean | null;
  /** The dine-in number goes before the table and its name, as on paper. */
  numberFirst?: boolean;
  /** A takeaway or a delivery is called by its dine-in number too, and by a table that it has left. */
  anyType?: boolean;
  /** Orders of these types do not show `tableName`, unless they sit at a table. */
  unnamed?: readonly OrderType[];
}

/** Where an order goes: "Window", "Table. 7", "Dine-in 12", "Takeaway". For a dine-in order, a table that was released still counts. */
export function placeLabel({ orderinfo: { pickup }, detail }: PlacedAt, wording: PlaceWording = {}): string {
  const { table = 'Table. ', dineIn = 'Dine-in ', noType = '', market, numberFirst, anyType, unnamed } = wording;
  const { tableName, dineinno } = detail;
  const tableno = detail.tableno ?? detail.tablenowas;
  const byNumber = `${dineIn}${dineinno ?? ''}`.trim();

  if (pickup === 'dinein' || anyType || detail.tableno != null) {
    if (numberFirst && dineinno) return byNumber;
    if (tableno != null) return tableName || `${table}${tableno}`;
  }
  const name = pickup && unnamed?.includes(pickup) ? null : tableName;
  if (pickup === 'dinein') return name && String(name) !== String(dineinno) ? name : byNumber;
  if (market) return pickup === 'delivery' ? orderTypeNames.delivery : 'Click & Collect';
  return name || (pickup && orderTypeNames[pickup]) || noType;
}
