import type { Docket } from '#pos/orders';
import { type Order, OrderState } from '#records';
import type { KitchenOptions } from '../setting/options';
import type { Station } from '../station/station';
import { findDuplicates, type KdsDocket, kdsDocketOf } from './kds-docket';

/** What a tap changes in an order. */
export type Tap = Pick<Order, 'itemstate' | 'itemPrintState' | 'nextstate'>;

export const withTap = <T extends Order>(order: T, tap: Tap): T => ({
  ...order,
  ...tap,
  itemstate: { ...order.itemstate, ...tap.itemstate },
  itemPrintState: tap.itemPrintState ? { ...order.itemPrintState, ...tap.itemPrintState } : order.itemPrintState,
});

/** Makes a station's dockets of the day's orders, and only those anew that have changed. */
export class DocketList {
  /** The day's orders that are being prepared, ready or cancelled. */
  dockets: Docket[] = [];
  private taps: { orderkey: string; tap: Tap }[] = [];
  /** By the order's `detail`, which stays the same object while the order only moves up in the day. */
  private made = new WeakMap<object, KdsDocket | undefined>();
  private madeFor?: { station: Station; options: KitchenOptions };

  /** Shows a tap before the database does, which first writes it to the device's disk. Answers with the way to end that. */
  anticipate(orderkey: string, tap: Tap) {
    const entry = { orderkey, tap };
    this.taps.push(entry);
    this.forget(orderkey);
    return () => {
      this.taps = this.taps.filter(other => other !== entry);
      this.forget(orderkey);
    };
  }

  build(station: Station, options: KitchenOptions): KdsDocket[] {
    if (this.madeFor?.station !== station || this.madeFor.options !== options) this.made = new WeakMap();
    this.madeFor = { station, options };

    const listed = this.dockets.flatMap(docket => {
      if (options.itemcontrol && docket.detail.state !== OrderState.preparing) return [];
      if (!this.made.has(docket.detail)) this.made.set(docket.detail, kdsDocketOf(this.tapped(docket), station, options));
      return this.made.get(docket.detail) ?? [];
    });
    const orders = options.itemcontrol || options.showDupItemCount ? findDuplicates(listed) : listed;
    for (const order of orders) this.made.set(order.detail, order);
    return orders.sort((a, b) => a.since - b.since);
  }

  private tapped(docket: Docket) {
    return this.taps.filter(({ orderkey }) => orderkey === docket.orderkey).reduce((order, { tap }) => withTap(order, tap), docket);
  }

  private forget(orderkey: string) {
    const docket = this.dockets.find(docket => docket.orderkey === orderkey);
    if (docket) this.made.delete(docket.detail);
  }
}
