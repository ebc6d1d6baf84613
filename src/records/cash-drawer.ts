import { collectionPath } from './paths';
import type { Stamp } from './stamp';

/** `list/{shopkey}/cashinout/{id}`: cash that was put into the drawer or taken out, apart from sales. */
export interface CashInOut {
  createdDate: Stamp;
  /** Dollars. The board stores both as they were typed. */
  cashin?: number | string;
  cashout?: number | string;
  reason?: string;
}

export const cashinoutPath = (shopkey: string) => collectionPath<CashInOut>('list', shopkey, 'cashinout');
