import { inject, Injectable } from '@angular/core';
import { deviceKeys } from '#app';
import { Database, DeviceStorage, type StorageKey, StoredList } from '#platform';
import { askedPath, docIn, HOUR_MS, refundCheckPath } from '#records';
import type { Charge, TakenCharge } from '#records/tenders';
import type { PayPart } from '../payatshop/pay-part';

/** A terminal purchase that no stored or saved bill is known to hold yet. */
export interface OpenPurchase {
  /** The request's service id, or Tyro's reference. */
  id: string;
  shopkey: string;
  orderkeys: string[];
  /** Its order is paid before it is placed. */
  isPaidFirst: boolean;
  billKey: string;
  /** The sub-bill, counted from 0. */
  at: number;
  time: number;
  charge: Charge;
  /** Nobody but the terminal knows how it ended. */
  onTyro?: boolean;
  /** The payment whose money goes back. */
  refundOf?: string;
  /** Once it is approved. */
  payment?: TakenCharge;
}

const OPEN_PURCHASES = deviceKeys.openPurchases as StorageKey<OpenPurchase[]>;
const KEPT_MS = 12 * HOUR_MS;

/** What the device notes before a terminal gets to work for the bill in hand. */
export function purchaseFor({ sale, money, billRecord }: PayPart, id: string, charge: Charge): OpenPurchase {
  const { docket, billKey, splitselected } = sale;
  const order = { shopkey: docket.detail.shopkey, orderkeys: money.orders, isPaidFirst: billRecord.isNewOrder };
  return { id, ...order, billKey, at: splitselected - 1, time: Date.now(), charge };
}

/** Notes on the device, by which a till that went down in the middle of a payment finds its money again. */
@Injectable({ providedIn: 'root' })
export class OpenPurchases {
  private readonly db = inject(Database);
  private readonly noted = new StoredList(inject(DeviceStorage), OPEN_PURCHASES, ({ time }) => Date.now() - time < KEPT_MS);

  list() {
    return this.noted.read();
  }

  note(purchase: OpenPurchase) {
    return this.change(noted => [...noted.filter(({ id }) => id !== purchase.id), purchase]);
  }

  forget(isMeant: (purchase: OpenPurchase) => boolean) {
    return this.change(noted => noted.filter(purchase => !isMeant(purchase)));
  }

  /** On the server, for what only a terminal knows: the device's own notes go with the browser's data. */
  ask({ id, shopkey, orderkeys, charge, refundOf, time }: OpenPurchase) {
    const asked = { amount: charge.amount, orders: orderkeys, ...(refundOf && { refundOf }), at: new Date(time) };
    return this.db.set(docIn(askedPath(shopkey), id), asked);
  }

  /** No money has moved, or its payment is stored. */
  answered({ id, shopkey }: Pick<OpenPurchase, 'id' | 'shopkey'>) {
    const paths = [docIn(askedPath(shopkey), id), refundCheckPath(shopkey, id)];
    this.db
      .batch(writes => paths.forEach(path => writes.delete(path)))
      .catch(error => console.warn('Staff are sent to the terminal.', error));
  }

  /** A full disk must not stop a payment. */
  private async change(edit: (noted: OpenPurchase[]) => OpenPurchase[]) {
    await this.noted.change(edit).catch(error => console.warn('A card payment was not noted on the device.', error));
  }
}
