import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, type Held } from '#platform';
import { moneyText, orderPath, sumOf } from '#records';
import { paidOn } from '#records/bills';
import { askOnce, Messages } from '#ui';
import { PayPage } from './payatshop/pay-page';
import { SavedBills } from './saved-bills';

/** Orders that have been paid for, and that were not placed because the app ended first. */
@Injectable({ providedIn: 'root' })
export class UnplacedOrders {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly savedBills = inject(SavedBills);
  private readonly messages = inject(Messages);
  private readonly payPage = inject(PayPage);

  /** Leads back to the pay page of the latest one. */
  async offer(held: Held, shopkey: string) {
    // Order entry has come back with its cart, and its next "Checkout" finds the payment.
    if (this.gv.addorderModal) return;
    for (const { unplaced, tbldata, bill } of (await this.savedBills.onDevice(shopkey)).toReversed()) {
      if (!unplaced) continue;
      const [docket] = tbldata;
      if (await this.db.current(orderPath(unplaced.orderkey)).catch(() => undefined)) {
        await this.savedBills.dropOf(docket);
        continue;
      }
      const question = {
        header: 'Order not completed',
        message: `${moneyText(sumOf(bill, paidOn))} was paid for order #${docket.orderinfo.orderno}, but the order has not been placed.`,
        cancel: 'Later',
        ok: 'Open payment',
      };
      if (!(await askOnce(held, 'unplaced order', () => this.messages.confirm(question)))) return;
      return void this.payPage.openCheckout({ newOrder: docket, directCheckout: true });
    }
  }
}
