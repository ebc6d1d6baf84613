import { keepWatchingDoc } from '#platform';
import { isPaid, type Order, orderPath } from '#records';
import { holdsPayments, isSameOrder, isUnpaid, listsOf, overpaidOn } from '#records/bills';
import { askOnce } from '#ui';
import { PayPart } from './pay-part';
import type { Rebuilding } from './rebuilding';

const PAID = { header: 'Already paid', message: 'This order has already been paid.' };
const CANCELLED = {
  header: 'Order cancelled',
  message: 'Another device has cancelled this order. If you have taken money for it, please give it back.',
};

const linesOf = ({ detail }: Order) => detail.item ?? [];

/** Which orders the bill is made of, where money was taken for several of them at once. */
export class Grouping extends PayPart {
  constructor(private readonly rebuilding: Rebuilding) {
    super();
  }

  /**
   * One order of a table can be paid alone, unless more was taken for all of them than it costs, or another till `isPaid` for several just now:
   * that may be another guest's part. Says whether others have joined it.
   */
  async addOthers(isPaid = this.sale.splitbill.some(overpaidOn)): Promise<boolean> {
    return isPaid && this.show([...new Set(this.payments.all.flatMap(({ orders }) => orders))]);
  }

  /** Another till may have been paid for some of them, or for all before the board has heard of it. */
  async dropPaid() {
    await this.show(listsOf(this.sale.docket).orderkeyArr);
  }

  /** Another till may be paid for them, cancel them or change their lines while they are open here. */
  follow() {
    const { db, held, sale } = this;
    for (const orderkey of listsOf(sale.docket).orderkeyArr) {
      let known: Order | undefined;
      const next = (order: Order | undefined) => {
        if (!order || (known && isUnpaid(order) && isSameOrder(linesOf(order), linesOf(known)))) return;
        known = order;
        if (!isUnpaid(order)) held.release(orderkey);
        sale.whenFree('orders changed', () => void this.dropPaid());
      };
      held.open(orderkey, () => keepWatchingDoc(db, orderPath(orderkey), { next }));
    }
  }

  /** Money that is still on the page is not left behind, unless it `isBilled` as well. */
  async tellOver(notice = PAID, isBilled = false) {
    const isRead = await askOnce(this.held, 'outdated', () => this.messages.alert(notice));
    if (isRead && (isBilled || !holdsPayments(this.sale.splitbill))) await this.sale.leave();
  }

  private async show(orderkeys: string[]) {
    const { sale } = this;
    const found = await this.held.latest('orders of the money', this.currentOrders(orderkeys));
    const open = found.flatMap((data, at) => (isUnpaid(data) ? [{ id: orderkeys[at], data }] : []));
    if (sale.onCheckout || this.billRecord.isStored) return false;
    if (found.length && found.every(order => order && !isUnpaid(order)))
      void this.tellOver(found.some(order => isPaid(order!)) ? PAID : CANCELLED);
    const { orderkeyArr } = listsOf(sale.docket);
    const areShown = open.length === orderkeyArr.length && open.every(({ id }) => orderkeyArr.includes(id));
    const lines = open.flatMap(({ data }) => linesOf(data));
    const isChanged = areShown && !isSameOrder(lines, sale.docket.detail.item);
    if (!open.length || (areShown && !isChanged) || found.includes(undefined)) return false;
    if (isChanged) this.till.presentToast('This order was changed on another device. The bill has been brought up to date.', 5000);
    this.rebuilding.catchUpWithOrders(open);
    this.payments.takeIn();
    sale.checkpaid();
    return true;
  }
}
