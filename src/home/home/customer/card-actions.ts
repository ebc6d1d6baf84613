/*
 * Acts on one order card for the customer: opens its timeline, hides it, opens the review dialog
 * or rings the shop. Each function gets the page as an argument and works through its dialogs,
 * messages, database and order feed, so no order is remembered here between calls.
 */
import { tipsModal } from '#delivery';
import { orderPath, shopPath } from '#records';
import { modal, tellFailure } from '#ui';
import { dial } from '#ui/dial';
import type { HomePage } from '../home.page';
import type { OrderCard } from './order-feed';

/**
 * The import sits inside a function, so the timeline component is not loaded together with this
 * module.
 */
const timelineModal = modal(() => import('../../orderstate/orderstate.component').then(m => m.OrderstateComponent));

export async function showState(page: HomePage, order: OrderCard) {
  const cssClass = order.orderinfo.pickup === 'delivery' ? 'mini_modal longcontents' : 'mini_modal';
  await page.dialogs.open(page.heldInView, timelineModal, { order, feed: page.orders }, { cssClass });
}

export async function hideCard(page: HomePage, orderkey: string) {
  const answer = await page.messages.alert({ header: 'Are you sure to remove it?', buttons: ['Yes, remove this.', 'Cancel'] });
  if (!answer) return;
  // The card is hidden before the write, so the customer need not wait for the server. A refused
  // write sets the flag back and tells why.
  page.orders.change(orderkey, { hidemain: true });
  try {
    await page.db.update(orderPath(orderkey), { hidemain: true });
  } catch (error) {
    page.orders.change(orderkey, { hidemain: false });
    tellFailure(page.messages, 'The order could not be removed.', error);
  }
}

export async function review(page: HomePage, order: OrderCard) {
  if (order.feedback === 'removed') return page.presentToast('This review has been removed');
  const { data } = await page.heldForPerson.latest('review', page.dialogs.open(page.heldInView, tipsModal, { order }));
  if (data?.reload) page.getpersonal();
}

export async function callShop(page: HomePage, shopkey: string) {
  try {
    const shop = await page.db.get(shopPath(shopkey));
    dial(page, shop?.contact, { withoutNumber: 'No contact number found.' });
  } catch (error) {
    console.warn("The shop's number was not read.", error);
    page.presentToast('The number could not be looked up. Check the connection.');
  }
}
