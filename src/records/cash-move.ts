import { collectionPath } from './paths';
import type { Stamp } from './stamp';

/** `list/{shopkey}/cashinout/{id}`: cash that was put into the drawer or taken out, apart from sales. */
export interface CashMove {
  createdDate: Stamp;
  /** Dollars. The board stores both as they were typed. */
  cashin?: number | string;
  cashout?: number | string;
  reason?: string;
}

export const cashMovesPath = (shopkey: string) => collectionPath<CashMove>('list', shopkey, 'cashinout');
