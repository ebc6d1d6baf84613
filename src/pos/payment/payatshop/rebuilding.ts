import type { Doc } from '#platform';
import { docketOf, tableBillDocket } from '#pos/orders';
import { deepCopy, type Order, type OrderInfo } from '#records';
import { asOrdered, type EarlierBill, newSubBill, restoredBill, restoredLines } from '#records/tenders';
import type { Splitting } from './splitting';
import { PayPart } from './pay-part';

/** Makes the bill in work anew: of its orders as they are now, and of what was saved or stored earlier. */
export class Rebuilding extends PayPart {
  constructor(private readonly splitting: Splitting) {
    super();
  }

  /** Takes back what the counter did to the docket, and gives a bill of it that nobody has worked on. */
  billAsOrdered() {
    const { docket, exemptions } = this.sale;
    docket.detail.item = asOrdered(docket.detail.item);
    return newSubBill(docket.detail.item, docket.orderinfo.surcharge, exemptions);
  }

  /** Its orders have changed. What was tendered stays on the bill. */
  catchUpWithOrders(orders: Doc<Order>[]) {
    const { sale } = this;
    const { orderinfo, detail } = sale.docket;
    this.renewDocket(orders);
    this.takeRefunds(orderinfo);
    this.rebuild({ lines: detail.item, bills: sale.splitbill });
    this.splitting.switchBill(0);
  }

  /** Makes the docket of its orders as they are now, oldest first. */
  renewDocket(orders: Doc<Order>[]) {
    const { orderkeyArr, indexArr } = this.sale.docket;
    const indexOf = (id: string) => indexArr?.[orderkeyArr?.indexOf(id) ?? 0];
    this.sale.tbldata = [tableBillDocket(orders.map(({ id, data }) => docketOf(id, data, indexOf(id))).reverse(), new Date())];
  }

  /** A docket that was made anew of its orders may lack them. */
  takeRefunds({ refundcount, refundamount, refunded, refundreason }: OrderInfo) {
    if (refundcount !== undefined) Object.assign(this.sale.docket.orderinfo, { refundcount, refundamount, refunded, refundreason });
  }

  /** Fits the sub-bills to the lines that the docket has now. */
  private rebuild(earlier: EarlierBill) {
    const { sale } = this;
    const ordered = deepCopy(sale.docket);
    sale.docket.detail.item = restoredLines(earlier, ordered);
    sale.splitbill = restoredBill(earlier, ordered, sale.exemptions);
    sale.splitselected = 1;
  }

  /** A discount or split that was made here and not stored has gone. */
  askToRepeat() {
    this.till.presentToast('Another device has changed this bill. Please make your last discount or split again.', 5000);
  }
}
