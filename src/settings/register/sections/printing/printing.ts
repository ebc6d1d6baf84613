/*
 * Changes the printing options of the shop and the automatic confirmation of the device. The first
 * kind is saved with `settings.copy.save` and so belongs to the shop; the second goes through
 * `settings.saveOnDevice` and is read from `GlobalVarService`. The plain switches read the current
 * option and store its opposite.
 */
import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { modeQuestion, preparingTimeQuestion } from '#app/devices';
import { printconfigModal } from '#printing';
import { Dialogs } from '#ui';
import { HubPart } from '../../hub-part';

const PREPARING_MINUTES = ['10', '15', '20', '30', '40', '50'];

/** The printers, which dockets they print by themselves, and this device's automatic confirmation. */
export class Printing extends HubPart {
  private readonly gv = inject(GlobalVarService);
  private readonly dialogs = inject(Dialogs);
  abnSaving = false;

  /** The dialog stores its list itself, and the live shop brings it here. */
  printconfig() {
    const { printer_setting: printers, setTableorderPassword, newOrderedCate } = this.settings.shopoptions;
    // The dialog needs only the names of the categories, in the shop's own order.
    const allCategory = newOrderedCate.map(category => category.name);
    return this.dialogs.open(this.questions.heldInView, printconfigModal, { printers, setTableorderPassword, allCategory });
  }

  async saveabn(abn: string) {
    this.abnSaving = true;
    await this.settings.copy.save({ abn }, 'ABN Saving Success.');
    this.abnSaving = false;
  }

  autoprint() {
    return this.settings.copy.save({ printer_autokitchen: !this.settings.shopoptions.printer_autokitchen });
  }

  async autoorderconfirmAlert() {
    const question = { ...modeQuestion(this.gv.autoorderconfirm), backdropDismiss: false };
    const mode = await this.questions.ask(messages => messages.choose(question));
    // Undefined means that the question was left unanswered. A null answer is different: it is
    // stored as false below and turns confirmation off.
    if (mode === undefined) return;
    // Mode '2' also needs a preparing time, so nothing is stored until that is chosen too.
    if (mode === '2') return this.setAutoConfirmTime();
    await this.settings.saveOnDevice({ autoorderconfirm: mode ?? false });
    this.questions.presentToast(mode ? 'Started Auto Confirm' : 'Disabled Auto Confirm');
  }

  async setAutoConfirmTime() {
    const question = preparingTimeQuestion(PREPARING_MINUTES, this.gv.autoorderconfirmTime);
    const minutes = await this.questions.ask(messages => messages.choose(question));
    if (minutes === undefined) return;
    // Time and mode are saved together. Closing the question before this leaves the former mode in
    // force.
    await this.settings.saveOnDevice({ autoorderconfirmTime: minutes, autoorderconfirm: '2' });
    this.questions.presentToast('Started Auto Confirm');
  }

  skipUnpaidAutoConfirm() {
    return this.settings.copy.save({ autoConfirmSkipUnpaid: !this.settings.shopoptions.autoConfirmSkipUnpaid });
  }

  cancelDocketPrint() {
    return this.settings.copy.save({ canceledOrderDocketPrint: !this.settings.shopoptions.canceledOrderDocketPrint });
  }

  printEntireDocketCancelMenu() {
    return this.settings.copy.save({ entireCancelDocketPrint: !this.settings.shopoptions.entireCancelDocketPrint });
  }
}
