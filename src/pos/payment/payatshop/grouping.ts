import { keepWatchingDoc } from '#platform';
import { isPaid, isSameTable, type Order, orderPath } from '#records';
import { holdsPayments, isSameOrder, isUnpaid, listsOf, overpaidOn } from '#records/bills';
import { askOnce } from '#ui';
import { PayPart } from './pay-part';
import type { Rebuilding } from './rebuilding';
import type { Resuming } from './resuming';

const PAID = { header: 'Already paid', message: 'This order has already been paid.' };
const CANCELLED = {
  header: 'Order cancelled',
  message: 'Another device has cancelled this order. If you have taken money for it, please give it back.',
};

const linesOf = ({ detail }: Order) => detail.item ?? [];

/** Which orders the bill is made of, where money was taken for several of them at once. */
export class Grouping extends PayPart {
  private isFollowing = false;

  constructor(
    private readonly rebuilding: Rebuilding,
    private readonly resuming: Resuming,
  ) {
    super();
  }

  /**
   * One order of a table can be paid alone, unless it has been paid in part or repriced together with others there: it would get off what another
   * guest has paid for their dishes. Nor when more was taken for all of them than it costs. Says whether others have joined it.
   */
  async addOthers(): Promise<boolean> {
    const { payments, resuming, sale } = this;
    const others = [...payments.others, ...resuming.repriced];
    const haveJoined = await this.showWith(await this.atTable(others));
    if (haveJoined)
      this.till.presentToast('This table was paid in part or discounted as a whole, so its other orders are on this bill too.', 5000);
    for (const orderkey of others) payments.apart.add(orderkey);
    if (others.length) payments.takeIn();
    const isTooMuch = sale.splitbill.some(overpaidOn);
    return haveJoined || (isTooMuch && this.showWith(payments.all.flatMap(({ orders }) => orders)));
  }

  /** Another till has been paid or has given money back. With `orders`, some of these may have been paid or changed too. */
  async catchUp(orders: boolean) {
    if (!this.isFollowing) return;
    if (orders) await this.dropPaid();
    if (!this.payments.others.length || !(await this.addOthers())) return;
    await this.resuming.load();
    this.follow();
  }

  /** Those that are still open at the bill's own table. The board follows most of them. */
  private async atTable(orderkeys: string[]) {
    const read = (orderkey: string) => this.db.cached(orderPath(orderkey)).catch(() => this.db.current(orderPath(orderkey)));
    const orders = await Promise.all(orderkeys.map(orderkey => read(orderkey).catch(() => undefined)));
    const { tableno } = this.sale.docket.detail;
    return orderkeys.filter((_, at) => isUnpaid(orders[at]) && isSameTable(orders[at].detail.tableno, tableno));
  }

  private async showWith(others: string[]) {
    const { orderkeyArr } = listsOf(this.sale.docket);
    const orderkeys = [...new Set([...orderkeyArr, ...others])];
    return orderkeys.length > orderkeyArr.length && this.show(orderkeys);
  }

  /** Another till may have been paid for some of them, or for all before the board has heard of it. */
  async dropPaid() {
    await this.show(listsOf(this.sale.docket).orderkeyArr);
  }

  /** Another till may be paid for them, cancel them or change their lines while they are open here. */
  follow() {
    const { db, held, sale } = this;
    this.isFollowing = true;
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
    // What was taken for them too counts for the rest.
    for (const [at, order] of found.entries()) if (order && !isUnpaid(order)) this.payments.apart.add(orderkeys[at]);
    const { orderkeyArr } = listsOf(sale.docket);
    const own = found.filter((_, at) => orderkeyArr.includes(orderkeys[at]));
    if (own.length && own.every(order => order && !isUnpaid(order))) {
      void this.tellOver(own.some(order => isPaid(order!)) ? PAID : CANCELLED);
      return false;
    }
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
