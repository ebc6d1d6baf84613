/** This device's card terminal. Nothing here is stored in the shop. */
import type { ReceiptOptions } from '#app';
import type { FormField } from '#ui';
import type { RegisterPage } from '../../register.page';

export type TerminalKind = 'none' | 'servora' | 'tyro';

const RECEIPT_OPTIONS = ['integratedReceipt', 'merchantCopy', 'refundMerchantCopy'] as const;
const ANSWERS = new Map(Object.entries({ y: true, yes: true, n: false, no: false }));

export async function chooseKind(page: RegisterPage, kind: TerminalKind) {
  if (kind !== 'servora' || page.shopoptions.EFTPOS) return page.saveOnDevice({ eftPOS: kind === 'none' ? null : kind });
  await page.ask(messages =>
    messages.alert({
      header: 'Setup Incomplete',
      message:
        'ServoraPay has not been configured yet.\nIf you have already applied, please wait a while;\nif you have not applied yet, please contact our team.',
    }),
  );
}

export async function setUpPlatformTerminal(page: RegisterPage) {
  const { adyID, adsetting } = page.gv;
  const yesOrNo = (isOn?: boolean): FormField => ({ placeholder: 'y for yes, n for no', value: isOn ? 'yes' : 'no' });
  const entered = await page.askValues({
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

  const receipts: ReceiptOptions = { ...adsetting };
  for (const option of RECEIPT_OPTIONS) {
    const word = entered[option].trim().toLowerCase();
    const isOn = ANSWERS.get(word);
    if (isOn !== undefined) receipts[option] = isOn;
    else if (word) return page.presentToast('Please choose y|yes|n|no. Try again.', 3800);
  }
  await page.saveOnDevice({ adsetting: receipts, adyID: { tid: entered.tid.trim() || null } });
}

export async function pairTyro(page: RegisterPage) {
  const paired = page.gv.tyroID;
  const entered = await page.askValues({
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
  if (!mid || !tid) return page.presentToast('Please fill both IDs on the filed.', 4500);

  // The key of another terminal would show this one as connected although its pairing fails.
  const integrationKey = mid === paired.mid && tid === paired.tid ? paired.integrationKey : null;
  await page.saveOnDevice({ tyroID: { mid, tid, integrationKey } });
  page.eftposFunc.pair();
}

export async function disconnectTyro(page: RegisterPage) {
  const isSure = await page.ask(messages =>
    messages.confirm({ header: 'Disconnect with TYRO eftPOS', message: 'Are you sure to disconnect eftPOS connection?', ok: 'Disconnect' }),
  );
  if (isSure) page.eftposFunc.disconnectTyro();
}
