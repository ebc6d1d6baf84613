import { isOwnerOrManager, isPlatformStaff, roleAt, type Shop, shopPath, ShopStatus } from '#records';
import { showStoredPlace } from './address';
import type { AddshopPage } from './addshop.page';
import { weekOf } from './hours';
import { showLastOrderTime } from './hours-editing';
import { ownKeywords } from './keywords';

/** The form starts from the shop in the address as it is stored now, whichever shop the device has at hand. */
export async function openForm(page: AddshopPage) {
  const { gv, held } = page;
  page.state = 'loading';
  const user = await held.latest('opening', page.authdata.knownUser());
  if (!user) return page.goback();

  if (page.isNew) {
    if (gv.shopPrefill) page.title = 'Regist Shop';
    fill(page, gv.shopPrefill ?? { name: (user.shopkey && user.shopname) || '' });
    gv.shopPrefill = undefined;
    return;
  }

  // The staff lock is that of the current shop.
  const leads = page.shopkey === user.shopkey || isPlatformStaff(user) || isOwnerOrManager(roleAt(page.shopkey, user));
  if (!leads) {
    page.messages.toast('No permission to access');
    return page.goback();
  }

  page.title = user.shopkey ? 'Edit Shop' : 'Regist Shop';
  try {
    page.stored = await held.latest('opening', page.db.current(shopPath(page.shopkey)));
  } catch (error) {
    console.warn('The shop was not read.', error);
    page.state = 'failed';
    return;
  }
  if (page.stored) fill(page, { ...page.stored, status: page.stored.status ?? ShopStatus.pending });
  else page.state = 'missing';
}

function fill(page: AddshopPage, shop: Shop) {
  for (const field of ['name', 'shortinfo', 'contact', 'email', 'address', 'pointColor'] as const) page[field] = String(shop[field] ?? '');
  page.img = shop.img ?? undefined;
  page.imgthumb = shop.imgthumb ?? undefined;
  page.status = shop.status;
  page.position = shop.position ?? undefined;
  page.timeZoneId = shop.timeZoneId;
  page.openhours = weekOf(shop.openhours);
  page.strictopenhour = !!(shop.strictopenhour ?? true);
  page.strictopenhourForTablet = shop.strictopenhourForTablet === true;
  page.searchKeyword = ownKeywords(page.name, shop.searchKeyword ?? []);
  showLastOrderTime(page, Number(shop.lastorderTime) || 0);
  showStoredPlace(page);
  page.state = 'ready';
}
