import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, Held, keepWatchingDoc, Shell } from '#platform';
import type { CardActions } from '#pos/board';
import { type CardAction, type CardSetting, ListEndDirective, PackedDirective } from '#pos/board/orderrecords/docket';
import { type Docket, docketOf } from '#pos/orders';
import {
  isOwner,
  isVoided,
  type Order,
  orderPath,
  ordersPath,
  OrderState,
  ordersWantedOn,
  type Query,
  type Shop,
  voidedShopkey,
} from '#records';
import { Dialogs, type Inputs, Messages, TableMatchPipe, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';
import { HistoryCardComponent } from './history-card.component';
import { hasMovedOutOf, ofDay, type Selection, totalsOf } from './history-rules';

/** How many cards the list starts with, and how many it adds at its end. */
const PAGE_SIZE = 30;
const ORDER_TYPES: Selection[] = ['pickup', 'dinein', 'delivery'];
const nextPayFilter = { '': 'paid', paid: 'app-paid', 'app-paid': 'unpaid', unpaid: '' } as const;

type Filters = Pick<DockethistoryPage, 'paidfilter' | 'filteredState' | 'filterRefunded' | 'etcfilter'>;

/** The dockets of one business day, of a table, an order type or the whole shop. It reads them once; the board acts on them. */
@Component({
  selector: 'app-dockethistory',
  imports: [UiModule, HistoryCardComponent, ListEndDirective, PackedDirective],
  templateUrl: './dockethistory.page.html',
  styleUrl: './dockethistory.page.scss',
})
export class DockethistoryPage implements OnInit {
  declare readonly opensWith: Inputs<
    DockethistoryPage,
    'parent' | 'shopkey' | 'start' | 'end',
    'selectedtable' | 'selectedtableName' | 'market' | 'shopdata' | 'printStatus'
  >;
  declare readonly closesWith: undefined;

  parent!: CardActions;
  shopkey!: string;
  start!: Date;
  end!: Date;
  selectedtable: Selection;
  selectedtableName?: string | null;
  market = false;
  shopdata?: Shop;
  printStatus = false;

  loading = false;
  hasFailed = false;
  /** All that were read, newest first; those of the selection; those that the chips leave; and those that are listed. */
  data: Docket[] = [];
  orders: Docket[] = [];
  filtered: Docket[] = [];
  listed: Docket[] = [];
  loadCount = PAGE_SIZE;
  totalamount = 0;
  totalrefund = 0;
  setting!: CardSetting;

  paidfilter: keyof typeof nextPayFilter = '';
  filteredState: '' | '0' | '-1' = '';
  filterRefunded = false;
  etcfilter: '' | 'removed' = '';
  /** The order numbers of the one bill that the list is limited to. */
  payArr: string[] = [];
  /** Dockets that were on the table earlier count too. */
  incMovedOut = true;
  hasMovedOut = false;
  protected readonly payLabels = { '': 'Paid', paid: 'Paid', 'app-paid': 'App-Paid', unpaid: 'UnPaid' };

  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly shell = inject(Shell);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  private readonly tableMatch = inject(TableMatchPipe);
  private readonly held = new Held(inject(DestroyRef));

  ngOnInit() {
    const { market, printStatus, shopdata, gv } = this;
    const plain = { POSTYPE: false, options: null, split: false, oneBill: false, showOngoingorder: false } as const;
    this.setting = { ...plain, market, printStatus, hidePrintButton: !!shopdata?.hidePrintButton, user: gv.user };
    void this.getdata();
  }

  get subtitle() {
    const { selectedtable, selectedtableName } = this;
    return selectedtable === 'all' ? 'All' : selectedtableName || (selectedtable ? `Table. ${selectedtable}` : '');
  }

  get isFiltered() {
    return !!(this.paidfilter || this.filteredState || this.filterRefunded || this.etcfilter || this.payArr.length);
  }

  get count() {
    const { filtered, orders, data } = this;
    const byPayOrState = this.paidfilter || this.filteredState;
    if (this.selectedtable !== 'all') return `${filtered.length} / ${(byPayOrState ? orders : data).length}`;
    return byPayOrState || this.filterRefunded ? `${filtered.length} / ${data.length}` : `${filtered.length}`;
  }

  get showsTotals() {
    return !!this.totalamount && (!!this.gv.user?.admin || isOwner(this.gv.user?.shopowner));
  }

  async getdata() {
    this.loading = true;
    this.hasFailed = false;
    try {
      const { start, end, shopdata = {} } = this;
      const shopkeys = [this.shopkey, voidedShopkey(this.shopkey)];
      const placed: Query<Order> = {
        collection: ordersPath,
        where: [
          ['detail.shopkey', 'in', shopkeys],
          ['orderinfo.orderdate', '>', start],
          ['orderinfo.orderdate', '<', end],
        ],
        orderBy: ['orderinfo.orderdate'],
      };
      const placedEarlier = shopkeys.map(shopkey => ordersWantedOn(shopkey, { start, end }, shopdata));
      const found = await Promise.all([placed, ...placedEarlier].map(query => this.db.currentList(query)));
      this.data = ofDay(found.flat(), { start, end }, shopdata);
      this.refresh();
    } catch (error) {
      console.warn('The docket history did not load.', error);
      this.hasFailed = true;
    }
    this.loading = false;
  }

  getTotalAmount() {
    Object.assign(this, totalsOf(this.filtered));
  }

  loadMore() {
    this.loadCount += PAGE_SIZE;
  }

  // The chips

  /** Turns off every filter but those given. */
  selectFilter(on: Partial<Filters> = {}) {
    Object.assign(this, { paidfilter: '', filteredState: '', filterRefunded: false, etcfilter: '', ...on } satisfies Filters);
    this.togglePayArr();
  }

  selectPayFilter() {
    this.selectFilter({ paidfilter: nextPayFilter[this.paidfilter] });
  }

  selectDoneFilter(kind: 'done' | 'cancelled') {
    if (kind === 'done') this.selectFilter(this.filteredState === '0' ? {} : { filteredState: '0' });
    else this.selectFilter(this.etcfilter ? {} : this.filteredState === '-1' ? { etcfilter: 'removed' } : { filteredState: '-1' });
  }

  selectRefundFilter() {
    this.selectFilter({ filterRefunded: !this.filterRefunded });
  }

  togglePayArr(ordernumbers: string[] = []) {
    this.payArr = this.payArr.length ? [] : ordernumbers;
    this.refresh();
  }

  toggleMovedOut() {
    this.incMovedOut = !this.incMovedOut;
    this.refresh();
  }

  // A card's controls

  act(order: Docket, action: CardAction) {
    switch (action[0]) {
      case 'toggleBill':
        return this.togglePayArr(order.orderinfo.ordernoArr ?? []);
      case 'tooltipToggle':
        return this.tooltipToggle(order);
      case 'contactTo':
        return this.contactTo(action[1]);
      case 'checkCancelLock':
        return this.cancelRefund(order);
      case 'markAsPaid':
        return this.markAsPaid(order);
      case 'showpaydata':
        return this.showpaydata(order);
      case 'singlepay':
        return this.singlepay(order);
      default:
        return this.parent.actOn(order, action);
    }
  }

  tooltipToggle({ orderkey, tooltipon }: Docket) {
    this.data = this.data.map(docket =>
      docket.orderkey === orderkey || docket.tooltipon ? { ...docket, tooltipon: docket.orderkey === orderkey && !tooltipon } : docket,
    );
    this.refresh();
  }

  contactTo(contact: string) {
    return this.parent.contacts.contactTo(contact, (_, text) => this.calltodriver(contact, text));
  }

  calltodriver(contact: string, text: boolean) {
    return contact && !this.shell.native ? this.parent.contacts.copyNumber(contact) : this.parent.contacts.calltodriver(contact, text);
  }

  async cancelRefund(order: Docket) {
    const current = await this.readAgain(order);
    if (!current) return;
    this.follow(current);
    await this.parent.cancelling.checkCancelLock('all', current);
  }

  markAsPaid(order: Docket) {
    this.follow(order);
    this.parent.actOn(order, ['markAsPaid']);
  }

  async showpaydata(order: Docket) {
    await this.close();
    this.parent.actOn(order, ['showpaydata']);
  }

  async singlepay(order: Docket) {
    const current = await this.readAgain(order);
    if (!current) return;
    const { orderinfo, detail, activeitem } = current;
    if (orderinfo.paid) return void this.messages.toast('This order has been paid.');
    if (!activeitem || detail.state === OrderState.cancelled || isVoided(detail.shopkey))
      return void this.messages.toast('This order has been cancelled.');
    await this.close();
    this.parent.actOn(current, ['singlepay']);
  }

  close() {
    return this.dialogs.close(this, undefined);
  }

  /** Money must not move by what the list has shown since it opened. */
  private async readAgain({ orderkey }: Docket) {
    try {
      const stored = await this.held.latest('reading', this.db.current(orderPath(orderkey)));
      if (stored) return this.take(orderkey, stored);
      this.messages.toast('This order does not exist any more.');
    } catch (error) {
      tellFailure(this.messages, 'The order could not be read.', error);
    }
    return undefined;
  }

  private follow({ orderkey }: Docket) {
    this.held.open('followed', () => keepWatchingDoc(this.db, orderPath(orderkey), { next: data => data && this.take(orderkey, data) }));
  }

  private take(orderkey: string, stored: Order) {
    const current = docketOf(orderkey, stored);
    this.data = this.data.map(docket => (docket.orderkey === orderkey ? current : docket));
    this.refresh();
    return current;
  }

  private refresh() {
    const { selectedtable, tableMatch } = this;
    const tableFields = this.incMovedOut ? 'detail.tableno,detail.tablenowas' : 'detail.tableno';
    this.orders = tableMatch.transform(this.data, ORDER_TYPES.includes(selectedtable) ? 'orderinfo.pickup' : tableFields, selectedtable);
    this.hasMovedOut ||= this.orders.some(docket => hasMovedOutOf(docket, selectedtable));
    this.filtered = this.leftByChips();
    this.listed = this.payArr.length ? tableMatch.transform(this.orders, 'orderinfo.ordernoArr', this.payArr) : this.filtered;
    this.getTotalAmount();
  }

  private leftByChips() {
    const { orders, tableMatch } = this;
    if (this.paidfilter) return tableMatch.transform(orders, 'paidstatus', this.paidfilter);
    if (this.filteredState) return tableMatch.transform(orders, 'detail.state', this.filteredState);
    if (this.filterRefunded) return tableMatch.transform(orders, 'orderinfo.refundamount', true);
    return this.etcfilter ? orders.filter(({ detail }) => isVoided(detail.shopkey)) : orders;
  }
}
