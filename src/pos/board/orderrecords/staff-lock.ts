/*
 * Lets a locked action go ahead at once unless the signed-in user is staff, who must first answer
 * a passcode question.
 */
import { inject } from '@angular/core';
import { AuthDataService, missingPassword } from '#app';
import { askPasscode } from '#ui/passcode';
import { BoardPart } from './board-part';

/** Asks a waiter for the management password. Owners and managers pass. */
export class StaffLock extends BoardPart {
  private readonly authdata = inject(AuthDataService);

  async passes(isLocked: boolean): Promise<boolean> {
    if (!isLocked || this.gv.user?.shopowner !== 'staff') return true;
    const { codes } = this.authdata;
    const question = { header: 'Enter Password', message: missingPassword(codes), code: codes?.password_manage };
    // The answer is reduced to yes or no, so a question that is closed without one counts as a
    // refusal.
    return !!(await this.screen.ask('modify password', () => askPasscode(this.messages, question)));
  }
}
