import { inject } from '@angular/core';
import { deviceKeys, GlobalVarService, KeptCart } from '#app';
import { StaffOrders } from '#ordering/cart/checkout';
import { Database, DeviceStorage, Timestamp } from '#platform';
import { OrderLines } from '#pos/orders';
import { SavedBills } from '#pos/payment';
import { PayPage } from '#pos/payment/payatshop';
import { type BillDocket, countsGuestsByTable, docIn, guestsCounted, LineState, OrderState, tableTimersPath } from '#records';
import { needsNoKitchen } from '#records/confirm';
import { adding, LineChangeRefused, reworking } from '#records/line-changes';
import { storedLine } from '#records/lines';
import { buildStaffOrder, type OrderDraft, orderNumber } from '#records/sale';
import { Messages, tellFailure, tellIfQueued } from '#ui';
import type { Cart } from './cart/cart';
import type { Destination } from './destination';
import type { EntryScreen } from './entry-screen';
import type { EntryShop } from './entry-shop';
import { entryKeys, type EntryResult, type MainAction, setAside } from './opening';

/** The three ways in which the cart leaves the screen: as a new order, to the pay page, or into an order that exists. */
export class Placing {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly staffOrders = inject(StaffOrders);
  private readonly orderLines = inject(OrderLines);
  private readonly savedBills = inject(SavedBills);
  private readonly storage = inject(DeviceStorage);
  private readonly messages = inject(Messages);
  private readonly payPage = inject(PayPage);
  private readonly kept = inject(KeptCart);

  noteToggle = false;
  /** The device's next short number. The order gets it only once it is taken. */
  shortno?: number;
  takenum = false;
  mainActionButton: MainAction = 'placeorder';
  /** The new order's, whether it is placed here or on the pay page. Staff may come back from there and go on with it. */
  private readonly id = this.db.newId();
  private orderno?: string;

  constructor(
    private readonly shop: EntryShop,
    private readonly screen: EntryScreen,
    private readonly destination: Destination,
    private readonly cart: Cart,
    private readonly close: (result?: EntryResult) => Promise<void>,
  ) {}

  get comment(): string | null {
    return this.kept.form.comment ?? null;
  }
  set comment(comment: string | null) {
    this.kept.type({ comment });
  }

  async open() {
    const [mainAction, range] = await Promise.all([this.storage.get(entryKeys.mainAction), this.shortNumbers()]);
    this.mainActionButton = mainAction ?? this.mainActionButton;
    if (!this.shop.useshortno) this.shortno = range?.current;
  }

  async toggleOrdernote() {
    this.noteToggle = !this.noteToggle;
    if (!this.noteToggle && this.comment && (await this.messages.confirm({ header: 'Delete Note?', ok: 'Delete' }))) this.comment = '';
  }

  /** Those that the device hands out by itself. */
  private async shortNumbers() {
    const range = await this.storage.get(deviceKeys.shortno);
    return range?.start || range?.end ? { ...range, current: range.current || range.start } : undefined;
  }

  async takennum() {
    if (this.takenum) return this.screen.presentToast('You have taken the number already.');
    this.takenum = true;
    const range = await this.shortNumbers();
    if (!range) return;
    this.shortno = range.current;
    this.storage.save(deviceKeys.shortno, { ...range, current: range.current < range.end ? range.current + 1 : range.start });
  }

  autotakenum() {
    this.screen.presentToast('Short order number will generate after placing order.', 2500, 'top', 'danger');
  }

  changeMainButton(action: MainAction) {
    if (action === this.mainActionButton) void this.storage.remove(entryKeys.mainAction);
    else this.storage.save(entryKeys.mainAction, (this.mainActionButton = action));
  }

  private get mayPlace() {
    return !this.cart.onCheckout && this.cart.cartcount() > 0;
  }

  private get changesTableGuests() {
    const { shopdata, parent } = this.shop;
    return this.destination.paxModified && countsGuestsByTable(shopdata, parent.timers?.tableTimerOptions);
  }

