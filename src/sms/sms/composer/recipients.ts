import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { MOST_GROUPS, type RecentVisits } from '#records/campaign';
import { Dialogs, Messages, modal, tellFailure } from '#ui';
import { dateText } from '#ui/date-text';
import { viewDate } from '../../shop-time';
import type { CampaignShop } from '../campaign-shop';
import type { Campaigns } from '../dashboard/campaigns';
import type { SmsScreen } from '../sms-screen';
import type { Draft } from './draft';
import type { Writing } from './writing';

type Group = Draft['groups'][number];

const extractDataModal = modal(() => import('../../extract-data/extract-data.page').then(m => m.ExtractDataPage), {
  cssClass: 'servoraTheme panel_modal',
  backdropDismiss: false,
});

/** Chooses who gets a message: groups of the shop's customers, each as it is or narrowed. */
export class Recipients {
  private readonly gv = inject(GlobalVarService);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);

  isAwaitingVisits = false;

  constructor(
    private readonly shop: CampaignShop,
    private readonly campaigns: Campaigns,
    private readonly writing: Writing,
    private readonly screen: SmsScreen,
  ) {}

  async openExtractDataModal(draft: Draft) {
    const visits = await this.visitsOnceLoaded();
    if (!visits || this.writing.draft !== draft) return;
    const inputs = { ...visits, message: draft.sentText, timeZone: this.shop.timeZone };
    const { data } = await this.dialogs.open(this.screen.held, extractDataModal, inputs);
    if (!data) return;
    const full = { header: 'Limit Reached', message: `You can only add up to ${MOST_GROUPS} recipients.` };
    if (draft.groups.length < MOST_GROUPS) draft.setGroup(`recipient${dateText(new Date(), 'yyyyMMddHHmmss')}`, data.contacts);
    else await this.screen.ask(messages => messages.alert(full));
  }

  private async visitsOnceLoaded(): Promise<RecentVisits | undefined> {
    this.isAwaitingVisits = true;
    try {
      return await this.screen.held.latest('visits', this.shop.recentVisits());
    } catch (error) {
      tellFailure(this.messages, 'Your customers did not load.', error);
      return undefined;
    } finally {
      this.isAwaitingVisits = false;
    }
  }

  async recipientOptionActionSheet(draft: Draft, { name, contacts }: Group) {
    const buttons = ['Enter the number of recipients', 'Except Previous Recipients', 'Cancel'] as const;
    const chosen = await this.screen.ask(messages => messages.sheet({ header: 'Recipient Options', buttons }));
    if (!chosen) return;
    const kept = await (chosen === buttons[0] ? this.extractRecipientNumber(contacts) : this.presentSelectMessageAlert(contacts));
    if (kept) draft.setGroup(name, kept);
  }

  private async extractRecipientNumber(contacts: string[]) {
    const typed = await this.screen.ask(messages =>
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

  private async presentSelectMessageAlert(contacts: string[]) {
    const options = this.campaigns.savedAndConfirmedMessage.map(campaign => ({
      label: `${campaign.state} ${viewDate(campaign.lastModifiedDate, this.shop.timeZone, 'dd MMM hh:mm')}`,
      value: campaign,
    }));
    const question = { header: 'Select a Previously Sent Message', options, ok: 'Ok' };
    const earlier = await this.screen.ask(messages => messages.choose(question));
    const reached = new Set(earlier?.recipientGroup?.deduplicatedContacts);
    return earlier && contacts.filter(contact => !reached.has(contact));
  }

  async deleteRecipient(draft: Draft, name: string) {
    const question = { header: 'Delete Recipient Group', message: 'Are you sure you want to delete this recipients group?', ok: 'Confirm' };
    if (await this.screen.ask(messages => messages.confirm(question))) draft.deleteExtractData(name);
  }

  async checkTotalRecipients({ recipientGroup: { deduplicatedContacts = [] } }: Draft) {
    const { user } = this.gv;
    if (!user?.admin || !user.developer || !deduplicatedContacts.length) return;
    await this.screen.ask(messages =>
      messages.form({
        header: 'Total Recipient',
        subHeader: '(adm/dev)',
        cssClass: 'wide servora textarea_size3',
        fields: { numbers: { type: 'textarea', value: deduplicatedContacts.map(contact => `${contact}\n`).join('') } },
        buttons: [],
      }),
    );
  }
}
