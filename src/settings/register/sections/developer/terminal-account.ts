/*
 * Edits, shows and switches the EFTPOS part of the shop's options. That part may be missing, so
 * each method has its own answer for a shop without an account. Changes use dotted keys, which
 * address single fields and leave the others in place.
 */
import { rich } from '#ui';
import { HubPart } from '../../hub-part';
import type { ShopChanges } from '../../saving/changes';

const UPDATED = 'Updated!!';

/**
 * Starting values that go along only while the shop has no EFTPOS data. Sending them with later
 * edits would reset the receipt and bank switches.
 */
const NEW_ACCOUNT: ShopChanges = {
  'EFTPOS.mode': 'servora',
  'EFTPOS.toMerchantBank': true,
  'EFTPOS.detail.printCustomerReceiptOnPOS': true,
  'EFTPOS.detail.printMerchantReceiptOnPOS': false,
};

/** The shop's account at the platform's card-terminal service. */
export class TerminalAccount extends HubPart {
  async setEFTPOSDATA() {
    // The empty object lets the dialog open with blank fields when there is no account yet.
    const { plan, detail } = this.settings.shopoptions.EFTPOS ?? {};
    const entered = await this.questions.askValues({
      header: detail?.storeName ? 'Edit SERVORA EFTPOS' : 'SET SERVORA EFTPOS',
      message: '1. AccountHolder ID\n2. balanceAcc ID\n3. defaultDeviceID\n4. storeName\n5. planName',
      fields: {
        accountHolderID: { placeholder: 'AccountHolder ID', value: detail?.accountHolderID },
        balanceAccID: { placeholder: 'balanceAcc ID', value: detail?.balanceAccID },
        defaultDeviceID: { placeholder: 'default Device ID', value: detail?.defaultDeviceID },
        storeName: { placeholder: 'store Name', value: detail?.storeName },
        planName: { placeholder: 'plan Name', value: plan },
      },
      ok: 'Confirm',
    });
    if (!entered) return;
    const changes: ShopChanges = {
      'EFTPOS.detail.accountHolderID': entered.accountHolderID,
      'EFTPOS.detail.balanceAccID': entered.balanceAccID,
      'EFTPOS.detail.defaultDeviceID': entered.defaultDeviceID,
      'EFTPOS.detail.storeName': entered.storeName,
      'EFTPOS.plan': entered.planName,
    };
    await this.settings.copy.save(this.settings.shopoptions.EFTPOS ? changes : { ...NEW_ACCOUNT, ...changes }, UPDATED);
  }

  showEFTPOS() {
    const { EFTPOS } = this.settings.shopoptions;
    // The pre element keeps the line breaks and the indent of one space that JSON.stringify puts
    // in.
    const message = EFTPOS ? rich`<pre>${JSON.stringify(EFTPOS, null, 1)}</pre>` : 'No data found.';
    return this.questions.ask(messages => messages.alert({ message, cssClass: 'wide text-left' }));
  }

  toMerchantBank() {
    // A missing value counts as off, so the first switch stores true.
    return this.settings.copy.save({ 'EFTPOS.toMerchantBank': !this.settings.shopoptions.EFTPOS?.toMerchantBank }, UPDATED);
  }
}