  private draft(): OrderDraft {
    const { gv, comment } = this;
    const { shopdata: shop, surcharge } = this.shop;
    const { pickup, tableno: table, selectedtableName: tableName, dineinno, pax } = this.destination;
    const entry = { ...gv.cart[0], surcharge, pricedFor: undefined };
    const info = {
      comment,
      pax: pax || null,
      shortno: this.takenum ? this.shortno : null,
      autoshortno: gv.selectedtable?.autoshortno,
      orderno: (this.orderno ??= orderNumber(new Date())),
    };
    return buildStaffOrder({ from: 'entry', entry, shop, pickup, by: gv.user, table, tableName, dineinno, info }, new Date());
  }

  async checkout() {
    if (!this.mayPlace) return;
    this.cart.onCheckout = true;
    const { shopkey, shopdata, useshortno } = this.shop;
    const { tableno, timerStart, pax } = this.destination;
    const orderdata = this.draft();
    const { orderno } = orderdata.orderinfo;
    // On a dead line the board may be shown, or the app end, before the order's answer.
    const noted = this.savedBills.notePlaced(shopkey, orderno);
    const placing = this.staffOrders.placeAndTell({ id: this.id, orderdata, useshortno }, shopdata);
    if (tableno !== null && pax && this.changesTableGuests) void this.seatGuests(tableno);
    void this.close({ tableno, timerStart });
    if (!(await placing)) void noted.then(undo => undo());
  }

  recallDocket() {
    this.staffOrders.recall(this.id, this.shop.shopdata);
  }

  /** To the pay page, which places the order with its bill. `direct` is for a shop whose guests usually pay afterwards. */
  async prepayNeworder(direct = false) {
    const { gv, cart, shop } = this;
    if (!shop.hasTill) return this.screen.presentToast('POS features are locked.');
    if (!this.mayPlace) return;
    cart.onCheckout = true;
    const order = this.draft();
    const newOrder = this.billDocket(order);
    this.staffOrders.printEarly(order, shop.shopdata, this.id);
    const { tableno } = newOrder.detail;
    if (tableno && this.changesTableGuests) void this.seatGuests(tableno);

    const checkout = { newOrder, newOrderKey: this.id, directCheckout: direct };
    const isOpen = await this.payPage.openCheckout(checkout).catch(() => false);
    if (isOpen && gv.addorderModal) setAside(gv.addorderModal);
    cart.onCheckout = false;
  }

  private billDocket({ orderinfo, detail }: OrderDraft): BillDocket {
    const state = this.shop.shopdata.POS_options?.skipprocess ? OrderState.done : detail.state;
    return {
      orderinfo: { ...orderinfo, orderdate: Timestamp.now() },
      detail: { ...detail, dineinno: this.destination.dineinno, state },
      totalamount: orderinfo.ordertotal,
      calcedtotal: orderinfo.ordertotal,
      timenow: new Date(),
    };
  }

  private async seatGuests(tableno: number) {
    try {
      await this.db.merge(docIn(tableTimersPath(this.shop.shopkey), tableno), guestsCounted(this.destination.pax, new Date()));
    } catch (error) {
      tellFailure(this.messages, 'The number of guests was not saved.', error);
    }
  }

  /** The screen stays until the lines are in the order: it may have been paid or cancelled on another device meanwhile. */
  async placemenu() {
    const { gv, cart } = this;
    const { order, modifying, elsewhere } = this.destination;
    if (!order || !this.mayPlace) return;
    cart.onCheckout = true;
    const lines = cart.lines.map(line => storedLine({ ...line, modified: undefined }));
    try {
      const { outcome } = await this.orderLines.change(order.orderkey, {
        place: elsewhere,
        lines: modifying ? reworking(cart.opened, lines) : adding(lines.map(line => ({ ...line, modified: true }))),
        stateOf: line => (needsNoKitchen(line, gv.skipStatusCategory) ? LineState.served : undefined),
      });
      tellIfQueued(this.messages, outcome);
      gv.refreshhomerequire = true;
      await this.close();
    } catch (error) {
      cart.onCheckout = false;
      if (error instanceof LineChangeRefused) this.screen.presentToast(error.message, 5000, 'bottom', 'danger');
      else tellFailure(this.messages, 'The order was not changed.', error);
    }
  }
}
