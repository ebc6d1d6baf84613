/*
 * Sets up the card terminal of this device. Present values are read from `GlobalVarService`, asked
 * about in a dialog, and written back with `settings.saveOnDevice`. Input is checked before the
 * save, so a refused entry leaves the old setup whole. Pairing and disconnecting are left to
 * `TyroService`.
 */
import { inject } from '@angular/core';
import { GlobalVarService, type ReceiptOptions } from '#app';
import { TyroService } from '#ordering/cart/eftpos';
import type { FormField } from '#ui';
import { HubPart } from '../../hub-part';

const RECEIPT_OPTIONS = ['integratedReceipt', 'merchantCopy', 'refundMerchantCopy'] as const;
/**
 * A word that is missing here gives undefined, which keeps "not understood" apart from a plain no.
 */
const ANSWERS = new Map(Object.entries({ y: true, yes: true, n: false, no: false }));

/** This device's card terminal. Nothing here is stored in the shop. */
export class Terminal extends HubPart {
  private readonly gv = inject(GlobalVarService);
  private readonly eftposFunc = inject(TyroService);

  async toggleeftPOSTYPE(kind: 'none' | 'servora' | 'tyro') {
    // One kind needs EFTPOS to be set up in the shop and otherwise ends in the alert below. 'none'
    // is stored as null.
    if (kind !== 'servora' || this.settings.shopoptions.EFTPOS)
      return this.settings.saveOnDevice({ eftPOS: kind === 'none' ? null : kind });
    await this.questions.ask(messages =>
      messages.alert({
        header: 'Setup Incomplete',
        message:
          'ServoraPay has not been configured yet.\nIf you have already applied, please wait a while;\nif you have not applied yet, please contact our team.',
      }),
    );
  }

  /**
   * The device stores the opposite, manualEFTPOS, so both this getter and the toggle below negate
   * it.
   */
  get useEFTPOS() {
    return !this.gv.manualEFTPOS;
  }

  toggleManualEFTPOS(useEFTPOS: boolean) {
    return this.settings.saveOnDevice({ manualEFTPOS: !useEFTPOS });
  }

  async showADSetting() {
    const { adyID, adsetting } = this.gv;
    const yesOrNo = (isOn?: boolean): FormField => ({ placeholder: 'y for yes, n for no', value: isOn ? 'yes' : 'no' });
    const entered = await this.questions.askValues({
      header: adyID.tid ? 'Edit TID' : 'SET TID',
      message: '1. Enter Terminal ID.\n2. Print Customer Receipt\n3. Print Merchant Copy\n4. Refund Merchant Copy',
      fields: {
        tid: { label: 'Terminal ID', placeholder: 'Terminal ID', value: adyID.tid },
        integratedReceipt: yesOrNo(adsetting.integratedReceipt),
        merchantCopy: yesOrNo(adsetting.merchantCopy),
        refundMerchantCopy: yesOrNo(adsetting.refundMerchantCopy),
      },
      ok: 'Confirm',
    });
    if (!entered) return;

    // Answers are collected in a copy, so leaving the loop early changes nothing in the present
    // settings.
    const receipts: ReceiptOptions = { ...adsetting };
    for (const option of RECEIPT_OPTIONS) {
      const word = entered[option].trim().toLowerCase();
      const isOn = ANSWERS.get(word);
      // " Yes " is trimmed and lowercased to "yes" and sets true. An emptied field keeps its
      // former value, and another word ends the whole entry without saving, Terminal ID included.
      if (isOn !== undefined) receipts[option] = isOn;
      else if (word) return this.questions.presentToast('Please choose y|yes|n|no. Try again.', 3800);
    }
    // A blank Terminal ID is stored as null, which clears it.
    await this.settings.saveOnDevice({ adsetting: receipts, adyID: { tid: entered.tid.trim() || null } });
  }

  async showtyrosetting() {
    const paired = this.gv.tyroID;
    const entered = await this.questions.askValues({
      header: paired.mid && paired.tid ? 'Edit TYRO ID' : 'SET TYRO ID',
      message: 'Enter TYRO merchant ID and Terminal ID.',
      fields: {
        mid: { label: 'Merchant ID', placeholder: 'Merchant ID', value: paired.mid },
        tid: { label: 'Terminal ID', placeholder: 'Terminal ID', value: paired.tid },
      },
      ok: 'Confirm',
    });
    if (!entered) return;
    const [mid, tid] = [entered.mid.trim(), entered.tid.trim()];
    if (!mid || !tid) return this.questions.presentToast('Please fill both IDs on the filed.', 4500);

    // The key of another terminal would show this one as connected although its pairing fails.
    const integrationKey = mid === paired.mid && tid === paired.tid ? paired.integrationKey : null;
    await this.settings.saveOnDevice({ tyroID: { mid, tid, integrationKey } });
    // `pair` is given no IDs, so they are stored before it is called.
    this.eftposFunc.pair();
  }

  async disconnectTyro() {
    const question = { header: 'Disconnect with TYRO eftPOS', message: 'Are you sure to disconnect eftPOS connection?', ok: 'Disconnect' };
    if (await this.questions.ask(messages => messages.confirm(question))) this.eftposFunc.disconnectTyro();
  }
}
