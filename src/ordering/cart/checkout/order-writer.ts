import { Injectable } from '@angular/core';
import { Database, GeoPoint, serverTime, type Writes } from '#platform';
import { billPath, type DeliveryJob, deliveryPath, docIn, orderPath, type Shop } from '#records';
import {
  type BillDraft,
  billOfNewOrder,
  deliveryJobOf,
  type OrderDraft,
  type OrderRequest,
  type PlacedOrder,
  sharedCartPath,
} from '#records/sale';

/** A short number that the server never gives, from `first` to `first` + 100. */
export const fallbackNumber = (first: number) => first + Math.round(Math.random() * 100);

export const withShortNumber = (order: OrderDraft, shortno: number): OrderDraft => ({
  ...order,
  orderinfo: { ...order.orderinfo, shortno },
});

export const withServerDate = (order: OrderDraft) => ({ ...order, orderinfo: { ...order.orderinfo, orderdate: serverTime() } });

type NewOrder = Pick<OrderRequest, 'id' | 'orderdata' | 'handovers'> & { bill?: BillDraft };

/** Writes an order from the device, without a function. */
@Injectable({ providedIn: 'root' })
export class OrderWriter {
  constructor(private readonly db: Database) {}

  /** Needs the server. An order that is there already stays as it is: the shop may be working on it. */
  createOnce(request: NewOrder, job?: Omit<DeliveryJob, 'createdDate'>): Promise<PlacedOrder> {
    const { id, orderdata, handovers = [] } = request;
    const { shopkey, tableno } = orderdata.detail;
    return this.db.transaction(async transaction => {
      const stored = await transaction.get(orderPath(id));
      if (stored) return { id, shortno: stored.orderinfo.shortno };

      this.write(transaction, request);
      if (job) transaction.set(deliveryPath(id), { ...job, createdDate: serverTime() });
      if (tableno != null) for (const handover of handovers) transaction.delete(docIn(sharedCartPath(shopkey, tableno), handover));
      return { id, shortno: orderdata.orderinfo.shortno };
    });
  }

  write(writes: Writes, { id, orderdata, bill }: NewOrder) {
    writes.set(orderPath(id), withServerDate(orderdata));
    if (bill) writes.set(billPath(bill.id), { ...billOfNewOrder(bill, id, orderdata), createdDate: serverTime() });
  }

  async createWithJob(request: OrderRequest, shop: Shop, place: NonNullable<OrderRequest['delivery']>): Promise<PlacedOrder> {
    const { geohashForLocation } = await import('geofire-common');
    const { latitude, longitude, address, ordernote } = place;
    const position = { geohash: geohashForLocation([latitude, longitude], 9), geopoint: new GeoPoint(latitude, longitude) };
    return this.createOnce(request, deliveryJobOf(request, shop, { address, position, ordernote }));
  }
}
