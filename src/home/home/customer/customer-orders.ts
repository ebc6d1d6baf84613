/*
 * Holds the customer's order list for the home page and carries out what is tapped on a card.
 * `getpersonal` starts the feed, which from then on hands over a whole new list with each change.
 * `loadmore` raises the count and follows again, and `clear` returns everything to the start.
 * Dialogs and toasts go through the `Questions` object given to the constructor.
 */
import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { GlobalVarService, OrderDestination } from '#app';
import { tipsModal } from '#delivery';
import { Database, Shell } from '#platform';
import { type DriverAssignment, type OrderDetail, orderPath, shopPath } from '#records';
import { Messages, modal, tellFailure } from '#ui';
import { dial } from '#ui/dial';
import { PAGE_SIZE } from '../page-size';
import type { Questions } from '../questions';
import { type OrderCard, OrderFeed } from './order-feed';

const timelineModal = modal(() => import('../../orderstate/orderstate.component').then(m => m.OrderstateComponent));

/** What a customer has ordered, and what can be done about it. */
export class CustomerOrders {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly nav = inject(NavController);
  private readonly destination = inject(OrderDestination);
  private readonly feed = new OrderFeed(this.db);
  readonly shell = inject(Shell);
  readonly messages = inject(Messages);

  /** Newest first, hidden ones too. */
  orderlist: OrderCard[] = [];
  /**
   * How many orders the feed is asked for. The list itself can be longer, since cards pushed out
   * by newer orders stay.
   */
  dpcount_personal = PAGE_SIZE;
  loading = false;
  loadingmore = false;

  constructor(private readonly questions: Questions) {}

  getpersonal() {
    if (!this.gv.user) return;
    this.loading = true;
    // The callback also runs after a failed query, so neither flag stays on when the orders cannot
    // be read.
    this.feed.follow(this.gv.user.uid, this.dpcount_personal, orderlist => {
      this.orderlist = orderlist;
      this.loading = this.loadingmore = false;
    });
  }

  async loadmore() {
    this.loadingmore = true;
    await this.questions.heldForPerson.wait('more orders', 1000);
    this.dpcount_personal += PAGE_SIZE;
    this.getpersonal();
  }

  /**
   * The feed has to be emptied along with the list. It keeps its cards from one `follow` to the
   * next, so they would otherwise return with the next `getpersonal`.
   */
  clear() {
    this.feed.clear();
    this.orderlist = [];
    this.dpcount_personal = PAGE_SIZE;
    this.loading = this.loadingmore = false;
  }

  startOrdering() {
    this.destination.choose();
    void this.nav.navigateForward('/home/list');
  }

  async showstate(order: OrderCard) {
    const { dialogs, heldInView } = this.questions;
    const cssClass = order.orderinfo.pickup === 'delivery' ? 'mini_modal longcontents' : 'mini_modal';
    await dialogs.open(heldInView, timelineModal, { order, feed: this.feed }, { cssClass });
  }

  async remove(orderkey: string) {
    const answer = await this.messages.alert({ header: 'Are you sure to remove it?', buttons: ['Yes, remove this.', 'Cancel'] });
    if (!answer) return;
    // Goes through the feed and not through `orderlist`, because the feed's next call would
    // replace a change made only there.
    this.feed.change(orderkey, { hidemain: true });
    try {
      await this.db.update(orderPath(orderkey), { hidemain: true });
    } catch (error) {
      // Only the local flag has to be taken back, as the refused write has left the stored order
      // unchanged.
      this.feed.change(orderkey, { hidemain: false });
      tellFailure(this.messages, 'The order could not be removed.', error);
    }
  }

  async tipmodal(order: OrderCard) {
    const { dialogs, heldForPerson, heldInView } = this.questions;
    if (order.feedback === 'removed') return this.questions.presentToast('This review has been removed');
    // The access rules take no review from a shop's own people.
    const isOwnShop = this.gv.user?.shoplist?.some(({ shopkey }) => shopkey === order.detail.shopkey);
    // Someone who works for the shop can still open a review that the order already has; only a
    // new one is turned down.
    if (isOwnShop && !order.orderinfo.shopreviewkey) return this.questions.presentToast('You cannot rate a restaurant that you work for');
    const { data } = await heldForPerson.latest('review', dialogs.open(heldInView, tipsModal, { order }));
    if (data?.reload) this.getpersonal();
  }

  async call({ shopkey }: OrderDetail) {
    try {
      const shop = await this.db.get(shopPath(shopkey));
      // A shop that is missing or has no contact ends in the given text. The catch below is for a
      // read that fails, which gets a different message.
      dial(this, shop?.contact, { withoutNumber: 'No contact number found.' });
    } catch (error) {
      console.warn("The shop's number was not read.", error);
      this.questions.presentToast('The number could not be looked up. Check the connection.');
    }
  }

  calltodriver({ contact }: Partial<DriverAssignment>) {
    dial(this, contact);
  }
}
