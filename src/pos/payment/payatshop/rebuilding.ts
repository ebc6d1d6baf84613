import type { Doc } from '#platform';
import { docketOf, tableBillDocket } from '#pos/orders';
import { deepCopy, type Order } from '#records';
import { asOrdered, haveSamePrices, newSubBill, restoredBill, restoredLines } from '#records/tenders';
import { PayPart } from './pay-part';
import type { Splitting } from './splitting';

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

  /** Its orders have changed, or others belong to it, oldest first. What was tendered stays on the bill. */
  catchUpWithOrders(orders: Doc<Order>[]) {
    const { sale } = this;
    const { orderkeyArr, indexArr, detail } = sale.docket;
    const isKept = haveSamePrices(sale.splitbill, sale.keptBill);
    const indexOf = (id: string) => indexArr?.[orderkeyArr?.indexOf(id) ?? 0];
    sale.tbldata = [tableBillDocket(orders.map(({ id, data }) => docketOf(id, data, indexOf(id))).reverse(), new Date())];
    const earlier = { lines: detail.item, bills: sale.splitbill };
    const ordered = deepCopy(sale.docket);
    sale.docket.detail.item = restoredLines(earlier, ordered);
    sale.splitbill = restoredBill(earlier, ordered, sale.exemptions);
    // Staff have done nothing that would have to be saved.
    if (isKept) sale.keptBill = sale.splitbill;
    sale.noteRefunds();
    this.splitting.switchBill(0);
  }

  /** A discount or split that was made here and not stored has gone. */
  askToRepeat() {
    this.till.presentToast('Another device has changed this bill. Please make your last discount or split again.', 5000);
  }
}
