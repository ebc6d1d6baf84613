import { errorCode, within } from '#platform';
import { type CampaignConfirmation, campaignPath, type ConfirmationOutcome } from '#records/campaign';
import { hadTooManyTries, rich, tellFailure, tellIfQueued } from '#ui';
import type { SmsPage } from '../sms.page';
import type { Draft } from './draft';
import { isPast, PAST_DATE, reservedDateOf } from './schedule';

const ANSWER_PATIENCE_MS = 20_000;
const ALREADY = 'This message has already been sent or scheduled.';

/** The access rules refuse it for a campaign that was confirmed meanwhile, also when the write was queued. */
export async function saveSendMessage(page: SmsPage, draft: Draft) {
  const { from, message, recipientGroup, totalRecipient, estimatedSMSExpense } = draft;
  const now = new Date();
  page.isSubmitting = true;
  try {
    const outcome = await page.db.set(campaignPath(page.shopkey, draft.id), {
      from,
      message,
      recipientGroup,
      totalRecipient,
      estimatedSMSExpense,
      timeToSendType: draft.timeToSendSelectedSegment,
      reservedDate: reservedDateOf(draft, page.timeZone),
      state: 'saved',
      show: true,
      createdDate: draft.saved?.createdDate ?? now,
      lastModifiedDate: now,
    });
    tellIfQueued(page.messages, outcome, 'Your message has saved');
    page.draft = undefined;
  } catch (error) {
    const stored = await page.db.get(campaignPath(page.shopkey, draft.id)).catch(() => undefined);
    if (stored && stored.state !== 'saved') await page.tell({ header: 'Not saved', text: ALREADY });
    else tellFailure(page.messages, 'Your message was not saved.', error);
  } finally {
    page.isSubmitting = false;
  }
}

export async function confirmSendMessage(page: SmsPage, draft: Draft) {
  if (!(await dataValid(page, draft))) return;
  const message = rich`<b>If you confirm, SMS will send to the customers.</b><br>There is no chance to undo it.`;
  const question = { header: 'SMS Now Marketing', message, ok: 'Yes, Confirm' };
  if (await page.ask(messages => messages.confirm(question))) await confirmMessage(page, draft);
}

async function dataValid(page: SmsPage, draft: Draft): Promise<boolean> {
  const missing = whatIsMissing(draft);
  if (missing) await page.tell({ text: missing, button: 'Cancel' });
  else if (isPast(draft, page.timeZone)) await page.tell(PAST_DATE);
  else return true;
  return false;
}

function whatIsMissing({ mainMessage, totalRecipient, timeToSendSelectedSegment, sendAt }: Draft): string | undefined {
  if (!mainMessage.trim()) return 'Please insert messages';
  if (!totalRecipient) return 'No recipients to send.';
  if (timeToSendSelectedSegment === 'sendLater' && !sendAt) return 'If you want to schedule message, please select a date and time.';
  return undefined;
}

/** Once the function has answered, the cloud sends on by itself, whatever becomes of this device. */
async function confirmMessage(page: SmsPage, draft: Draft) {
  const { id, mainMessage, groups, sendAt } = draft;
  const confirmation: CampaignConfirmation = { shopkey: page.shopkey, id, wasSaved: !!draft.saved, mainMessage, groups };
  if (sendAt) confirmation.sendAt = sendAt;
  page.isSubmitting = true;
  try {
    const outcome = await within(ANSWER_PATIENCE_MS, page.functions.call<ConfirmationOutcome>('confirmSmsCampaign', confirmation));
    if (outcome === 'accepted' || outcome === 'already') page.draft = undefined;
    if (outcome === 'already') void page.tell({ header: 'Notice', text: ALREADY });
    if (outcome === 'past') void page.tell(PAST_DATE);
    if (outcome === 'deleted') {
      draft.saved = undefined;
      void page.tell({ header: 'Not sent', text: 'This message was deleted on another device. Send it again if you still want it.' });
    }
  } catch (error) {
    console.warn('A campaign was not confirmed.', error);
    void page.tell(reasonOf(error));
  } finally {
    page.isSubmitting = false;
  }
}

function reasonOf(error: unknown) {
  if (errorCode(error) === 'functions/permission-denied') return { header: 'Not sent', text: (error as Error).message };
  if (hadTooManyTries(error))
    return { header: 'Not sent', text: 'This shop can send no more messages within 24 hours. Save this one and send it tomorrow.' };
  return { header: 'Not confirmed', text: 'Check the connection and send it again. Nobody will get it twice.' };
}
