import type { CloudFunctions } from '#platform';
import type { Order } from '#records';

/** What a table has ordered since a moment (ms), newest first. Who has ordered it is not told, and of its guests' shares only these. */
export const tableOrdersSince = (functions: CloudFunctions, shopkey: string, tableno: number, since: number, shares?: string[]) =>
  functions.call<Order[]>('tableOrders', { shopkey, tableno, since, shares });
