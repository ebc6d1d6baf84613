import type { Order } from './order';

/** What a guest's device remembers of its orders at one shop. */
export interface TableOrderSession {
  shopkey: string;
  /** Milliseconds, by the device's clock. */
  lastordertime?: number;
  /** The ids and numbers of the orders, oldest first, and the orders as they were placed. */
  orderkeyArr?: string[];
  ordernoArr?: string[];
  orderdatas?: Order[];
  directorderTable?: string | number | null;
}
