/*
 * Carries out what the panel's tools do when pressed: navigating, asking first, or opening a
 * modal. Plain destinations replace the navigation root or are pushed forward, so the choice of
 * method decides whether the panel stays behind the new page. Screens meant for guests first go
 * through a question, and navigation follows only on agreement. Questions and dialogs come from
 * the `Questions` object handed to the constructor.
 */
import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { agreesToLock, enterCustomerTablet, guestsCanLeave } from '#app/tablet-entry';
import { DeviceStorage } from '#platform';
import { modal } from '#ui';
import type { Questions } from '../questions';

/**
 * The import sits inside a function, so the component's code is fetched when that function runs,
 * not when the panel loads.
 */
const loyaltyModal = modal(() => import('../../loyalty/loyalty.component').then(m => m.LoyaltyComponent), {
  cssClass: 'loyaltyPopup',
  htmlAttributes: { 'aria-label': 'Loyalty Program' },
});

const chatbotModal = modal(() => import('../../chatbot/chatbot.component').then(m => m.ChatbotComponent), {
  cssClass: 'chatbot',
  htmlAttributes: { 'aria-label': 'Support' },
});

/** The ways from the business panel into its tools. */
export class Entries {
  readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly storage = inject(DeviceStorage);
  private readonly nav = inject(NavController);

  constructor(private readonly questions: Questions) {}

  openAsRoot(address: string) {
    void this.nav.navigateRoot(address);
  }

  movepage(route: string, target: string) {
    // The target goes into the query as it is, so it must already be fit for an address:
    // '/myaccount' and 'notiview' give '/myaccount?target=notiview'.
    void this.nav.navigateForward(`${route}?target=${target}`);
  }

  openshop(shopkey: string, shopname: string) {
    // Passed as an array, the shop's name is encoded as a segment of its own, so a space or slash
    // in it cannot break the route.
    void this.nav.navigateForward(['/home/list/shop', shopkey, shopname]);
  }

  enterCustomerTable() {
    const { gv, authdata, storage, nav } = this;
    return enterCustomerTablet({ gv, authdata, storage, nav, messages: this.questions.messages });
  }

  async openWaitlist() {
    const address = await this.questions.messages.sheet({
      header: 'Waitlist',
      subHeader: guestsCanLeave(this.authdata),
      buttons: [{ text: 'Customer Waitlist Screen', value: '/queue' }, { text: 'Staff Waitlist Screen', value: '/queuesetting' }, 'Cancel'],
    });
    if (address) this.openAsRoot(address);
  }

  async openSecondDisplay() {
    // Only null or undefined from `guestsCanLeave` brings in this fallback text; an empty string
    // would be kept.
    const message = guestsCanLeave(this.authdata) ?? 'to exit the customer screen. You must enter the password for management';
    const agreed = await this.questions.messages.confirm({ header: 'Enter Customer Screen', message, ok: 'Confirm' });
    if (agreed) await this.nav.navigateForward('/cview');
  }

  async openGuestScreen(screen: string, address: string) {
    const { heldInView, messages } = this.questions;
    if (await agreesToLock(heldInView, screen, { authdata: this.authdata, messages })) this.openAsRoot(address);
  }

  openSMSmarketing() {
    this.openAsRoot('/sms');
  }

  openExpenseManage() {
    void this.nav.navigateForward('/expense-manage');
  }

  async openLoyaltyModal() {
    await this.questions.dialogs.open(this.questions.heldInView, loyaltyModal, {});
  }

  runChatbot() {
    return this.createChatbotModal();
  }

  private async createChatbotModal() {
    await this.questions.dialogs.open(this.questions.heldInView, chatbotModal, {});
  }
}
