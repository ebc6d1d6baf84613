import { MOST_GROUPS, type RecentVisits } from '#records/campaign';
import { modal, tellFailure } from '#ui';
import { dateText } from '#ui/date-text';
import { viewDate } from '../../shop-time';
import type { SmsPage } from '../sms.page';
import type { Draft } from './draft';

type Group = Draft['groups'][number];

const extractDataModal = modal(() => import('../../extract-data/extract-data.page').then(m => m.ExtractDataPage), {
  cssClass: 'servoraTheme panel_modal',
  backdropDismiss: false,
});

export async function openExtractDataModal(page: SmsPage, draft: Draft) {
  const visits = await visitsFor(page);
  if (!visits || page.draft !== draft) return;
  const { data } = await page.dialogs.open(page.held, extractDataModal, { ...visits, message: draft.message, timeZone: page.timeZone });
  if (!data) return;
  if (draft.groups.length < MOST_GROUPS) draft.setGroup(`recipient${dateText(new Date(), 'yyyyMMddHHmmss')}`, data.contacts);
  else
    await page.ask(messages => messages.alert({ header: 'Limit Reached', message: `You can only add up to ${MOST_GROUPS} recipients.` }));
}

async function visitsFor(page: SmsPage): Promise<RecentVisits | undefined> {
  page.isAwaitingVisits = true;
  try {
    return await page.held.latest('visits', page.recentVisits());
  } catch (error) {
    tellFailure(page.messages, 'Your customers did not load.', error);
    return undefined;
  } finally {
    page.isAwaitingVisits = false;
  }
}

export async function recipientOptionActionSheet(page: SmsPage, draft: Draft, group: Group) {
  const buttons = ['Enter the number of recipients', 'Except Previous Recipients', 'Cancel'] as const;
  const chosen = await page.ask(messages => messages.sheet({ header: 'Recipient Options', buttons }));
  if (!chosen) return;
  const kept = await (chosen === buttons[0] ? extractRecipientNumber : presentSelectMessageAlert)(page, group);
  if (kept) draft.setGroup(group.name, kept);
}

async function extractRecipientNumber(page: SmsPage, { contacts }: Group) {
  const typed = await page.ask(messages =>
    messages.prompt({
      header: 'Enter Number of Recipients',
      field: {
        type: 'number',
        placeholder: 'Number of recipients',
        min: 0,
        attributes: { name: 'numberOfRecipients', inputmode: 'numeric' },
      },
      ok: 'Ok',
      check: text => /^\d*$/.test(text) || 'Please enter a whole number.',
    }),
  );
  return typed === undefined ? undefined : contacts.slice(0, Number(typed));
}

async function presentSelectMessageAlert(page: SmsPage, { contacts }: Group) {
  const options = page.savedAndConfirmedMessage.map(campaign => ({
    label: `${campaign.state} ${viewDate(campaign.lastModifiedDate, page.timeZone, 'dd MMM hh:mm')}`,
    value: campaign,
  }));
  const earlier = await page.ask(messages => messages.choose({ header: 'Select a Previously Sent Message', options, ok: 'Ok' }));
  const reached = new Set(earlier?.recipientGroup?.deduplicatedContacts);
  return earlier && contacts.filter(contact => !reached.has(contact));
}

export async function deleteRecipient(page: SmsPage, draft: Draft, name: string) {
  const question = { header: 'Delete Recipient Group', message: 'Are you sure you want to delete this recipients group?', ok: 'Confirm' };
  if (await page.ask(messages => messages.confirm(question))) draft.deleteExtractData(name);
}

export async function checkTotalRecipients(page: SmsPage, { recipientGroup: { deduplicatedContacts = [] } }: Draft) {
  if (!page.gv.user?.admin || !page.gv.user.developer || !deduplicatedContacts.length) return;
  await page.ask(messages =>
    messages.form({
      header: 'Total Recipient',
      subHeader: '(adm/dev)',
      cssClass: 'wide servora textarea_size3',
      fields: { numbers: { type: 'textarea', value: deduplicatedContacts.map(contact => `${contact}\n`).join('') } },
      buttons: [],
    }),
  );
}
