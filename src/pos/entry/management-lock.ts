import { inject } from '@angular/core';
import { AuthDataService, GlobalVarService, missingPassword } from '#app';
import type { Held } from '#platform';
import { isOwnerOrManager } from '#records';
import { askOnce, Messages } from '#ui';
import { askPasscode } from '#ui/passcode';

interface Words {
  header: string;
  placeholder?: string;
  staysOpen?: boolean;
}

/** Asks a waiter for the management password. Owners and managers pass. */
export class ManagementLock {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly messages = inject(Messages);

  constructor(private readonly held: Held) {}

  async passes(isLocked: boolean, words: Words = { header: 'Enter Password' }): Promise<boolean> {
    if (!isLocked || isOwnerOrManager(this.gv.user?.shopowner)) return true;
    const { codes, tries } = this.authdata;
    const question = { ...words, message: missingPassword(codes), code: codes?.password_manage, tries };
    return !!(await askOnce(this.held, 'modify password', () => askPasscode(this.messages, question)));
  }
}
