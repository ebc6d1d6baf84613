import { inject } from '@angular/core';
import { Database, environment } from '#platform';
import { mainTextOf } from '#records/campaign';
import type { Choice } from '#ui';
import type { CampaignShop } from '../campaign-shop';
import type { Campaigns } from '../dashboard/campaigns';
import type { Campaign, Sample } from '../dashboard/cards';
import type { SmsScreen } from '../sms-screen';
import { Draft } from './draft';

const LABEL_LENGTH = 20;
const savedAndConfirmedMessageOptions = { header: 'Select a message', message: 'It will be overwritten your current message.' };

/** The composer is open while there is a `draft`: a new message, or one that goes on from an earlier one. */
export class Writing {
  private readonly db = inject(Database);

  draft?: Draft;
  showPreview = false;

  constructor(
    private readonly shop: CampaignShop,
    private readonly campaigns: Campaigns,
    private readonly screen: SmsScreen,
  ) {}

  newMessage() {
    const { shopkey, shopname } = this.shop;
    if (!this.draft && shopkey) this.initializeVariables(shopname, draft => draft.defaultRecipientGroup());
  }

  continueMessage(card: Campaign) {
    this.initializeVariables(card.from, draft => {
      [draft.id, draft.saved] = [card.id, card];
      draft.getTotalRecipientAndExpense(card.recipientGroup ?? {});
      draft.takeUp(card, this.shop.timeZone);
    });
  }

  reSendMessage(card: Campaign) {
    this.initializeVariables(card.from, draft => {
      draft.defaultRecipientGroup();
      draft.takeUp(card, this.shop.timeZone);
    });
  }

  copyMessage({ subTitle, message }: Sample) {
    this.initializeVariables(this.shop.shopname, draft => {
      draft.defaultRecipientGroup();
      draft.setText(`${subTitle}\n${message}`);
    });
  }

  private initializeVariables(from: string | undefined, fill: (draft: Draft) => void) {
    const { shopname, extractSubscriberData } = this.shop;
    const draft = new Draft(this.db.newId(), from ?? shopname, extractSubscriberData?.webOrigin ?? environment.appWebOrigin);
    fill(draft);
    if (extractSubscriberData) draft.takeSubscribers(extractSubscriberData);
    this.draft = draft;
  }

  /** Puts the text of an earlier campaign in place of the typed one. */
  async onSavedAndConfirmedMessageChange(draft: Draft) {
    const options: Choice<string | undefined>[] = this.campaigns.savedAndConfirmedMessage.map(({ message = '' }) => ({
      label: message.slice(0, LABEL_LENGTH),
      value: message,
    }));
    if (!options.length) options.push({ label: 'no saved message', value: undefined, disabled: true });
    const selectedMessage = await this.screen.ask(messages => messages.choose({ ...savedAndConfirmedMessageOptions, options }));
    if (selectedMessage !== undefined) draft.validMessageLength(mainTextOf(selectedMessage));
  }
}
