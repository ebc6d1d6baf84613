import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { ManagementLock } from '#app/management-lock';
import { addorderModal, bringBack, entryKeys, type Errand } from '#pos/entry';
import type { Docket } from '#pos/orders';
import { countsGuestsByTable, type OrderType, orderTypeNames, orderTypeOf, tableNickname, tableNumber } from '#records';
import { orderingCell } from '#records/layout';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';
import type { Floor } from '../floor/floor';
import type { SplitView } from '../floor/split-view';
import { type ListChoice, PAGE_SIZE } from '../list/list-choice';
import type { TableTimers } from '../tables/table-timers';

/** Opens order entry, for a new order or one that exists. That reads shop, floor, day and timers from here. */
export class OrderEntry extends BoardPart {
  private readonly router = inject(Router);
  private readonly lock = new ManagementLock(this.screen.heldInView);

  constructor(
    private readonly split: SplitView,
    private readonly list: ListChoice,
    readonly day: BoardDay,
    readonly floor: Floor,
    readonly timers: TableTimers,
  ) {
    super();
  }

  private selectedType() {
    const { selectedtable } = this.list;
    return selectedtable && selectedtable in orderTypeNames ? (selectedtable as OrderType) : undefined;
  }

  /** `type` is for a shop that has no floor to select it on. */
  async addOrder(type = this.selectedType()) {
    const selected = this.floor.selectedGridItem;
    const cell = selected && orderingCell(this.floor.gridTables, selected);
    const tableno = tableNumber(cell?.tblno);
    const errand: Errand = {
      pickup: type ?? orderTypeOf(cell?.ordertype || 'dinein'),
      tableno,
      selectedtableName: tableno !== null ? tableNickname(cell?.name) : type ? this.list.selectedtableName : null,
      pax: this.guestsAt(tableno),
      splitview: this.split.splitview,
    };
    this.screen.newordernoti_blocker = true;
    const { data, aborted } = await this.launch(errand);
    if (aborted === 'duplicate') return;
    // The pay page may lie above the board by now.
    this.screen.newordernoti_blocker = this.router.url.includes('/payatshop');

    const { lastValue } = this.timers.tableTimerOptions;
    if (data?.timerStart && lastValue) await this.timers.setTableTimer(lastValue, data.tableno ?? null);
  }

  private guestsAt(tableno: number | null) {
    if (tableno === null) return null;
    const counted = countsGuestsByTable(this.shop.shopdata ?? {}, this.timers.tableTimerOptions) && this.floor.getTablePax(tableno);
    return counted || (this.shop.addorder_option?.useCustomerNo ? this.day.getDocketPax(tableno) : null);
  }

  async addOrderPrepay(type: string) {
    this.list.loadCount = PAGE_SIZE;
    await this.launch({ pickup: type === 'pickup' ? 'pickup' : 'dinein' });
  }

  async additionalMenu({ orderkey }: Docket, modifying = false) {
    const order = this.day.dockets.get(orderkey);
    const splitview = this.shop.POSTYPE === 'table' ? this.split.splitview : null;
    if (order) await this.launch({ order, modifying, pickup: order.orderinfo.pickup, splitview });
  }

  async additionalMenu_modify(order: Docket) {
    if (await this.lock.passes(!!this.shop.addorder_option?.lockdocket)) await this.additionalMenu(order, true);
  }

  /** Order entry is held as long as the board lives, because it waits out of view while its order is paid. */
  private async launch(errand: Errand) {
    const { shopkey } = this.shop;
    const viewmode = await this.storage.get(entryKeys.viewmode);
    return this.dialogs.open(this.screen.held, addorderModal, { errand: { ...errand, viewmode }, parent: this, shopkey });
  }

  /** Back from the pay page, the order that was not paid is on the screen again as staff left it. */
  resumeEntry() {
    const { gv } = this;
    if (!gv.addorderModal?.classList.contains('hidetemp')) return;
    if (gv.cart.length) bringBack(gv.addorderModal);
    else this.dialogs.dismiss(this.screen.held, addorderModal);
  }
}
