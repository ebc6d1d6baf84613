import { docPath } from './paths';

/** `app/options`. Versions are three numbers joined by points. */
export interface AppOptions {
  /** Below it the app offers an update. */
  minver?: string;
  /** Below it the app must be updated. */
  lockver?: string;
}

export const appOptionsPath = docPath<AppOptions>('app/options');

/** What signed-in people may know of the platform. */
export const appDataPath = docPath<{ bulkupdate_excel_url?: string }>('app/data');

/** `app/common` */
export interface AppCounters {
  /** The last subscriber number given out, across all shops. */
  subscribeNo?: number;
}

export const appCountersPath = docPath<AppCounters>('app/common');

/** `info/order`: numbers the orders that are paid before they are placed. */
export interface OrderCounter {
  count: number;
  orderprefix: string;
}

export const orderCounterPath = docPath<OrderCounter>('info/order');
