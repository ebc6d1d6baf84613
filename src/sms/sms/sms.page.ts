import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { CloudFunctions, Database, environment, Held } from '#platform';
import { withZone } from '#records';
import type { RecentVisits, SubscriberList, TimeToSend } from '#records/campaign';
import { askOnce, Dialogs, Messages, modal, type Question, rich } from '#ui';
import { UiModule } from '#ui/controls';
import { ComposerComponent } from './composer/composer.component';
import { Draft } from './composer/draft';
import { checkTotalRecipients, deleteRecipient, openExtractDataModal, recipientOptionActionSheet } from './composer/recipients';
import { checkSendLaterDate, checkSendLaterTime, noticeReservedTimezone } from './composer/schedule';
import { confirmSendMessage, saveSendMessage } from './composer/sending';
import { takeUsedMessage } from './composer/used-messages';
import { CANCEL_SCHEDULED, DELETE_CARD, deleteCampaign, hideCard, openGuide } from './dashboard/card-actions';
import type { Campaign, DashboardCard, Guide, Sample } from './dashboard/cards';
import { DashboardComponent } from './dashboard/dashboard.component';
import { followDashboard, loadSubscribers } from './loading';

const creditHistoryModal = modal(() => import('../credit-history/credit-history.page').then(m => m.CreditHistoryPage), {
  cssClass: 'panel_modal',
});

/** A shop's SMS campaigns: the dashboard, and the composer while there is a `draft`. */
@Component({
  selector: 'app-sms',
  imports: [UiModule, DashboardComponent, ComposerComponent],
  templateUrl: './sms.page.html',
  styleUrl: './sms.page.scss',
})
export class SmsPage implements OnInit {
  readonly gv = inject(GlobalVarService);
  readonly db = inject(Database);
  readonly functions = inject(CloudFunctions);
  readonly dialogs = inject(Dialogs);
  readonly messages = inject(Messages);
  private readonly authdata = inject(AuthDataService);
  private readonly nav = inject(NavController);
  readonly held = new Held(inject(DestroyRef));

  /** Empty until the session knows the shop. */
  shopkey = '';
  shopname = '';
  timeZone = '';
  inProgressMessage: DashboardCard[] = [];
  completedMessage: DashboardCard[] = [];
  savedAndConfirmedMessage: Campaign[] = [];
  totalSubscribers?: number;
  totalSent?: number;
  expenseUntilNow?: number;
  extractSubscriberData?: SubscriberList;
  draft?: Draft;
  showStoreInfo = true;
  showPreview = false;
  isOutOfReach = false;
  isAwaitingVisits = false;
  isSubmitting = false;
  private visits?: Promise<RecentVisits>;

  get showContainer() {
    return this.draft ? 'sendMessage' : 'dashboard';
  }

  async ngOnInit() {
    const shop = await this.held.latest('shop', this.authdata.knownShop());
    if (!shop) return void this.nav.navigateRoot('/home');
    this.shopkey = shop.id;
    this.shopname = this.gv.user?.shopname ?? shop.data.name ?? '';
    this.timeZone = withZone(shop.data).timeZoneId!;
    followDashboard(this);
    await loadSubscribers(this);
  }

  // Between the two views

  newMessage() {
    if (!this.draft && this.shopkey) this.initializeVariables(this.shopname, draft => draft.defaultRecipientGroup());
  }

  continueMessage(card: Campaign) {
    this.initializeVariables(card.from, draft => {
      [draft.id, draft.saved] = [card.id, card];
      draft.getTotalRecipientAndExpense(card.recipientGroup ?? {});
      draft.takeUp(card, this.timeZone);
    });
  }

  reSendMessage(card: Campaign) {
    this.initializeVariables(card.from, draft => {
      draft.defaultRecipientGroup();
      draft.takeUp(card, this.timeZone);
    });
  }

  copyMessage({ subTitle, message }: Sample) {
    this.initializeVariables(this.shopname, draft => {
      draft.defaultRecipientGroup();
      draft.setText(`${subTitle}\n${message}`);
    });
  }

  async dashboardButton() {
    if (this.isSubmitting) return;
    const question = {
      header: 'What you wrote will be lost.',
      message: rich`<b>Are you sure you want to go back?</b>`,
      ok: 'Yes, Confirm',
    };
    if (!this.draft?.dataChanged || (await this.ask(messages => messages.confirm(question)))) this.draft = undefined;
  }

  async backButton() {
    await (this.draft ? this.dashboardButton() : this.nav.navigateBack('/home'));
  }

  // The dashboard

  showStoreInfoCards() {
    this.showStoreInfo = !this.showStoreInfo;
  }

  openCreditHistoryModal() {
    return this.dialogs.open(this.held, creditHistoryModal, { timeZone: this.timeZone });
  }

  openGuideModal(card: Guide) {
    return openGuide(this, card);
  }

  deleteCard(card: Campaign) {
    return deleteCampaign(this, card, DELETE_CARD);
  }

  cancelMessage(card: Campaign) {
    return deleteCampaign(this, card, CANCEL_SCHEDULED);
  }

  changeShowFalse(card: Campaign | Sample) {
    return hideCard(this, card);
  }

  // The composer

  onSavedAndConfirmedMessageChange(draft: Draft) {
    return takeUsedMessage(this, draft);
  }

  openExtractDataModal(draft: Draft) {
    return openExtractDataModal(this, draft);
  }

  recipientOptionActionSheet(draft: Draft, group: Draft['groups'][number]) {
    return recipientOptionActionSheet(this, draft, group);
  }

  deleteRecipient(draft: Draft, name: string) {
    return deleteRecipient(this, draft, name);
  }

  checkTotalRecipients(draft: Draft) {
    return checkTotalRecipients(this, draft);
  }

  noticeReservedTimezone(draft: Draft, choice: TimeToSend) {
    return noticeReservedTimezone(this, draft, choice);
  }

  checkSendLaterDate(draft: Draft) {
    return checkSendLaterDate(this, draft);
  }

  checkSendLaterTime(draft: Draft) {
    return checkSendLaterTime(this, draft);
  }

  saveSendMessage(draft: Draft) {
    return saveSendMessage(this, draft);
  }

  confirmSendMessage(draft: Draft) {
    return confirmSendMessage(this, draft);
  }

  // For its parts

  /** Read once, unless that fails. */
  recentVisits(): Promise<RecentVisits> {
    return (this.visits ??= this.functions.call<RecentVisits>('smsVisits', { shopkey: this.shopkey }).catch(error => {
      this.visits = undefined;
      throw error;
    }));
  }

  /** One question at a time, which goes with the page. */
  ask<Answer>(question: (messages: Messages) => Question<Answer>) {
    return askOnce(this.held, 'question', () => question(this.messages));
  }

  tell({ header, text, button = 'OK' }: { header?: string; text: string; button?: string }) {
    return askOnce(this.held, text, () => this.messages.alert({ header, message: rich`<b>${text}</b>`, buttons: [button] }));
  }

  private initializeVariables(from: string | undefined, fill: (draft: Draft) => void) {
    const draft = new Draft(this.db.newId(), from ?? this.shopname, this.extractSubscriberData?.webOrigin ?? environment.appWebOrigin);
    fill(draft);
    if (this.extractSubscriberData) draft.takeSubscribers(this.extractSubscriberData);
    this.draft = draft;
  }
}
