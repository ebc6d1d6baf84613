/*
 * Takes the selected table from Check Out to payment or release. Checkout first adds unpaid orders
 * from before the day changed and asks whether the orders have reached the server, then rebuilds
 * the docket and chooses a path. Unsent orders stop it with a message. Because each wait gives
 * staff time to change the selection or the orders, state is read again afterwards. On return from
 * the pay page the docket is built anew, and an empty table is deselected.
 */
import { inject } from '@angular/core';
import { type Docket, docketOf, ordersOfDay } from '#pos/orders';
import { PayPage } from '#pos/payment/payatshop';
import { addDays, HOUR_MS, isSameTable, orderPath, toDate } from '#records';
import { tellFailure, tellIfQueued } from '#ui';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';
import type { ListChoice } from '../list/list-choice';
import type { Floor } from './floor';
import type { GuestTablets } from './guest-tablets';
import { tableOrders } from './rules/table-orders';

/** Guests who order nothing for so long have gone. */
const LONGEST_PAUSE_MS = 4 * HOUR_MS;

/** Check Out: the selected table's orders go to the pay page, or leave the table when all is paid and done. */
export class TableBill extends BoardPart {
  private readonly payPage = inject(PayPage);

  constructor(
    private readonly list: ListChoice,
    private readonly day: BoardDay,
    private readonly floor: Floor,
    private readonly tablets: GuestTablets,
  ) {
    super();
  }

  /** The shop keeps paid dockets on their table, and nothing else is left there. */
  private get awaitsRelease() {
    return !this.gv.autoRemovePaidDocketWhenDone && this.list.tableDocketsAllPaidAndDone;
  }

  /**
   * disableCheckout holds back only the payment of open dockets; a table that awaits release can
   * be checked out regardless.
   */
  get offersCheckout() {
    return (
      this.list.isTableSelected && (this.awaitsRelease || (this.list.tbldata.length > 0 && !this.floor.selectedGridItem?.disableCheckout))
    );
  }

  async checkout() {
    if (this.day.isLoading || !this.list.isTableSelected) return;
    // Kept as a number, so that the selection can be compared with it after the waits.
    const table = Number(this.list.selectedtable);
    const earlier = await this.screen.heldInView.latest('earlier orders', this.unpaidBeforeToday(table));
    const areSent = await this.day.hasReachedServer({ pending: this.list.tbldata[0]?.pending });
    // Staff may have tapped another table meanwhile, and its docket must not be replaced by this
    // one's.
    if (Number(this.list.selectedtable) !== table) return;
    // Comes before the branches, which read the list's state after this rebuild.
    this.list.rebuildTableDocket([...this.day.data, ...earlier]);
    if (!areSent) {
      const subHeader = 'One or more order are not uploaded on the server. Please reconeect internet and retry.';
      await this.screen.ask('checkout', () => this.messages.alert({ header: 'Pending order exist', subHeader, buttons: ['Ok'] }));
    } else if (this.awaitsRelease) await this.releaseTable(table);
    else if (this.list.tbldata.length) await this.openPayPage(table);
  }

  /** Guests who sit on while the day changes pay for the whole evening. */
  private async unpaidBeforeToday(table: number): Promise<Docket[]> {
    const { data, finalStart, isToday } = this.day;
    // The match nearest the end of the list is taken as the table's first order of the day, which
    // relies on the list running from newest to oldest.
    const first = toDate(data.findLast(({ detail }) => isSameTable(detail.tableno, table))?.orderinfo.orderdate);
    // If the day starts at 00:00, a first order at 01:00 gives 21:00 the evening before, so that
    // day is searched. A first order at 05:00 gives 01:00, which lies within today, and nothing is
    // read.
    const since = Number(first) - LONGEST_PAUSE_MS;
    if (!isToday || !first || since >= finalStart.getTime()) return [];
    const day = { start: addDays(finalStart, -1), end: finalStart };
    // A failed read counts as no earlier orders, and checkout goes on with today's.
    const orders = await this.db.list(ordersOfDay({ shopkey: this.shop.shopkey, day, ongoingOnly: true, table })).catch(() => []);
    // One order after that time, paid or not, shows that the guests stayed. Then all unpaid orders
    // found are returned, even those from earlier in the evening.
    const satOn = orders.some(({ data }) => Number(toDate(data.orderinfo.orderdate)) > since);
    return satOn ? orders.flatMap(({ id, data }) => (data.orderinfo.paid ? [] : docketOf(id, data))).reverse() : [];
  }

  private async releaseTable(table: number) {
    // Noted before the question, so that the answer covers just the orders staff were asked about.
    const asked = this.list.tableDocketsAPADOrderkeys;
    const question = { header: 'Checkout confirm', message: 'All customers checked out?', cancel: 'Not sure', ok: 'Yes' };
    if (!(await this.screen.ask('checkout', () => this.messages.confirm(question)))) return;

    // While the question stood, orders may have been moved away, or new guests may have ordered.
    const { settledKeys } = tableOrders(this.day.data, table);
    try {
      const outcome = await this.db.batch(writes => {
        // Only keys in both lists are written. If a and b were asked about, b has since moved away
        // and c has been settled, a alone leaves the table. Its old number stays in tablenowas.
        for (const key of settledKeys.filter(settled => asked.includes(settled)))
          writes.update(orderPath(key), { 'detail.tablenowas': table, 'detail.tableno': null, 'detail.processdone': true });
      });
      tellIfQueued(this.messages, outcome);
    } catch (error) {
      tellFailure(this.messages, 'The table was not cleared.', error);
    }
  }

  private async openPayPage(table: number) {
    const { tbldata, tableDocketsAPADOrderkeys } = this.list;
    // Reached only after the server check has passed, so the copies may drop the pending mark. The
    // dockets in the list keep theirs.
    const dockets = tbldata.map(docket => ({ ...docket, pending: false }));
    // Not awaited: the pay page opens without waiting for the tablet.
    if (this.shop.shopdata?.clienttablet_options?.checkoutLock) void this.tablets.lockTablet(table);
    await this.payPage.openCheckout({ dockets, tableDocketsAPADOrderkeys: [...tableDocketsAPADOrderkeys] });
  }

  /** Staff are back from whatever lay above the board, mostly from a payment. */
  backFromCheckout() {
    // Done even when no table is selected any more.
    void this.tablets.releaseTablets();
    if (!this.list.isTableSelected) return;
    // Uses the day's own orders, without the earlier ones that checkout had added.
    this.list.rebuildTableDocket(this.day.data);
    if (!this.list.tbldata.length) this.list.deselect();
  }
}
