// Ticking off a shop's delivery orders against the drivers' deliveries.
import type { DeliveryJob } from '#records';
import type { DriverEntry, OrderRecord, ShopEntry } from './earnings';

export type Checkable = OrderRecord | DeliveryJob;
/** By the order or the job; what is not in it is unmarked. */
export type Checks = ReadonlyMap<object, true | 'connected'>;

function counterpartsOf(item: Checkable, shoplist: ShopEntry[], driverlist: DriverEntry[]): Checkable[] {
  return 'orderinfo' in item
    ? driverlist.flatMap(entry => entry.results).filter(job => job.order?.orderno === item.orderinfo.orderno)
    : shoplist.flatMap(entry => entry.deliveryRecords).filter(record => record.orderinfo.orderno === item.order?.orderno);
}

/** The first tap marks it, the second connects it with those of its order number, the third clears them. A tip is only marked. */
export function checkItem(checks: Checks, item: Checkable, shoplist: ShopEntry[], driverlist: DriverEntry[]): Checks {
  const next = new Map(checks);
  if (!checks.has(item)) return next.set(item, true);
  const isTip = 'orderinfo' in item && item.isTipOnly;
  for (const each of isTip ? [item] : [item, ...counterpartsOf(item, shoplist, driverlist)]) {
    if (isTip || checks.get(item) === 'connected') next.delete(each);
    else next.set(each, 'connected');
  }
  return next;
}
