/*
 * Marks which of the latest cart orders have a matching order, and plays a sound when one has
 * none. Entering the page checks the user's role and then opens a watch on the carts. Each answer
 * of that watch clears the list, waits, reads the latest orders from the server and sets `exist`
 * on each cart. Changing the limits runs the check again with the new numbers, and a cart order
 * can be copied into the orders under an id made from its own.
 */
import { Component, inject, type OnDestroy } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService } from '#app';
import { Database, type Doc, environment, Held, keepWatching, Shell } from '#platform';
import { type CollectionPath, isPlatformStaff, type Order, orderPath, ordersPath, type Query } from '#records';
import { cartOrdersPath } from '#records/account';
import { Messages, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import * as adminIcons from '../icons';
import { AdminHeaderComponent } from '../lists/admin-header.component';
import { OrderSummaryComponent } from './order-summary.component';

useIcons(adminIcons);

/** An order may be written a moment after its cart. */
const ORDER_DELAY_MS = 1500;
const MOST = { cartOrder: 50, order: 500 };

const latest = (collection: CollectionPath<Order>, limit: number): Query<Order> => ({
  collection,
  orderBy: [['orderinfo.orderdate', 'desc']],
  limit,
});

/**
 * Joins the fields that a cart and its order are compared by, such as ["Cafe","Latte",2,17,23.5]
 * for two items. The shopkey is not among them, so a copy that moveToOrder has given another
 * shopkey still matches its cart. Without items the result is falsy.
 */
const marksOf = ({ detail, orderinfo }: Partial<Order>) =>
  detail?.item?.length &&
  JSON.stringify([detail.shopname, detail.item[0]?.menuname, detail.item.length, orderinfo?.orderno, orderinfo?.ordertotal]);

/**
 * Two orders without items would both give a falsy mark and look equal, so the first test rules
 * them out; a cart without items therefore counts as missing.
 */
const isSameOrder = (a: Order, b: Order) => !!marksOf(a) && marksOf(a) === marksOf(b);

/**
 * Accepts whole numbers above zero and caps them: "007" gives 7 and "900" with a most of 500 gives
 * 500, while "0", "-3" and "2.5" give undefined, so the caller keeps its old limit.
 */
const countOf = (typed: string, most: number) => (/^0*[1-9]\d*$/.test(typed.trim()) ? Math.min(Number(typed), most) : undefined);

/** Rings when one of the latest paid carts has no order behind it. */
@Component({
  selector: 'app-apppaidchk',
  imports: [UiModule, AdminHeaderComponent, OrderSummaryComponent],
  templateUrl: './apppaidchk.page.html',
  styleUrl: './apppaidchk.page.scss',
})
export class ApppaidchkPage implements OnDestroy {
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly shell = inject(Shell);
  private readonly messages = inject(Messages);
  private readonly nav = inject(NavController);

  cartOrderLimit = 5;
  orderLimit = 40;
  /** Absent while they are being compared. */
  cartOrder?: (Doc<Order> & { exist: boolean })[];
  realOrder: Doc<Order>[] = [];
  failed = false;
  /** The cart orders that have been made orders here. */
  readonly copied = new Set<string>();
  private readonly sound = this.shell.sounds.load('assets/client_call.mp3');
  private readonly held = new Held();

  async ionViewWillEnter() {
    if (isPlatformStaff(await this.held.latest('user', this.authdata.knownUser()))) this.checkOrder();
    else void this.nav.navigateRoot('/home');
  }

  /**
   * Ionic can keep a page it has left without destroying it, so what is held is released here, and
   * ionViewWillEnter starts the check again.
   */
  ionViewWillLeave() {
    this.held.releaseAll();
    this.sound.stop();
  }

  ngOnDestroy() {
    this.ionViewWillLeave();
  }

  checkOrder() {
    // The same key that compare waits and reads under, so a comparison begun with the earlier
    // limits is let go before the new watch opens.
    this.held.release('comparison');
    this.cartOrder = undefined;
    this.failed = false;
    this.held.open('carts', () =>
      keepWatching(this.db, latest(cartOrdersPath, this.cartOrderLimit), {
        next: ({ docs }) => void this.compare(docs),
        failed: () => (this.failed = true),
      }),
    );
  }

  async showCount() {
    const answer = await this.messages.form({
      subHeader: 'Set numbers of cartOrder, order',
      fields: {
        cartOrder: { type: 'number', placeholder: 'cartOrder load count', max: MOST.cartOrder },
        order: { type: 'number', placeholder: 'order load count', max: MOST.order },
      },
      buttons: ['Cancel', 'Done'],
    });
    if (!answer) return;
    this.cartOrderLimit = countOf(answer.values.cartOrder, MOST.cartOrder) ?? this.cartOrderLimit;
    this.orderLimit = countOf(answer.values.order, MOST.order) ?? this.orderLimit;
    this.checkOrder();
  }

  async moveToOrder({ id, data }: Doc<Order>) {
    if (this.copied.has(id)) return;
    // Marked before the write, so a second tap returns at once; a failure takes the mark away and
    // the copy can be tried again.
    this.copied.add(id);
    try {
      // Named after its cart, so that of two people who see it missing only one copies it.
      const copy = orderPath(`cart_${id}`);
      await this.db.transaction(async transaction => {
        // A copy that is already there, perhaps from another device, is left as it is and the cart
        // still counts as copied.
        if (await transaction.get(copy)) return;
        transaction.set(copy, { ...data, detail: { ...data.detail, shopkey: environment.copiedOrdersShopkey } });
      });
    } catch (error) {
      this.copied.delete(id);
      tellFailure(this.messages, 'The order was not copied.', error);
    }
  }

  private async compare(carts: readonly Doc<Order>[]) {
    this.cartOrder = undefined;
    this.failed = false;
    await this.held.wait('comparison', ORDER_DELAY_MS);
    try {
      this.realOrder = await this.held.latest('comparison', this.db.list(latest(ordersPath, this.orderLimit), { serverOnly: true }));
    } catch (error) {
      this.failed = true;
      return console.warn('The orders were not read.', error);
    }
    // A cart is sought among the loaded orders alone: with 5 carts and 40 orders, one whose order
    // is the 41st newest is marked as missing.
    this.cartOrder = carts.map(cart => ({ ...cart, exist: this.realOrder.some(order => isSameOrder(cart.data, order.data)) }));
    if (this.cartOrder.some(cart => !cart.exist)) this.sound.play();
  }
}
