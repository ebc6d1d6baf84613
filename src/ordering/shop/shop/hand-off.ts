import { addmenuModal } from '#menu';
import { isOutOfHours, type ListedItem } from '#menu/listing';
import { cartModal, consentModal, detailModal, type DetailOpener, passesAlert } from '#ordering/cart';
import type { CartScreen } from '#ordering/cart/cart';
import { deepCopy } from '#records';
import type { Dialog } from '#ui';
import { acartModal } from '../acart';
import { orderTypeRefusal } from './order-type';
import type { ShopPage } from './shop.page';

/** The older cart has fees and rules of its own, which do not hold for lines from another shop. */
function cartOf({ gv, key, shopdata }: ShopPage): Dialog<CartScreen> {
  return shopdata?.activeOldcart && gv.cart.every(({ shopkey }) => shopkey === key) ? acartModal : cartModal;
}

/** Fetches the screens that follow the menu while the connection lasts, so that they open at once and without it. */
export function fetchNextScreens(page: ShopPage) {
  const hasAlerts = page.categories.some(category => category.alert);
  Promise.all([detailModal.load(), cartOf(page).load(), hasAlerts && consentModal.load(), page.viewer.member && addmenuModal.load()]).catch(
    error => console.warn('The cart was not fetched ahead.', error),
  );
}

export async function tapItem(page: ShopPage, tapped: ListedItem) {
  const refusal = orderTypeRefusal(page);
  if (refusal) return page.presentLoading(refusal);
  if (!(await passesAlert(page, page.key, tapped.alert))) return;

  // A phone that slept has missed its checks, and the line is priced from what the item says now.
  page.checkOpen();
  page.limittimeCheck(true);
  const item = page.menus.find(({ id }) => id === tapped.id);
  if (item && !isOutOfHours(item)) await page.openDetail(item);
}

export async function openItem(page: ShopPage, item: ListedItem) {
  const { key: shopkey, title: shopname, shopdata = {}, orderVote, categories, orderedCategories, menus } = page;
  const { POSTYPE, KDS } = shopdata;
  const inputs = { shopkey, shopname, shopdata, POSTYPE, KDS, orderVote, categories, orderedCategories, menus };
  // A choice that staff have marked sold out is still so when they open the item again.
  const parent: DetailOpener = {
    updatemenu: (id, { options }) => (page.menus = page.menus.map(listed => (listed.id === id ? { ...listed, options } : listed))),
  };
  // It would lie over the next dish's quantity.
  page.held.release('added');
  const closed = await page.dialogs.open(page.held, detailModal, { ...inputs, parent, menu: deepCopy(item), menukey: item.id });
  if (closed.aborted) return;

  const line = closed.data?.item;
  if (line && !page.gv.directorder) void page.priceToast('View Cart', `Added ${line.quantity} X ${line.menuname}`);
  await page.vote.wannaOrderCount();
}

export async function openCart(page: ShopPage) {
  if (page.cartModal) return;
  const { key: shopkey, shopdata, pax, scannedQR } = page;
  const useCustomerNo = !!shopdata?.addorder_option?.useCustomerNo;
  const cart = page.dialogs.open(page.heldForCart, cartOf(page), { shopkey, shopdata, pax, useCustomerNo, scannedQR: !!scannedQR });
  page.cartModal = cart;
  const { data, role } = await cart;
  page.cartModal = undefined;

  if (data?.pax) page.pax = data.pax;
  if (role === 'addmore' && page.activeTab !== 'menu') page.shoptabChange('menu');
  page.followOrderType();
}
