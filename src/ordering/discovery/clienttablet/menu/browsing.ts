/*
 * Takes a guest from a tap on a menu item to its detail dialog and on to the cart. `showDetail`
 * lets the item through its checks, then `openDetail` runs the dialog and decides what follows.
 * Both hold what they open in `heldForGuests`, so it belongs to the present guests.
 */
import { isOffHours, type PricedItem } from '#menu/listing';
import { detailModal, passesAlert } from '#ordering/cart';
import { categoriesOf } from '#records';
import { type AlertOptions, askOnce } from '#ui';
import type { ClienttabletPage } from '../clienttablet.page';
import { makeFlyobject } from './fly-to-cart';

const KITCHEN_CLOSED = 'We are sorry, but our kitchen is currently closed. Thank you for understanding.';
const DETAIL_GONE_MS = 300;

/** An alert that does not wait for the next guests. */
export function tell(page: ClienttabletPage, alert: AlertOptions, button = 'OK') {
  // All these alerts share the name "question", so one that comes while another is open is
  // dropped.
  void askOnce(page.heldForGuests, 'question', () => page.messages.alert({ ...alert, buttons: [button] }));
}

export async function showDetail(page: ClienttabletPage, item: PricedItem) {
  const { dialogs, storage, heldForGuests: held } = page;
  const shop = page.shop();
  if (isOffHours(item, shop)) return page.presentToast(`This menu can be ordered on "${item.limit}"`);
  if (shop.strictopenhourForTablet && shop.openhours && !page.hours().isShopOpened) return page.presentToast(KITCHEN_CLOSED);
  // The item's own alert comes last, so guests don't have to answer it for something they can't
  // order anyway.
  if (await held.latest('notice', passesAlert({ held, dialogs, storage }, page.shopkey, item.alert))) await openDetail(page, item);
}

async function openDetail(page: ClienttabletPage, menu: PricedItem) {
  const { shopkey, heldForGuests: held } = page;
  const shopdata = page.shop();
  const inputs = { shopkey, shopdata, menu, menukey: menu.id, categories: categoriesOf(shopdata) };
  const { role } = await page.dialogs.open(held, detailModal, inputs, { id: 'showDetail' });
  // Whatever the role, even after a cancel, a cart with lines is brought to the front.
  if (page.lines.length) page.switchPanel('cart');
  const flies = role === 'add' && page.options().activeAnimation && page.gv.user?.developer;
  if (flies) held.after('flight', DETAIL_GONE_MS, () => makeFlyobject(page.host, menu.id));
}
