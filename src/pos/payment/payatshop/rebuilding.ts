import type { Doc } from '#platform';
import { docketOf, tableBillDocket } from '#pos/orders';
import { deepCopy, type Order, type OrderInfo, type PaidEntry, type SubBill } from '#records';
import { withPaidCheck } from '#records/bills';
import {
  asOrdered,
  type EarlierBill,
  newSubBill,
  paymentsOf,
  restoredBill,
  restoredLines,
  tenderedBeyond,
  withPaymentsOf,
} from '#records/tenders';
import { withChangeDue } from './rules/cash';
import { nameOf } from './rules/merge';
import { haveSameParts } from './rules/split';
import type { Sale } from './sale';
import type { Splitting } from './splitting';
import type { Till } from './till';

/** Makes the bill in work anew: of its orders as they are now, and of what was saved or stored earlier. */
export class Rebuilding {
  constructor(
    private readonly sale: Sale,
    private readonly till: Till,
    private readonly splitting: Splitting,
  ) {}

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

  /** Puts an earlier bill in place of the one in work, and onto it the tenders here that are not among the `known`. */
  takeUp(earlier: EarlierBill, known: SubBill[]) {
    const { sale } = this;
    // A payment may have been brought back both here and there, and refunded there. Only a tip that was typed in has nothing to be known by.
    const names = paymentsOf(earlier.bills).map(nameOf);
    const isThere = (entry: PaidEntry) => (entry.payResponse || !entry.tip) && names.includes(nameOf(entry));
    const { splitbill: before, splitselected } = sale;
    const onBoth = before.map(bill => ({ ...bill, paid: bill.paid?.filter(isThere) }));
    const tendered = tenderedBeyond([...known, ...onBoth], before);
    this.rebuild(earlier);
    sale.keptBill = sale.splitbill;
    const isSplitAsBefore = haveSameParts(before, sale.splitbill);
    const open = Math.max(
      sale.splitbill.findIndex(bill => !bill.paydone),
      0,
    );
    for (const [at, part] of sale.splitbill.entries()) {
      const own = isSplitAsBefore ? [tendered[at]] : at === open ? tendered : [];
      if (!paymentsOf(own).length) continue;
      const bill = withPaidCheck(withPaymentsOf(own, part));
      const due = withChangeDue(bill);
      sale.setBill(at, due);
      if (due !== bill) this.till.opencashdrawer();
    }
    // Cash that is being entered stays: emptied under the cashier's hand, "Pay Cash" would book the exact amount and show no change. So does
    // the guest who is paying, also when another till was paid for that part: it would be booked on the next guest's.
    sale.leaveModes();
    sale.splitselected = isSplitAsBefore ? splitselected : open + 1;
    sale.updateCustomserScreen();
  }

  /** A discount or split that was made here and not stored has gone. */
  askToRepeat() {
    this.till.presentToast('Another device has changed this bill. Please make your last discount or split again.', 5000);
  }
}
