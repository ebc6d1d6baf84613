import { ShopStatus } from '#records';
import type { DetailPage } from './detail.page';
import { canOrderNow, isOnSale, type Situation } from './orderability';
import type { ShownItem } from './shown-item';

interface MainButton {
  text: string;
  color: 'danger' | 'medium';
  disabled: boolean;
  tap(): unknown;
}

export const situationOf = ({ hours, shopdata, type, gv, quantity }: DetailPage, menu: ShownItem): Situation => ({
  ...hours,
  menu,
  shop: shopdata,
  type,
  table: gv.directorderTable,
  quantity,
});

/** Staff are held back only by an item that is off sale. A customer who cannot add gets a grey button that tells why. */
export function mainButtonOf(page: DetailPage): MainButton {
  const { menu, loading } = page;
  const busy = loading || page.tryingAddtoCart;
  if (page.addedmenu) return { text: 'Edit', color: loading ? 'medium' : 'danger', disabled: busy, tap: () => page.editoption() };

  const offSale = !!menu && !isOnSale(menu, page.type);
  const add = () => page.asyncAddtoCard();
  if (page.viewer.staff) return { text: offSale ? 'Not Available' : 'Add', color: 'danger', disabled: busy || offSale, tap: add };

  const closed = !page.hours.isOpen || page.shopdata.status === ShopStatus.temporarilyClosed;
  const text = offSale && closed ? 'Not Available' : 'Add to Cart';
  if (menu && !page.orderVote && canOrderNow(situationOf(page, menu))) return { text, color: 'danger', disabled: busy, tap: add };
  return { text, color: 'medium', disabled: busy, tap: () => (page.orderVote ? page.orderVoteWarning() : page.qtyWarning()) };
}
