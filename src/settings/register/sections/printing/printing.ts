import { modeQuestion, preparingTimeQuestion } from '#app/devices';
import { printconfigModal } from '#printing';
import type { RegisterPage } from '../../register.page';

const PREPARING_MINUTES = ['10', '15', '20', '30', '40', '50'];

/** The dialog stores its list itself, and the live shop brings it here. */
export function openPrinters(page: RegisterPage) {
  const { printer_setting: printers, setTableorderPassword, newOrderedCate } = page.shopoptions;
  const allCategory = newOrderedCate.map(category => category.name);
  return page.dialogs.open(page.heldInView, printconfigModal, { printers, setTableorderPassword, allCategory });
}

export async function saveAbn(page: RegisterPage, abn: string) {
  page.abnSaving = true;
  await page.save({ abn }, 'ABN Saving Success.');
  page.abnSaving = false;
}

export async function chooseConfirmMode(page: RegisterPage) {
  const mode = await page.ask(messages => messages.choose({ ...modeQuestion(page.gv.autoorderconfirm), backdropDismiss: false }));
  if (mode === undefined) return;
  if (mode === '2') return page.setAutoConfirmTime();
  await page.saveOnDevice({ autoorderconfirm: mode ?? false });
  page.presentToast(mode ? 'Started Auto Confirm' : 'Disabled Auto Confirm');
}

export async function choosePreparingTime(page: RegisterPage) {
  const minutes = await page.ask(messages => messages.choose(preparingTimeQuestion(PREPARING_MINUTES, page.gv.autoorderconfirmTime)));
  if (minutes === undefined) return;
  await page.saveOnDevice({ autoorderconfirmTime: minutes, autoorderconfirm: '2' });
  page.presentToast('Started Auto Confirm');
}
