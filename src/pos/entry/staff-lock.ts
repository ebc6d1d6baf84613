import { inject } from '@angular/core';
import { AuthDataService, GlobalVarService, missingPassword } from '#app';
import type { Held } from '#platform';
import { askOnce, Messages } from '#ui';
import { askPasscode } from '#ui/passcode';

/** Asks a waiter for the management password. Owners and managers pass. */
export class StaffLock {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly messages = inject(Messages);

  constructor(private readonly held: Held) {}

  async passes(isLocked: boolean): Promise<boolean> {
    if (!isLocked || this.gv.user?.shopowner !== 'staff') return true;
    const { codes } = this.authdata;
    const question = { header: 'Enter Password', message: missingPassword(codes), code: codes?.password_manage };
    return !!(await askOnce(this.held, 'modify password', () => askPasscode(this.messages, question)));
  }
}
