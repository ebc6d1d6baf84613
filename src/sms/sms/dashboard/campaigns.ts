import { inject } from '@angular/core';
import { Database, keepWatching, keepWatchingDoc } from '#platform';
import { campaignPath, campaignsPath, FIRST_SMS_SETTING, type SmsSetting, smsSettingPath } from '#records/campaign';
import { type AlertOptions, type Dialog, Dialogs, Messages, modal, rich, tellFailure } from '#ui';
import type { CampaignShop } from '../campaign-shop';
import type { SmsScreen } from '../sms-screen';
import { type Campaign, cardsOf, type DashboardCard, type Guide, type Sample, samplesFor } from './cards';

const guideFrame = { cssClass: 'panel_modal', backdropDismiss: false };
const guideModals: Record<Guide['id'], Dialog<object>> = {
  aboutSMS: modal(() => import('../../guide-show0/guide-show0.page').then(m => m.GuideShow0Page), guideFrame),
  dondont: modal(() => import('../../guide-show1/guide-show1.page').then(m => m.GuideShow1Page), guideFrame),
};
const creditHistoryModal = modal(() => import('../../credit-history/credit-history.page').then(m => m.CreditHistoryPage), {
  cssClass: 'panel_modal',
});

const DELETE_CARD = { header: 'Are you sure?', message: 'Do you want to delete this card?' };
const CANCEL_SCHEDULED = { message: rich`<b>Are you sure that you want to cancel the scheduled SMS?</b>` };

/** The shop's campaigns as the dashboard has them: their cards among samples and guides, and what they came to. */
export class Campaigns {
  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);

  inProgressMessage: DashboardCard[] = [];
  completedMessage: DashboardCard[] = [];
  savedAndConfirmedMessage: Campaign[] = [];
  totalSent?: number;
  expenseUntilNow?: number;
  showStoreInfo = true;
  isOutOfReach = false;

  constructor(
    private readonly shop: CampaignShop,
    private readonly screen: SmsScreen,
  ) {}

  follow() {
    const { db } = this;
    const { held } = this.screen;
    const { shopkey, shopname } = this.shop;
    const sampleSMS = samplesFor(shopname);
    let campaigns: Campaign[] | undefined;
    let setting: SmsSetting | undefined;
    const rebuild = () => {
      if (!campaigns || !setting) return;
      Object.assign(this, cardsOf(campaigns, setting, sampleSMS));
      [this.totalSent, this.expenseUntilNow] = [setting.totalSent ?? 0, setting.expenseUntilNow ?? 0];
    };

    held.open('campaigns', () =>
      keepWatching(
        db,
        { collection: campaignsPath(shopkey), where: [['show', '==', true]], orderBy: [['lastModifiedDate', 'desc']] },
        {
          next: ({ docs }) => {
            campaigns = docs.map(({ id, data }) => ({ ...data, id }));
            rebuild();
          },
        },
      ),
    );
    held.open('setting', () =>
      keepWatchingDoc(db, smsSettingPath(shopkey), {
        next: stored => {
          if (!stored) this.createSetting().catch(error => console.warn('The SMS settings were not created.', error));
          setting = stored ?? FIRST_SMS_SETTING;
          rebuild();
        },
        live: isLive => (this.isOutOfReach = !isLive),
      }),
    );
  }

  private createSetting() {
    const path = smsSettingPath(this.shop.shopkey);
    return this.db.transaction(async transaction => {
      if (!(await transaction.get(path))) transaction.set(path, FIRST_SMS_SETTING);
    });
  }

  showStoreInfoCards() {
    this.showStoreInfo = !this.showStoreInfo;
  }

  openCreditHistoryModal() {
    return this.dialogs.open(this.screen.held, creditHistoryModal, { timeZone: this.shop.timeZone });
  }

  async openGuideModal({ id, index }: Guide) {
    const { aborted } = await this.dialogs.open(this.screen.held, guideModals[id], {});
    if (!aborted) await this.turnOff('guideShow', index).catch(error => console.warn('The guide stays unread.', error));
  }

  deleteCard(card: Campaign) {
    return this.deleteCampaign(card, DELETE_CARD);
  }

  cancelMessage(card: Campaign) {
    return this.deleteCampaign(card, CANCEL_SCHEDULED);
  }

  async changeShowFalse(card: Campaign | Sample) {
    if (!(await this.screen.ask(messages => messages.confirm({ ...DELETE_CARD, ok: 'Confirm' })))) return;
    try {
      if ('state' in card) await this.db.update(campaignPath(this.shop.shopkey, card.id), { show: false });
      else await this.turnOff('sample', card.index);
    } catch (error) {
      tellFailure(this.messages, 'The card was not deleted.', error);
    }
  }

  /** Needs the server: a cancellation that waits on the device would not stop the sending. */
  private async deleteCampaign({ id }: Campaign, question: AlertOptions) {
    if (!(await this.screen.ask(messages => messages.confirm({ ...question, ok: 'Confirm' })))) return;
    try {
      const wasSent = await this.db.transaction(async transaction => {
        const path = campaignPath(this.shop.shopkey, id);
        const state = (await transaction.get(path))?.state;
        if (state === 'saved' || state === 'reserved') transaction.delete(path);
        return state === 'confirmed';
      });
      if (wasSent) await this.screen.tell({ header: 'Notice', text: 'This message has already been sent.' });
    } catch (error) {
      tellFailure(this.messages, 'The message was not deleted.', error);
    }
  }

  private turnOff(flags: 'guideShow' | 'sample', index: number) {
    const path = smsSettingPath(this.shop.shopkey);
    return this.db.transaction(async transaction => {
      const stored = await transaction.get(path);
      const changes = { [flags]: FIRST_SMS_SETTING[flags].map((_, at) => at !== index && stored?.[flags]?.[at] !== false) };
      if (stored) transaction.update(path, changes);
      else transaction.set(path, { ...FIRST_SMS_SETTING, ...changes });
    });
  }
}
