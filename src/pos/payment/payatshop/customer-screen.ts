import { serverTime } from '#platform';
import { customerScreenPath } from '#records';
import type { PayatshopPage } from './payatshop.page';

const notShown = (error: unknown) => console.warn('The customer screen was not updated.', error);

function screenOf({ gv }: PayatshopPage) {
  const shopkey = gv.user?.shopkey;
  return gv.viewbillmode && shopkey ? customerScreenPath(shopkey) : undefined;
}

export function showBill(page: PayatshopPage) {
  const screen = screenOf(page);
  const { tbldata, splitbill, splitselected } = page;
  if (screen)
    page.db.set(screen, { tbldata, splitbill, splitselected, updatedDate: serverTime(), mode: 'bill', showbill: true }).catch(notShown);
}

export function hideBill(page: PayatshopPage) {
  const screen = screenOf(page);
  if (screen) page.db.merge(screen, { showbill: false }).catch(notShown);
}
