import { inject, Injectable } from '@angular/core';
import { Database, serverTime, type Writes } from '#platform';
import { billPath, deviceZone, type Order, orderPath } from '#records';
import { type BillDraft, billOfNewOrder, type OrderDraft, type OrderRequest, type PlacedOrder } from '#records/sale';

/** A short number that the server never gives, from `first` to `first` + 100. */
export const fallbackNumber = (first: number) => first + Math.round(Math.random() * 100);

export const withShortNumber = (order: OrderDraft, shortno: PlacedOrder['shortno']): OrderDraft => ({
  ...order,
  orderinfo: { ...order.orderinfo, shortno },
});

export const withServerDate = (order: OrderDraft) => ({ ...order, orderinfo: { ...order.orderinfo, orderdate: serverTime() } });

/** An order that no function has seen: it is stored as the device has it, until it is checked. */
export const asUnchecked = (order: OrderDraft, more: { paid?: 'payrequested' | null; lastMove?: number }): OrderDraft => ({
  ...order,
  orderinfo: { ...order.orderinfo, paid: null, ...more, timeZone: deviceZone(), unchecked: true },
});

type NewOrder = Pick<OrderRequest, 'id' | 'orderdata'> & { bill?: BillDraft };

/** Writes an order from the device, without a function. */
@Injectable({ providedIn: 'root' })
export class OrderWriter {
  private readonly db = inject(Database);

  /**
   * Needs the server. An order that is there already stays as it is: the shop may be working on it. It is given back if it is that of an
   * earlier try, and not of this one, which the SDK repeats after a lost answer.
   */
  createOnce(request: NewOrder): Promise<PlacedOrder & { earlier?: Order }> {
    const { id, orderdata } = request;
    return this.db.transaction(async transaction => {
      const stored = await transaction.get(orderPath(id));
      const isOwn = stored?.orderinfo.orderno === orderdata.orderinfo.orderno;
      if (stored) return { id, shortno: stored.orderinfo.shortno, earlier: isOwn ? undefined : stored };

      this.write(transaction, request);
      return { id, shortno: orderdata.orderinfo.shortno };
    });
  }

  write(writes: Writes, { id, orderdata, bill }: NewOrder) {
    writes.set(orderPath(id), withServerDate(orderdata));
    if (bill) writes.set(billPath(bill.id), { ...billOfNewOrder(bill, id, orderdata), createdDate: serverTime() });
  }
}
