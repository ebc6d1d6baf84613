import type { MenuItem, OrderLine, OrderLineExtra } from '#records';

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
