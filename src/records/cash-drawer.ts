import { collectionPath } from './paths';
import type { Stamp } from './stamp';
import type { StoredRole } from './user';

/** `list/{shopkey}/cashinout/{id}`: cash that was put into the drawer or taken out, apart from sales. */
export interface CashInOut {
  createdDate: Stamp;
  /** Dollars. The board stores both as they were typed. */
  cashin?: number | string | null;
  cashout?: number | string | null;
  reason?: string;
  /** Never stored: a payment that is on no bill yet. */
  unbilled?: boolean;
  /** The entry is the day's starting cash, counted by notes and coins, and the rest. */
  startingcash?: boolean;
  eachmoney?: Denomination[];
  othercash?: number | null;
  /** Who saved the starting cash last, and its earlier saves, oldest first. */
  cashier?: Cashier;
  history?: { date: Stamp; cashier?: Cashier }[];
}

export interface Cashier {
  uid: string;
  name?: string | null;
  role?: StoredRole | null;
}

/** How many of one note or coin; `label` is its value in dollars. */
export interface Denomination {
  label: number;
  count?: number | null;
}

export const cashinoutPath = (shopkey: string) => collectionPath<CashInOut>('list', shopkey, 'cashinout');
