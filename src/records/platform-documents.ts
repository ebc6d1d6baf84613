/** `app/options`. Versions are three numbers joined by points. */
export interface AppOptions {
  /** Below it the app offers an update. */
  minver?: string;
  /** Below it the app must be updated. */
  lockver?: string;
}

/** `app/common` */
export interface AppCounters {
  /** The last subscriber number given out, across all shops. */
  subscribeNo?: number;
}

/** `info/order`: numbers the orders that are paid before they are placed. */
export interface OrderCounter {
  count: number;
  orderprefix: string;
}
