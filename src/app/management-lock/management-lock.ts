import { inject } from '@angular/core';
import type { Held } from '#platform';
import { isOwnerOrManager } from '#records';
import { askOnce, Messages } from '#ui';
import { askPasscode } from '#ui/passcode';
import { GlobalVarService } from '../global-var.service';
import { AuthDataService } from '../session/auth-data.service';
import { missingPassword } from '../session/shop-codes';

interface Words {
  header: string;
  placeholder?: string;
  staysOpen?: boolean;
  /** A waiter may stand at a till that is signed in as one. */
  asksOwners?: boolean;
}

/** Most buttons ask only sometimes, and a shop has three passwords. */
const WHY = 'This can change what the shop earns, so it needs the password for management.';

/** Asks a waiter for the management password. Owners and managers pass. */
export class ManagementLock {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly messages = inject(Messages);

  constructor(private readonly held: Held) {}

  /** The shop has locked whatever takes money off a bill and is in no list of discounts. */
  get isOn() {
    const { addorder_option, POS_options } = this.gv.shoptemp?.data ?? {};
    return !!(addorder_option?.lockdocket || POS_options?.lockCancelOrder);
  }

  get isWaiter() {
    return !isOwnerOrManager(this.gv.user?.shopowner);
  }

  async passes(isLocked: boolean, words: Words = { header: 'Enter Password' }): Promise<boolean> {
    if (!isLocked || !(this.isWaiter || words.asksOwners)) return true;
    const { codes, tries } = this.authdata;
    const question = { ...words, message: missingPassword(codes) ?? WHY, code: codes?.password_manage, tries };
    return !!(await askOnce(this.held, 'modify password', () => askPasscode(this.messages, question)));
  }
}
