import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { GlobalVarService } from '#app';
import { CloudFunctions, DeviceStorage, environment, FailureLog, Held } from '#platform';
import { type Dropin, PaymentPlatform } from '#platform/payments';
import { isPlainEmail, randomDigits, roundToCent, type Shop, twoDigits } from '#records';
import { type Dedication, LONGEST_MESSAGE, LONGEST_NAME, minimumOf, USUAL_MESSAGE, wordsOf } from '#records/giftcards';
import { USUAL_FEE_RATE } from '#records/sale';
import { Dialogs, hadTooManyTries, type Inputs, Messages, TOO_MANY_TRIES } from '#ui';
import { UiModule } from '#ui/controls';
import { EmailFieldComponent } from '../email-field.component';
import { SendingEmailComponent } from '../sending-email.component';
import { sendEGiftcardExec } from './sale-issue';
import { checkWebPaymethod, tellEarlier, unmount } from './sale-payment';

const CODE_SECONDS = 180;

/** The empty step stands for a code whose time has run out. */
type Step = 'start' | 'first' | 'second' | '' | 'third' | 'fourth' | 'pay' | 'isOnPaying' | 'reconfirm' | 'done';

/** A customer buys an e-gift card of one shop, step by step, and has it mailed to somebody. */
@Component({
  selector: 'app-giftcard-sale',
  imports: [UiModule, EmailFieldComponent, SendingEmailComponent],
  templateUrl: './giftcard-sale.component.html',
  styleUrl: './giftcard-sale.component.scss',
})
export class GiftcardSaleComponent implements OnInit, OnDestroy {
  declare readonly opensWith: Inputs<GiftcardSaleComponent, 'shopkey' | 'shopdata'>;

  shopkey = '';
  shopdata: Shop = {};
  process: Step = 'start';
  agree = true;
  /** A developer tries the sale out. */
  testStart = false;

  emailAddress = '';
  code = '';
  /** Seconds left for the code. */
  verificationTimeout = CODE_SECONDS;
  sendEmailLoading = false;
  private verificationCode?: string;

  recipientEmailAddress = '';
  recipientName = '';
  message = '';
  senderName = '';

  readonly freqAmount = [50, 100, 150, 200];
  isCustom = false;
  customAmount: number | null = null;
  /** Dollars. */
  selectedAmount = 0;

  dropin?: Dropin;
  paymethodLoading = false;
  countRetryPayMethod = 0;
  /** A request that may move money is under way. */
  isOnPaying = false;
  /** Of the latest payment. */
  giftcardUUID?: string;
  verificationGiftcardCode?: string;
  /** The connection was lost while paying: nobody knows yet whether the card was charged. */
  isUndecided = false;
  shopperRef?: string;
  isIssuing = false;

  readonly held = new Held();
  readonly gv = inject(GlobalVarService);
  readonly functions = inject(CloudFunctions);
  readonly platform = inject(PaymentPlatform);
  readonly failures = inject(FailureLog);
  readonly storage = inject(DeviceStorage);
  readonly messages = inject(Messages);
  readonly dialogs = inject(Dialogs);
  protected readonly limits = { name: LONGEST_NAME, message: LONGEST_MESSAGE };
  protected readonly usualMessage = USUAL_MESSAGE;

  get emailValidation() {
    return isPlainEmail(this.emailAddress);
  }

  get recipientEmailValidation() {
    return isPlainEmail(this.recipientEmailAddress);
  }

  get codeValidation() {
    return this.code.length === 4;
  }

  get timeRemaining() {
    return [Math.floor(this.verificationTimeout / 60), this.verificationTimeout % 60].map(twoDigits).join(':');
  }

  get dedication(): Dedication {
    const { emailAddress: purchaserEmail, recipientEmailAddress, recipientName, message, senderName } = this;
    return { purchaserEmail, recipientEmailAddress, recipientName, message, senderName };
  }

  get words() {
    return wordsOf(this);
  }

  ngOnInit() {
    this.senderName = this.gv.user?.name?.slice(0, LONGEST_NAME) ?? '';
    void tellEarlier(this);
  }

