/*
 * Sets the shop's codes and switches the lock of the cash drawer, asking for a password before
 * either is saved. The three setters differ in key and wording and share setCode, which takes the
 * new code first, then the current password, and then writes. The codes go to the document at
 * shopCodesPath, whereas the drawer lock is an ordinary shop option.
 */
import { inject } from '@angular/core';
import { AuthDataService } from '#app';
import { type ShopCodes, shopCodesPath } from '#records';
import { type AlertOptions, type FormField, tellFailure, tellIfQueued } from '#ui';
import { askPasscode, forManagement } from '#ui/passcode';
import { HubPart } from '../../hub-part';

/**
 * Shared by all three code fields: typing ends at 4 characters, and touch devices are asked for a
 * digit keypad.
 */
const attributes = { maxlength: 4, inputmode: 'numeric' };
const PASSWORD: FormField = { type: 'password', label: 'Password', placeholder: 'Password', attributes };

/** The shop's three codes, which only its members can read, and the lock that asks for one. */
export class Codes extends HubPart {
  private readonly authdata = inject(AuthDataService);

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

  /**
   * The key type leaves out uber, so the compiler rejects a call that would set that entry here.
   */
  private async setCode(code: keyof Omit<ShopCodes, 'uber'>, question: AlertOptions & { field: FormField }) {
    // An empty or cancelled answer ends the method before the lock asks anything, so a code can be
    // replaced here but not emptied.
    const typed = await this.questions.ask(messages => messages.prompt({ ...question, ok: 'Enter' }));
    // Staff would open the locks at all tills with a code of their own.
    if (!typed || !(await this.questions.lock.passes(true, { header: 'Enter Current Password' }))) return;
    try {
      // Only the one computed key is merged, which leaves the other codes in the document as they
      // are.
      tellIfQueued(this.questions.messages, await this.db.merge(shopCodesPath(this.settings.shopkey), { [code]: typed }));
    } catch (error) {
      tellFailure(this.questions.messages, 'The code was not saved.', error);
    }
  }

  /**
   * The argument is the state wanted, and the password is asked for in both directions, to lock
   * and to unlock.
   */
  async toggleCashdrawerPwd(lockCashdrawer: boolean) {
    const question = { header: 'Enter Password', ...forManagement(this.authdata) };
    if (await this.questions.ask(messages => askPasscode(messages, question))) await this.settings.copy.save({ lockCashdrawer }, 'Updated');
  }
}
