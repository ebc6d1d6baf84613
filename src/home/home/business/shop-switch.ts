import { inject, Injector } from '@angular/core';
import { GlobalVarService, KeptCart } from '#app';
import { Database, isUnreachable } from '#platform';
import { type ShoplistEntry, userPath } from '#records';
import { popover, tellFailure } from '#ui';
import type { Questions } from '../questions';

/** How long the loading indicator may cover the app on a line that does not answer. */
const PATIENCE_MS = 8000;
const NEEDS_NETWORK = 'Switching the shop needs a connection. Please check your network.';

const switcherPopover = popover(() => import('../../usertype/usertype.component').then(m => m.UsertypeComponent), {
  cssClass: 'orderrecordMore',
});

/** Makes another of the user's shops the current one. */
export class ShopSwitch {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly injector = inject(Injector);

  constructor(private readonly questions: Questions) {}

  async switchShop(event?: Event) {
    const { gv, questions } = this;
    const { dialogs, heldForPerson, heldInView } = questions;
    if (!gv.user) return;
    const { uid, shoplist } = gv.user;
    const { data } = await dialogs.open(heldInView, switcherPopover, { shoplist: shoplist ?? [] }, { event });
    if (!data?.shop || gv.user?.uid !== uid) return;
    if (this.db.offline) return questions.presentToast(NEEDS_NETWORK);

    const loading = questions.presentLoading();
    heldForPerson.open('switching', () => () => loading.dismiss());
    heldForPerson.after('slow switch', PATIENCE_MS, () => {
      heldForPerson.release('switching');
      questions.presentToast(NEEDS_NETWORK);
    });
    try {
      await this.makeCurrent(uid, data.shop);
      this.injector.get(KeptCart).emptyCart();
    } catch (error) {
      if (isUnreachable(error)) questions.presentToast(NEEDS_NETWORK);
      else tellFailure(questions.messages, 'The shop could not be switched.', error);
    } finally {
      heldForPerson.release('switching', 'slow switch');
    }
  }

  /** A transaction is never queued, to change the shop at some later moment; and it takes the role as it is stored now. */
  private makeCurrent(uid: string, chosen: ShoplistEntry) {
    return this.db.transaction(async transaction => {
      const stored = await transaction.get(userPath(uid));
      const entries = stored?.shoplist?.filter(entry => entry.shopkey === chosen.shopkey) ?? [];
      const entry = entries.find(({ role }) => role === chosen.role) ?? entries.at(0);
      if (!entry) throw new Error(`The user no longer belongs to "${chosen.shopkey}".`);
      const { shopkey, shopname = null, role = null, permission = null, part = null } = entry;
      // The session copies the rights too, but only once the shop has come: until then the former shop's would open the tools.
      transaction.update(userPath(uid), { shopkey, shopname, shopowner: role, shopPermission: permission, shoppart: part });
    });
  }
}
