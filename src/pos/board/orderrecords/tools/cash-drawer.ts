import { inject } from '@angular/core';
import { AuthDataService } from '#app';
import { PrinterService } from '#printing';
import { cashinoutPath } from '#records';
import { askForCashEntry } from '#reports/cash';
import { tellFailure } from '#ui';
import { askPasscode, forManagement } from '#ui/passcode';
import { BoardPart } from '../board-part';

/** Opening the cash drawer, and what is put in or taken out. */
export class CashDrawer extends BoardPart {
  private readonly printfunc = inject(PrinterService);
  private readonly authdata = inject(AuthDataService);

  openCashdrawer() {
    this.printfunc.opencashdrawer(this.shop.printer_setting, this.gv.receiptPrintSelected);
  }

  async openCashdrawerFeature() {
    const question = { header: 'Cashdrawer is locked', ...forManagement(this.authdata) };
    if (this.shop.lockCashdrawer && !(await this.screen.ask('cash drawer', () => askPasscode(this.messages, question)))) return;
    this.openCashdrawer();
    await this.cashinout();
  }

  async cashinout(purpose?: string) {
    const answer = await this.screen.ask('cash drawer', () => askForCashEntry(this.messages, { reason: purpose }));
    if (!answer?.values.cashin && !answer?.values.cashout) return;
    const filled = Object.fromEntries(Object.entries(answer.values).filter(([, text]) => text));
    await this.db
      .add(cashinoutPath(this.shop.shopkey), { createdDate: this.db.now(), ...filled })
      .catch(error => tellFailure(this.messages, 'The cash was not recorded.', error));
  }
}
