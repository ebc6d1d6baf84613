import { setOrderType } from '#ordering/cart';
import { type OrderType, orderTypeNames } from '#records';
import type { ShopPage } from './shop.page';
import { TAKEAWAY } from './table-identity';

/** What stands in for a type that the shop does not take. Nobody is put on delivery without choosing it. */
const standIns: Record<OrderType, OrderType[]> = { delivery: ['pickup', 'dinein'], pickup: ['dinein'], dinein: ['pickup'] };

/** Runs before the menu is filtered, so an automatic change needs no second load. */
export function keepOrderTypeValid(page: ShopPage) {
  if (page.scannedQR === TAKEAWAY && !page.accepts('pickup')) page.presentLoading("It's not available takeaway order", 5000);
  if (page.scannedQR || page.accepts(page.orderType)) return;

  const type = standIns[page.orderType].find(other => page.accepts(other));
  if (!type) return;
  setOrderType(page, type);
  page.held.after('typeToast', 1000, () => page.presentToast(`Now your order type is ${orderTypeNames[page.orderType]}`));
}

/** Why no item can be opened, if that is so. */
export function orderTypeRefusal(page: ShopPage): string | undefined {
  if (page.accepts(page.orderType)) return undefined;
  return page.shopDeliverable || page.shopTakeawayable || page.shopDineinable
    ? `Currently unavailable ${orderTypeNames[page.orderType]} order`
    : 'This store is currently unavailable for online ordering.';
}
