import { inject } from '@angular/core';
import type { Held } from '#platform';
import { isOwnerOrManager, isPlatformStaff } from '#records';
import { askOnce, Messages } from '#ui';
import { askPasscode } from '#ui/passcode';
import { GlobalVarService } from '../global-var.service';
import { AuthDataService } from '../session/auth-data.service';
import { missingPassword, UNKNOWN_PASSWORD } from '../session/shop-codes';

/** Asks staff for the management password where the shop has locked something. Owners and managers are never asked, nor the platform's staff. */
export class ManagementLock {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly messages = inject(Messages);

  constructor(private readonly held: Held) {}

  async passes(isLocked: boolean, words: { header: string; placeholder?: string } = { header: 'Enter Password' }): Promise<boolean> {
    if (!isLocked || isOwnerOrManager(this.gv.user?.shopowner) || isPlatformStaff(this.gv.user)) return true;
    const { authdata } = this;
    const question = {
      ...words,
      message: missingPassword(authdata.codes),
      // Often a form has just been filled in, and one slip must not take it away.
      staysOpen: true,
      tries: { judge: (isRight: boolean) => (authdata.codes ? authdata.tries.judge(isRight) : UNKNOWN_PASSWORD) },
      /** It may not be known before the question stands. */
      get code() {
        return authdata.codes?.password_manage;
      },
    };
    return !!(await askOnce(this.held, 'modify password', () => askPasscode(this.messages, question)));
  }
}
