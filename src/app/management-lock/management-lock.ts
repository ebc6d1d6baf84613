import { inject } from '@angular/core';
import { DeviceClock, type Held } from '#platform';
import { FRESH_SIGN_IN_MS, hasLocks, isOwnerOrManager, isPlatformStaff, namesPayee, type ShopCodes, type StoredRole } from '#records';
import { askOnce, Messages } from '#ui';
import { askPasscode } from '#ui/passcode';
import { GlobalVarService } from '../global-var.service';
import { AuthDataService } from '../session/auth-data.service';
import { missingPassword, UNKNOWN_PASSWORD } from '../session/shop-codes';

interface Words {
  header: string;
  placeholder?: string;
}

/** Most buttons ask only sometimes, and a shop has three passwords. */
const WHY = 'This can change what the shop earns, so it needs the password for management.';
export const OTHER_WAY = 'If you have forgotten it, sign out and in again.';

/** Asks for the management password, unless an owner or manager is sure to stand there, or the platform's staff set the shop up. */
export class ManagementLock {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly clock = inject(DeviceClock);
  private readonly messages = inject(Messages);

  constructor(private readonly held: Held) {}

  get isOn() {
    return hasLocks(this.gv.shoptemp?.data);
  }

  /**
   * Many tills stay signed in as the owner for months, and waiters stand at them. So a role counts only for ten minutes after the sign-in, or
   * after the password was entered. In a shop without one there is nothing to ask for.
   */
  isLed({ role, codes }: { role?: StoredRole | null; codes?: ShopCodes } = { role: this.gv.user?.shopowner, codes: this.authdata.codes }) {
    if (!isOwnerOrManager(role)) return false;
    const isFresh = this.clock.now().getTime() - this.clock.signedInAt() < FRESH_SIGN_IN_MS;
    return isFresh || (codes && !codes.password_manage) || this.authdata.tries.wasJustEntered(codes?.password_manage);
  }

  /** Of words that guests will read as the shop's. */
  async passesWords(words?: string | number | null, before?: typeof words): Promise<boolean> {
    return !words || words === before || !namesPayee(String(words), this.gv.shoptemp?.data) || this.passes(this.isOn);
  }

  async passes(isLocked: boolean, words: Words = { header: 'Enter Password' }): Promise<boolean> {
    const hasRole = isOwnerOrManager(this.gv.user?.shopowner);
    // Some things need a waiter's password also in a shop that has locked nothing.
    if (!isLocked || isPlatformStaff(this.gv.user) || (this.isOn ? this.isLed() : hasRole)) return true;
    const { authdata } = this;
    const message = missingPassword(authdata.codes) ?? (hasRole ? `${WHY} ${OTHER_WAY}` : WHY);
    const question = {
      ...words,
      message,
      // Often a form has just been filled in, and one slip must not take it away.
      staysOpen: true,
      tries: { judge: (isRight: boolean, typed: string) => (authdata.codes ? authdata.tries.judge(isRight, typed) : UNKNOWN_PASSWORD) },
      /** It may not be known before the question stands. */
      get code() {
        return authdata.codes?.password_manage;
      },
    };
    return !!(await askOnce(this.held, 'modify password', () => askPasscode(this.messages, question)));
  }
}
