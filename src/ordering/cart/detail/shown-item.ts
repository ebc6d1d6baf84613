import { type MenuItem, type OrderLine, type OrderLineExtra, type OrderType, serviceTypeOf } from '#records';

/** A menu item as the screen that lists it hands it over. */
export interface ShownItem extends MenuItem {
  id?: string;
  /** With the item's discount or its category's. Without them the detail works the price out itself. */
  finalPrice_takeaway?: number;
  finalPrice_dinein?: number;
  finalPrice_delivery?: number;
  /** Set while the item's category has a time window that matters. */
  limit?: unknown;
  /** A long description is unfolded. */
  descToggle?: boolean;
}

/** The result of add mode, with the role "add". `item` is the line as built, also when an equal line took it. */
export interface AddedItem {
  menu: ShownItem;
  item: OrderLine;
}

/** The result of edit mode. `sepratedItems` take the place of the line's earlier split-off lines. */
export interface ChangedLine {
  quantity: number;
  comment: string;
  total: number;
  extra: OrderLineExtra[];
  sepratedItems: OrderLine[];
}

/** The screen that opened the detail. */
export interface DetailOpener {
  updatemenu(id: string, menu: ShownItem): void;
}

/** The price at which the opener lists the item. */
export function listedPrice(item: ShownItem, type: OrderType): number | undefined {
  return [item[`finalPrice_${serviceTypeOf(type)}`], item.finalPrice_takeaway].find(price => price != null && price >= 0);
}
