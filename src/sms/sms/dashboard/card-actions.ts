import { campaignPath, FIRST_SMS_SETTING, smsSettingPath } from '#records/campaign';
import { type AlertOptions, type Dialog, modal, rich, tellFailure } from '#ui';
import type { SmsPage } from '../sms.page';
import type { Campaign, Guide, Sample } from './cards';

const guideFrame = { cssClass: 'panel_modal', backdropDismiss: false };
const guideModals: Record<Guide['id'], Dialog<object>> = {
  aboutSMS: modal(() => import('../../guide-show0/guide-show0.page').then(m => m.GuideShow0Page), guideFrame),
  dondont: modal(() => import('../../guide-show1/guide-show1.page').then(m => m.GuideShow1Page), guideFrame),
};

export const DELETE_CARD = { header: 'Are you sure?', message: 'Do you want to delete this card?' };
export const CANCEL_SCHEDULED = { message: rich`<b>Are you sure that you want to cancel the scheduled SMS?</b>` };

/** Needs the server: a cancellation that waits on the device would not stop the sending. */
export async function deleteCampaign(page: SmsPage, { id }: Campaign, question: AlertOptions) {
  if (!(await page.ask(messages => messages.confirm({ ...question, ok: 'Confirm' })))) return;
  try {
    const wasSent = await page.db.transaction(async transaction => {
      const path = campaignPath(page.shopkey, id);
      const state = (await transaction.get(path))?.state;
      if (state === 'saved' || state === 'reserved') transaction.delete(path);
      return state === 'confirmed';
    });
    if (wasSent) await page.tell({ header: 'Notice', text: 'This message has already been sent.' });
  } catch (error) {
    tellFailure(page.messages, 'The message was not deleted.', error);
  }
}

export async function hideCard(page: SmsPage, card: Campaign | Sample) {
  if (!(await page.ask(messages => messages.confirm({ ...DELETE_CARD, ok: 'Confirm' })))) return;
  try {
    await ('state' in card ? page.db.update(campaignPath(page.shopkey, card.id), { show: false }) : turnOff(page, 'sample', card.index));
  } catch (error) {
    tellFailure(page.messages, 'The card was not deleted.', error);
  }
}

export async function openGuide(page: SmsPage, { id, index }: Guide) {
  const { aborted } = await page.dialogs.open(page.held, guideModals[id], {});
  if (!aborted) await turnOff(page, 'guideShow', index).catch(error => console.warn('The guide stays unread.', error));
}

function turnOff({ db, shopkey }: SmsPage, flags: 'guideShow' | 'sample', index: number) {
  return db.transaction(async transaction => {
    const path = smsSettingPath(shopkey);
    const stored = await transaction.get(path);
    const changes = { [flags]: FIRST_SMS_SETTING[flags].map((_, at) => at !== index && stored?.[flags]?.[at] !== false) };
    if (stored) transaction.update(path, changes);
    else transaction.set(path, { ...FIRST_SMS_SETTING, ...changes });
  });
}
