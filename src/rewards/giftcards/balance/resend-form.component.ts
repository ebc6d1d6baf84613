/*
 * Takes a buyer from the code of an invoice to a card that is mailed once more. `resendProcess`
 * holds the step: an accepted code leads from 'verify' to 'resend', `rewriteRecipientEmail` opens
 * the address, and sending ends in 'done' or, after an alert, back at 'resend'. The card that came
 * with the code is kept here and is the one sent, so nothing goes out before a code was accepted.
 */
import { Component, DestroyRef, inject, Input, output } from '@angular/core';
import { Held } from '#platform';
import { type GiftCard, isPlainEmail } from '#records';
import { giftMailOf, validityTexts } from '#records/giftcards';
import { Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { GiftcardService } from '..';
import { EmailFieldComponent } from '../email-field.component';
import { SendingEmailComponent } from '../sending-email.component';
import { alertOf, NOT_SENT, WRONG_CODE } from './alerts';

const DONE_MS = 2000;

/** A buyer proves the purchase with the code of their invoice, and has the card sent again. */
@Component({
  selector: 'app-resend-form',
  imports: [UiModule, EmailFieldComponent, SendingEmailComponent],
  templateUrl: './resend-form.component.html',
  styleUrl: './resend-form.component.scss',
})
export class ResendFormComponent {
  @Input({ required: true }) uuid = '';
  readonly finished = output();

  resendProcess: 'verify' | 'resend' | 'rewrite' | 'sendEmailLoading' | 'done' = 'verify';
  verificationCode = '';
  recipientEmailAddress = '';
  isChecking = false;

  /** The cloud tells it only for the right code. */
  private giftcard?: GiftCard | null;
  private readonly held = new Held(inject(DestroyRef));
  private readonly giftcardService = inject(GiftcardService);
  private readonly messages = inject(Messages);

  get recipientEmailValidation() {
    return isPlainEmail(this.recipientEmailAddress);
  }

  async validateGiftcardCode() {
    if (this.isChecking) return;
    this.isChecking = true;
    try {
      // A code that is not three characters long gets the same alert as a wrong one, without a
      // request.
      this.giftcard = this.verificationCode.length === 3 ? await this.giftcardService.readAsBuyer(this.uuid, this.verificationCode) : null;
      if (this.giftcard) this.resendProcess = 'resend';
      else void this.messages.alert(WRONG_CODE);
    } catch (error) {
      void this.messages.alert(alertOf(error));
    } finally {
      this.isChecking = false;
    }
  }

  rewriteRecipientEmail() {
    this.resendProcess = 'rewrite';
  }

  async resendGiftcard() {
    const { giftcard } = this;
    // Sending starts only from 'rewrite', and the step changes before the first `await`, so a
    // second press ends here.
    if (!giftcard || this.resendProcess !== 'rewrite') return;
    this.resendProcess = 'sendEmailLoading';
    // The validity counts from the card's activation, so sending it again does not prolong it.
    const gift = giftMailOf(giftcard, giftcard.amount, validityTexts(giftcard.activatedAt), this.recipientEmailAddress);
    if (await this.held.latest('sending', this.giftcardService.resend(gift))) {
      this.resendProcess = 'done';
      this.held.after('done', DONE_MS, () => this.finished.emit());
    } else {
      await this.messages.alert(NOT_SENT);
      // The card is kept, so the buyer can try another address without typing the code again.
      this.resendProcess = 'resend';
    }
  }
}
