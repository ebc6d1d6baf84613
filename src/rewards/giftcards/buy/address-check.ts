/*
 * Mails a four-digit code to the buyer's address and moves the shared order on once the same code
 * is typed. Sending starts a countdown of 180 seconds, which stops when the code is right, the
 * mail fails, another address is wanted or the time is up. The outcome is written to
 * `order.process`: 'second' once the mail is out, 'third' for the right code, and the empty step
 * when time has run out.
 */
import { inject } from '@angular/core';
import { CloudFunctions, type Held } from '#platform';
import { randomDigits, twoDigits } from '#records';
import { hadTooManyTries, Messages, TOO_MANY_TRIES } from '#ui';
import type { CardOrder } from './card-order';

const CODE_SECONDS = 180;

/** The buyer shows that his address is his own, by typing the code that was mailed there. */
export class AddressCheck {
  private readonly functions = inject(CloudFunctions);
  private readonly messages = inject(Messages);

  code = '';
  /** Seconds left for the code. */
  verificationTimeout = CODE_SECONDS;
  sendEmailLoading = false;
  private verificationCode?: string;

  constructor(
    private readonly order: CardOrder,
    private readonly held: Held,
  ) {}

  get codeValidation() {
    return this.code.length === 4;
  }

  get timeRemaining() {
    // 119 seconds are 1 minute and 59 seconds, shown as 01:59.
    return [Math.floor(this.verificationTimeout / 60), this.verificationTimeout % 60].map(twoDigits).join(':');
  }

  async checkEmailAddress() {
    this.code = '';
    // Every mail gets a new code, so the one from an earlier mail is no longer accepted.
    this.verificationCode = randomDigits(4);
    this.sendEmailLoading = true;
    // The countdown starts before the request, so the time that sending takes is part of the 180
    // seconds.
    this.startCountdown();
    const request = { emailAddress: this.order.emailAddress, code: this.verificationCode };
    let reason: string | undefined;
    const sending = this.functions.call<{ code?: string } | null>('sendVerificationEmail', request).catch((error: unknown) => {
      // Any other error leaves `reason` undefined, and the alert falls back to its default text.
      if (hadTooManyTries(error)) reason = TOO_MANY_TRIES;
      return null;
    });
    const reply = await this.held.latest('code', sending);
    this.sendEmailLoading = false;
    if (reply?.code) return void (this.order.process = 'second');
    this.held.release('countdown');
    this.showSendEmailAlert(reason);
  }

  tryAgainSendVerificationEmail() {
    this.order.process = 'first';
    return this.checkEmailAddress();
  }

  checkCode() {
    if (!this.codeValidation) return;
    // A wrong code changes neither the step nor the countdown.
    if (this.code !== this.verificationCode) return this.showVerificationEmailAlert();
    this.held.release('countdown');
    this.order.process = 'third';
  }

  /** For another address. */
  enterAnew() {
    this.held.release('countdown');
    this.order.emailAddress = '';
    this.order.process = 'first';
  }

  /** It goes by the clock: a phone stops its timers while its owner looks for the mail. */
  private startCountdown() {
    const end = Date.now() + CODE_SECONDS * 1000;
    this.verificationTimeout = CODE_SECONDS;
    this.held.every('countdown', 1000, () => {
      // Worked out from the fixed end, not counted down, so ticks that were missed do not lengthen
      // the time.
      const left = Math.round((end - Date.now()) / 1000);
      this.verificationTimeout = Math.max(left, 0);
      // Zero is still shown as 00:00; the code runs out on the first tick that rounds below it.
      if (left >= 0) return;
      this.held.release('countdown', 'code');
      // The time can run out while the mail is still being sent, so the loading state is ended
      // here too.
      this.sendEmailLoading = false;
      this.order.process = '';
    });
  }

  private showSendEmailAlert(reason = 'Verification code send fail..') {
    void this.messages.alert({ header: 'Send Fail..', message: reason });
  }

  private showVerificationEmailAlert() {
    void this.messages.alert({ header: 'Verification Fail', message: 'Email verification failed.' });
  }
}
