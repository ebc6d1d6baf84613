import { inject } from '@angular/core';
import { type Docket, tableBillDocket } from '#pos/orders';
import { type BillDocket, OrderState, type PosType, type PseudoTable } from '#records';
import { TableMatchPipe } from '#ui';
import type { BoardAlarm } from '../alerts/alarm';
import { boardKeys, type DocketType } from '../board-keys';
import { BoardPart } from '../board-part';
import { tableOrders } from '../floor/rules/table-orders';
import type { SplitView } from '../floor/split-view';

/** How many cards the list starts with, and how many it adds at its end. */
export const PAGE_SIZE = 12;

const views: DocketType[] = ['docketsview', 'combinedview', 'simpleview'];

export const stateTabs = {
  neworder: { label: 'New Order', states: '1,9', state: OrderState.new, icon: 'notifications' },
  preparing: { label: 'Preparing', states: '2', state: OrderState.preparing, icon: 'flame' },
  ready: { label: 'Ready', states: '3', state: OrderState.ready, icon: 'bag-check' },
  done: { label: 'Done', states: '0,-1', state: OrderState.done, icon: 'checkmark-done' },
};

export type StateTab = keyof typeof stateTabs;

/** Which dockets the list shows: those of a tab, a table, an order type or a bill. A selected table's unpaid orders are one docket too. */
export class ListChoice extends BoardPart {
  private readonly tableMatch = inject(TableMatchPipe);

  /** A comma list of states; every state when empty. */
  selectedstate: string | null = '1,9';
  selectedtable: number | PseudoTable | '' | null = null;
  selectedtableName: string | null = '';
  /** Set while `selectedtable` is one of the four order-type cells. */
  filterType: PseudoTable | null = null;
  /** The order numbers of the one bill that the list is limited to. */
  payArr: string[] = [];
  dockettype: DocketType = 'docketsview';
  loadCount = PAGE_SIZE;
  donefilterMore = false;
  paidfilter: 'paid' | 'unpaid' | null = null;
  /** `selectedstate` before a chip of the done filter, and before an order-type cell, was tapped. */
  saveSelectedstate: string | null = null;
  saveSelState: string | null = '';
  /** The selected table's unpaid orders as one docket; empty when it has none. */
  tbldata: BillDocket[] = [];
  tableDocketsAllPaidAndDone = false;
  /** Its orders that are paid and done. */
  tableDocketsAPADOrderkeys: string[] = [];
  private shopType?: PosType | false;

  constructor(
    readonly split: SplitView,
    private readonly alarm: BoardAlarm,
  ) {
    super();
  }

  /** A real table, not an order-type cell. */
  get isTableSelected() {
    return !!this.selectedtable && !this.filterType;
  }

  /** The chips for finished orders, and the other ways to see them. */
  get hasFilterBar() {
    const showsDone = !this.selectedtable && ['0', '-1', '0,-1'].includes(this.selectedstate ?? '');
    return this.shop.POSTYPE === 'table' && (!!this.filterType || showsDone);
  }

  loadMore() {
    this.loadCount += PAGE_SIZE;
  }

  setPayArr(ordernumbers: string[]) {
    this.payArr = ordernumbers;
  }

  /** A shop without a floor has no table to select, and begins with all states. */
  takeShopType() {
    const { POSTYPE } = this.shop;
    if (POSTYPE !== 'table' && POSTYPE !== this.shopType) {
      this.selectedstate = this.selectedtable = this.filterType = null;
      this.selectedtableName = '';
    }
    this.shopType = POSTYPE;
  }

  clearSelected() {
    this.selectedtable = '';
    this.tableDocketsAllPaidAndDone = false;
    this.tableDocketsAPADOrderkeys = [];
    this.filterType = null;
    this.selectedstate ||= this.saveSelState;
  }

  /** The list starts afresh for another table or cell: its first cards, no bill's limit, no done filter. */
  resetList() {
    this.loadCount = PAGE_SIZE;
    this.payArr = [];
    if (this.donefilterMore) {
      this.donefilterMore = false;
      this.selectedstate = this.saveSelectedstate ?? this.selectedstate;
      this.saveSelectedstate = null;
    }
    this.screen.contentResetScroll();
  }

  private showStates(tab: StateTab, states: string) {
    this.loadCount = PAGE_SIZE;
    // A bill's limit goes before every tab, which would then seem dead.
    this.payArr = [];
    this.saveSelectedstate = null;
    this.selectedtableName = '';
    this.clearSelected();
    this.selectedstate = states;
    if (tab === 'neworder') this.alarm.newOrdersSeen();
  }

  POSONtabClick(tab: StateTab) {
    const { states } = stateTabs[tab];
    const isSecondTap = this.selectedstate === states;
    this.showStates(tab, states);
    if (isSecondTap && this.shop.POSTYPE === 'table' && !this.split.splitview) this.screen.scrollToReceipts();
    else this.screen.scrollToFirstDocket();
  }

  prepayPOStabclick(tab: StateTab) {
    const { states } = stateTabs[tab];
    this.showStates(tab, this.selectedstate === states ? '' : states);
    this.screen.scrollToFirstDocket();
  }

  selectDoneFilter(kind: 'done' | 'cancelled') {
    const states = kind === 'done' ? '0' : '-1';
    this.paidfilter = null;
    this.saveSelectedstate ??= this.selectedstate;
    this.selectedstate = this.selectedstate === states ? stateTabs.done.states : states;
  }

  selectPayFilter() {
    this.selectedstate = stateTabs.done.states;
    this.paidfilter = this.paidfilter === 'unpaid' ? null : this.paidfilter ? 'unpaid' : 'paid';
  }

  toggleDoneFilter() {
    this.donefilterMore = !this.donefilterMore;
    if (this.donefilterMore) return;
    this.paidfilter = null;
    this.showStates('done', stateTabs.done.states);
  }

  /** The dockets of one bill, one order type, one table or some states: the first of these that is chosen. */
  listedDockets(data: Docket[]) {
    const { tableMatch, payArr, filterType, selectedtable, selectedstate } = this;
    if (payArr.length) return tableMatch.transform(data, 'orderinfo.ordernoArr', payArr);
    if (filterType) return tableMatch.transform(data, 'orderinfo.pickup', filterType);
    if (selectedtable) return tableMatch.transform(data, 'detail.tableno', selectedtable);
    const listed = new Set(tableMatch.transform(data, 'detail.state', selectedstate));
    // An order without a state would otherwise be on no tab at all.
    return data.filter(docket => listed.has(docket) || (docket.detail.state == null && selectedstate === stateTabs.neworder.states));
  }

  deselect() {
    this.clearSelected();
    this.selectedtableName = '';
    this.tbldata = [];
    this.gv.selectedtable = null;
  }

  rebuildTableDocket(data: Docket[]) {
    const { unpaid, settledKeys, isSettled } = tableOrders(data, this.selectedtable);
    this.tbldata = unpaid.length ? [tableBillDocket(unpaid, new Date())] : [];
    this.tableDocketsAPADOrderkeys = settledKeys;
    this.tableDocketsAllPaidAndDone = isSettled;
  }

  /** How the selected table's dockets are shown; without a view, the next one. */
  totalTableSeg(view = views[(views.indexOf(this.dockettype) + 1) % views.length]) {
    this.dockettype = view;
    this.screen.contentResetScroll();
    this.storage.save(boardKeys.dockettype, view);
  }
}
