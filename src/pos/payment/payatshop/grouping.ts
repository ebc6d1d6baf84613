import { keepWatchingDoc, Turns } from '#platform';
import { isPaid, type Order, orderPath } from '#records';
import { holdsPayments, isSameOrder, isUnpaid, listsOf } from '#records/bills';
import { askOnce } from '#ui';
import { PayPart } from './pay-part';
import type { Rebuilding } from './rebuilding';
import type { Resuming } from './resuming';
import { type GroupNews, regrouped } from './rules/regrouped';

const PAID = { header: 'Already paid', message: 'This order has already been paid.' };
const CANCELLED = {
  header: 'Order cancelled',
  message: 'Another device has cancelled this order. If you have taken money for it, please give it back.',
};

const NEWS: Record<GroupNews, string> = {
  joined: 'This table was paid in part or discounted as a whole, so its other orders are on this bill too.',
  changed: 'This order was changed on another device. The bill has been brought up to date.',
};

const linesOf = ({ detail }: Order) => detail.item ?? [];

/** Which orders the bill is made of: those that were checked out, less what is paid or cancelled meanwhile, with others that have to join them. */
export class Grouping extends PayPart {
  private readonly turns = new Turns();

  constructor(
    private readonly rebuilding: Rebuilding,
    private readonly resuming: Resuming,
  ) {
    super();
  }

  /** Brings back what was saved for the orders, also for those that join them. What becomes of the orders meanwhile is not waited with. */
  load(): Promise<void> {
    this.follow();
    return this.turns.take('saved', async () => {
      // On a bad line, the rest takes long, and the bill would ask again for what was paid for these.
      if (this.money.candidates.length) await this.updateInTurn();
      do await this.resuming.load();
      while (await this.updateInTurn());
      this.follow();
    });
  }

  async catchUp() {
    if (await this.updateInTurn()) await this.load();
  }

  /** Settles once the bill has what was saved for its orders, and all that the page has heard of them. */
  async upToDate() {
    for (const work of ['saved', 'orders']) await this.turns.take(work, () => Promise.resolve());
  }

  private updateInTurn() {
    return this.turns.take('orders', () => this.update());
  }

  /**
   * Brings the bill up to date with its orders. One order of a table can be paid alone. Those that were paid in part, repriced or overpaid
   * together stay together, or one guest would get what another has paid.
   * Says whether what was saved has to be loaded again: others have joined it, or are known now.
   */
  private async update(): Promise<boolean> {
    const { money, sale, till } = this;
    const { orderkeyArr } = listsOf(sale.docket);
    const repriced = this.resuming.candidates;
    const { isTooMuch } = money;
    const paidTogether = isTooMuch ? money.all.flatMap(({ orders }) => orders) : money.candidates;
    const orderkeys = [...new Set([...orderkeyArr, ...paidTogether, ...repriced])];
    const orders = await this.held.latest('orders of the money', this.currentOrders(orderkeys));
    if (this.billRecord.isStored) return false;
    const own = orders.slice(0, orderkeyArr.length);
    const isOver = own.length > 0 && own.every(order => order && !isUnpaid(order));
    // A card payment or "Done" that has begun meanwhile may change all this. But no card should be charged for what is paid.
    if (!sale.isFree(isOver ? 'card' : undefined))
      return new Promise(resolve => sale.whenFree('orders of the money', () => resolve(this.update())));

    for (const orderkey of orderkeys) money.decided.add(orderkey);
    if (isOver) {
      void this.tellOver(own.some(order => isPaid(order!)) ? PAID : CANCELLED);
      return false;
    }
    const found = orderkeys.map((id, at) => ({ id, data: orders[at] }));
    const group = regrouped(sale.docket, found, isTooMuch);
    if (group?.news) till.presentToast(NEWS[group.news], 5000);
    if (group) this.rebuilding.catchUpWithOrders(group.orders);
    money.takeIn();
    if (group) sale.billChanged();
    return group?.news === 'joined' || repriced.length > 0 || (!isTooMuch && money.isTooMuch && this.update());
  }

  /** Another till may be paid for them, cancel them or change their lines while they are open here. */
  private follow() {
    const { db, held, sale } = this;
    const { orderkeyArr } = listsOf(sale.docket);
    for (const orderkey of orderkeyArr) {
      if (held.has(orderkey)) continue;
      let known: Order | undefined;
      const next = (order: Order | undefined) => {
        // The number of what was placed just now comes a moment later.
        if (order && orderkey === orderkeyArr.at(-1)) sale.docket.orderinfo.shortno = order.orderinfo.shortno;
        if (!order || (known && isUnpaid(order) && isSameOrder(linesOf(order), linesOf(known)))) return;
        known = order;
        if (!isUnpaid(order)) held.release(orderkey);
        sale.whenFree('orders changed', () => void this.catchUp(), isUnpaid(order) ? undefined : 'card');
      };
      held.open(orderkey, () => keepWatchingDoc(db, orderPath(orderkey), { next }));
    }
  }

  /** Money that is still on the page is not left behind, unless it `isBilled` as well. */
  async tellOver(notice = PAID, isBilled = false) {
    const { sale } = this;
    const isRead = await askOnce(this.held, 'outdated', () => this.messages.alert(notice));
    const leave = () => {
      if (isBilled || !holdsPayments(sale.splitbill)) void sale.leave();
    };
    // A card may have been charged by then.
    if (isRead) sale.whenFree('order over', leave);
  }
}
