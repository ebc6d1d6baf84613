/*
 * Keeps the panel's lock, opens it when the right code is typed, and lets the code be changed. The
 * lock lives in two places that change together: a flag here, and the unlocked shop's key in the
 * global state. The code to compare with comes from the shop's loaded codes, so unlocking has to
 * wait for them.
 */
import { inject } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, deleteField } from '#platform';
import { isOwnerOrManager, shopCodesPath, shopPath } from '#records';
import { type FormField, tellFailure, tellIfQueued } from '#ui';
import { askPasscode } from '#ui/passcode';
import type { Questions } from '../questions';

const NOT_LOADED = 'The unlock code has not been loaded. Check the connection.';
const field: FormField = { type: 'password', label: 'unlockcode', placeholder: 'Unlock Code' };

/** Holds back some tools from whoever is neither owner nor manager, until they type the shop's unlock code. */
export class StaffLock {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);

  buttonLock = true;

  constructor(private readonly questions: Questions) {}

  /** Empty for a shop without a code; undefined while the code is not known. */
  get unlockcode() {
    // Codes not yet loaded give undefined, loaded codes without an entry give ''. A code stored as
    // the number 1234 becomes '1234', which the strict comparison with typed text needs.
    const { codes } = this.authdata;
    return codes && String(codes.unlockcode ?? '');
  }

  close() {
    this.buttonLock = true;
    this.gv.unlockedShop = undefined;
  }

  async unlockButton() {
    const tapped = await askPasscode(this.questions.messages, {
      header: 'UNLOCK',
      placeholder: field.placeholder,
      buttons: isOwnerOrManager(this.gv.user?.shopowner) ? ['Change Code', 'Confirm'] : ['Confirm'],
      // A code that is not loaded yields a message before `judge` is called, so that attempt is
      // not judged as a wrong one.
      verify: typed => (this.unlockcode === undefined ? NOT_LOADED : this.authdata.tries.judge(typed === this.unlockcode)),
      wrong: 'Not matched unlock code',
    });
    if (!tapped) return;
    // Leaves before the lock is touched: changing the code does not unlock the tools.
    if (tapped === 'Change Code') return this.changeUnlockpassword();

    this.buttonLock = false;
    this.gv.unlockedShop = this.gv.user?.shopkey;
    this.questions.presentToast('Unlocked', 1500, 'danger');
  }

  async changeUnlockpassword(): Promise<void> {
    const { messages } = this.questions;
    // Key and document state are read before the form opens, so the writes go to the shop that was
    // current then, even if it is switched meanwhile.
    const shopkey = this.gv.user?.shopkey;
    const inShopDocument = this.authdata.shopdata?.unlockcode !== undefined;
    const answer = await messages.form({ header: 'Change Unlock Code', fields: { unlockcode: field }, buttons: ['Cancel', 'Confirm'] });
    if (!answer || !shopkey) return;
    const { unlockcode } = answer.values;
    if (!unlockcode) return this.questions.presentToast('Please enter unlock code');

    try {
      // One batch holds both writes, so the copy in the shop document goes only if the new code is
      // stored.
      const outcome = await this.db.batch(writes => {
        writes.merge(shopCodesPath(shopkey), { unlockcode });
        if (inShopDocument) writes.update(shopPath(shopkey), { unlockcode: deleteField() });
      });
      tellIfQueued(messages, outcome, 'Unlock code has been updated');
    } catch (error) {
      tellFailure(messages, 'The unlock code could not be changed.', error);
    }
  }
}
