import { Injectable } from '@angular/core';
import { Database, serverTime } from '#platform';
import type { Order } from '#records';
import { type OrderDraft, type OrderRequest, type PlacedOrder } from '#records/sale';

/** A short number that the server never gives, from `first` to `first` + 100. */
export const fallbackNumber = (first: number) => first + Math.round(Math.random() * 100);

export const withShortNumber = (order: OrderDraft, shortno: number): OrderDraft => ({
  ...order,
  orderinfo: { ...order.orderinfo, shortno },
});

export const withServerDate = (order: OrderDraft) => ({ ...order, orderinfo: { ...order.orderinfo, orderdate: serverTime() } });

/** Writes an order from the device, without a function. */
@Injectable({ providedIn: 'root' })
export class OrderWriter {
  constructor(private readonly db: Database) {}

  /** Needs the server. An order that is there already stays as it is: the shop may be working on it. */
  createOnce(request: Pick<OrderRequest, 'id' | 'orderdata'>): Promise<PlacedOrder> {
    const { id, orderdata } = request;
    return this.db.transaction(async transaction => {
      const stored = await transaction.get<Order>(`order/${id}`);
      if (stored) return { id, shortno: stored.orderinfo.shortno };

      transaction.set(`order/${id}`, withServerDate(orderdata));
      return { id, shortno: orderdata.orderinfo.shortno };
    });
  }
}