  ngOnDestroy() {
    unmount(this);
    this.held.releaseAll();
  }

  dismiss() {
    return this.dialogs.close(this);
  }

  openTerms() {
    this.gv.openWindow(`${environment.appWebOrigin}/gc-term-and-conditions`);
  }

  startTest() {
    this.testStart = true;
    this.process = 'third';
  }

  // The buyer's address

  async checkEmailAddress() {
    this.code = '';
    this.verificationCode = randomDigits(4);
    this.sendEmailLoading = true;
    this.startCountdown();
    const request = { emailAddress: this.emailAddress, code: this.verificationCode };
    let reason: string | undefined;
    const sending = this.functions.call<{ code?: string } | null>('sendVerificationEmail', request).catch((error: unknown) => {
      if (hadTooManyTries(error)) reason = TOO_MANY_TRIES;
      return null;
    });
    const reply = await this.held.latest('code', sending);
    this.sendEmailLoading = false;
    if (reply?.code) return void (this.process = 'second');
    this.held.release('countdown');
    this.showSendEmailAlert(reason);
  }

  tryAgainSendVerificationEmail() {
    this.process = 'first';
    return this.checkEmailAddress();
  }

  checkCode() {
    if (!this.codeValidation) return;
    if (this.code !== this.verificationCode) return this.showVerificationEmailAlert();
    this.held.release('countdown');
    this.process = 'third';
  }

  /** It goes by the clock: a phone stops its timers while its owner looks for the mail. */
  private startCountdown() {
    const end = Date.now() + CODE_SECONDS * 1000;
    this.verificationTimeout = CODE_SECONDS;
    this.held.every('countdown', 1000, () => {
      const left = Math.round((end - Date.now()) / 1000);
      this.verificationTimeout = Math.max(left, 0);
      if (left >= 0) return;
      this.held.release('countdown', 'code');
      this.sendEmailLoading = false;
      this.process = '';
    });
  }

  private showSendEmailAlert(reason = 'Verification code send fail..') {
    void this.messages.alert({ header: 'Send Fail..', message: reason });
  }

  private showVerificationEmailAlert() {
    void this.messages.alert({ header: 'Verification Fail', message: 'Email verification failed.' });
  }

  // The amount

  selectAmount(choice: number | 'custom') {
    this.isCustom = choice === 'custom';
    this.selectedAmount = choice === 'custom' ? 0 : choice;
    this.customAmount = null;
  }

  validCustomAmount() {
    const dollars = Number(this.customAmount);
    this.selectedAmount = Number.isFinite(dollars) ? roundToCent(dollars) : 0;
  }

  /** It is shown, but only the card's amount is charged. */
  getProcessingFee() {
    return roundToCent((this.selectedAmount * (this.shopdata.customer_options?.customerFeeRate || USUAL_FEE_RATE)) / 100);
  }

  private showAmountAlert(minimum: number) {
    const message = minimum
      ? `The minimum purchase amount is $${minimum}.\nPlease enter an amount greater than the minimum purchase amount.`
      : 'You entered an incorrect amount.\nPlease check the amount.';
    void this.messages.alert({ header: 'Incorrect Amount', message });
  }

  // From step to step

  async goToNextProcess() {
    if (this.process === 'start') this.process = 'first';
    else if (this.process === 'third') this.process = 'fourth';
    else if (this.process === 'fourth') await this.checkOut();
  }

  toPrevProcess() {
    if (this.process === 'fourth') {
      this.process = 'third';
    } else if (this.process === 'pay') {
      unmount(this);
      this.process = 'fourth';
    } else {
      this.held.release('countdown');
      this.emailAddress = '';
      this.process = 'first';
    }
  }

  sendEGiftCard() {
    return sendEGiftcardExec(this);
  }

  private async checkOut() {
    const minimum = minimumOf(this.shopdata);
    const isTooLow = this.selectedAmount <= 0 || this.selectedAmount < minimum;
    if (isTooLow && !this.testStart) return this.showAmountAlert(minimum);
    this.process = 'pay';
    await checkWebPaymethod(this, this.selectedAmount);
  }
}
