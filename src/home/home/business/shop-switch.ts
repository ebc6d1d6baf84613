import { KeptCart } from '#app';
import { isUnreachable } from '#platform';
import { type ShoplistEntry, userPath } from '#records';
import { popover, tellFailure } from '#ui';
import type { HomePage } from '../home.page';

/** How long the loading indicator may cover the app on a line that does not answer. */
const PATIENCE_MS = 8000;
const NEEDS_NETWORK = 'Switching the shop needs a connection. Please check your network.';

const switcherPopover = popover(() => import('../../usertype/usertype.component').then(m => m.UsertypeComponent), {
  cssClass: 'orderrecordMore',
});

export async function switchShop(page: HomePage, event?: Event) {
  const { gv, heldForPerson } = page;
  if (!gv.user) return;
  const { uid, shoplist } = gv.user;
  const { data } = await page.dialogs.open(page.heldInView, switcherPopover, { shoplist: shoplist ?? [] }, { event });
  if (!data?.shop || gv.user?.uid !== uid) return;
  if (page.db.offline) return page.presentToast(NEEDS_NETWORK);

  const loading = page.presentLoading();
  heldForPerson.open('switching', () => () => loading.dismiss());
  heldForPerson.after('slow switch', PATIENCE_MS, () => {
    heldForPerson.release('switching');
    page.presentToast(NEEDS_NETWORK);
  });
  try {
    await makeCurrent(page, uid, data.shop);
    page.injector.get(KeptCart).emptyCart();
    void page.authdata.unsubscribe_autoconfirm();
  } catch (error) {
    if (isUnreachable(error)) page.presentToast(NEEDS_NETWORK);
    else tellFailure(page.messages, 'The shop could not be switched.', error);
  } finally {
    heldForPerson.release('switching', 'slow switch');
  }
}

/** A transaction is never queued, to change the shop at some later moment; and it takes the role as it is stored now. */
function makeCurrent({ db }: HomePage, uid: string, chosen: ShoplistEntry) {
  return db.transaction(async transaction => {
    const stored = await transaction.get(userPath(uid));
    const entries = stored?.shoplist?.filter(entry => entry.shopkey === chosen.shopkey) ?? [];
    const entry = entries.find(({ role }) => role === chosen.role) ?? entries.at(0);
    if (!entry) throw new Error(`The user no longer belongs to "${chosen.shopkey}".`);
    const { shopkey, shopname = null, role = null, permission = null, part = null } = entry;
    // The session copies the rights too, but only once the shop has come: until then the former shop's would open the tools.
    transaction.update(userPath(uid), { shopkey, shopname, shopowner: role, shopPermission: permission, shoppart: part });
  });
}
