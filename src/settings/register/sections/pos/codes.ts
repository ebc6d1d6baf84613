import { inject } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { SignIn } from '#platform';
import { isOwnerOrManager, type ShopCodes, shopCodesPath, SIGN_IN_ANEW } from '#records';
import { type AlertOptions, type FormField, tellFailure, tellIfQueued } from '#ui';
import { askPasscode, forManagement } from '#ui/passcode';
import { HubPart } from '../../hub-part';

const attributes = { maxlength: 4, inputmode: 'numeric' };
const PASSWORD: FormField = { type: 'password', label: 'Password', placeholder: 'Password', attributes };

/** The shop's three codes, which only its members can read, and the lock that asks for one. */
export class Codes extends HubPart {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly signIn = inject(SignIn);

  setManagementPassword() {
    return this.setCode('password_manage', {
      header: 'Set Password',
      message: 'Password will be used to escape\nClient Tablet and etc',
      field: PASSWORD,
    });
  }

  setClearBillPwd() {
    return this.setCode('password_clearbill', {
      header: 'Set Password for Clear & Remove Bill',
      message: 'If [Clear & Remove] is locked and not set up password, [Clear & Remove] will work with password for management',
      field: PASSWORD,
    });
  }

  setUnlockCode() {
    return this.setCode('unlockcode', {
      header: 'Set Unlock Code',
      message: 'Unlock code activates the disabled menu\non the home screen for the staff user',
      field: { label: 'Unlockcode', placeholder: 'Unlock Code', attributes },
    });
  }

  private async setCode(code: keyof Omit<ShopCodes, 'uber'>, question: AlertOptions & { field: FormField }) {
    const typed = await this.questions.ask(messages => messages.prompt({ ...question, ok: 'Enter' }));
    if (!typed) return;
    try {
      if (!(await this.mayChange())) return;
      tellIfQueued(this.questions.messages, await this.db.merge(shopCodesPath(this.settings.shopkey), { [code]: typed }));
    } catch (error) {
      tellFailure(this.questions.messages, 'The code was not saved.', error);
    }
  }

  /** A waiter could set one that opens the locks at all tills, or the first, and shut them: where the owner is signed in, or having signed in himself. */
  private async mayChange() {
    if (!isOwnerOrManager(this.gv.user?.shopowner)) return this.questions.lock.passes(true, { header: 'Enter Current Password' });
    const isFresh = await this.signIn.isFresh();
    if (!isFresh) this.questions.presentToast(SIGN_IN_ANEW, 5000);
    return isFresh;
  }

  async toggleCashdrawerPwd(lockCashdrawer: boolean) {
    const question = { header: 'Enter Password', ...forManagement(this.authdata) };
    if (await this.questions.ask(messages => askPasscode(messages, question))) await this.settings.copy.save({ lockCashdrawer }, 'Updated');
  }
}
