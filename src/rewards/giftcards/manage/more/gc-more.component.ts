/*
 * Shows the actions for a single card in a dialog: reading its CVV, sending its e-gift card again
 * and removing it. What is listed depends on the user and on whether the card was bought in the
 * app. Resending runs from a question, by way of an address form if needed, to one method that
 * sends the mail, reports the outcome and closes the dialog.
 */
import { Component, inject } from '@angular/core';
import { mail } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Database } from '#platform';
import { giftcardPath, isPlatformStaff } from '#records';
import { giftMailOf, validityTexts } from '#records/giftcards';
import { Dialogs, type Inputs, Messages, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { GiftcardService } from '../..';
import type { ListedCard } from '../listing';

useIcons({ mail });

/** What the platform's staff can do about one card. */
@Component({
  selector: 'app-gc-more',
  imports: [UiModule],
  template: `
    <ion-list>
      @if (isPlatformStaff) {
        <ion-item
          >CVV (adm/dev) <b slot="end" class="sv-money">{{ giftcard.cvv }}</b></ion-item
        >
      }
      @if (giftcard.isAppPurchase) {
        <ion-item button [detail]="false" (click)="resendEGiftcard()">
          Resend e-GiftCard <ion-icon slot="end" name="mail" aria-hidden="true" />
        </ion-item>
      }
      @if (isPlatformStaff) {
        <ion-item button lines="none" [detail]="false" (click)="deleteGiftcard()">
          Remove Giftcard <ion-icon slot="end" name="trash" color="red" aria-hidden="true" />
        </ion-item>
      }
    </ion-list>
  `,
})
export class GcMoreComponent {
  /**
   * Only a type: `declare` leaves no field at run time. It names the input that the opener has to
   * give.
   */
  declare readonly opensWith: Inputs<GcMoreComponent, 'giftcard'>;

  /**
   * Set from outside before the template reads it, hence no default.
   */
  giftcard!: ListedCard;

  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly giftcardService = inject(GiftcardService);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  get isPlatformStaff() {
    // Inside the getter the bare name means the imported function, not the getter itself, so this
    // does not recurse.
    return isPlatformStaff(this.gv.user);
  }

  /** Its log stays. */
  async deleteGiftcard() {
    // The admin flag is tested first, so nobody without it even gets the question. Anything but a
    // confirmation ends here with the card untouched.
    if (!this.gv.user?.admin || !(await this.messages.confirm({ header: 'Delete Card', subHeader: 'admin only', ok: 'Confirm' }))) return;
    // A failed deletion is caught and told to the user, so the returned promise still resolves.
    await this.db
      .delete(giftcardPath(this.giftcard.id))
      .catch(error => tellFailure(this.messages, 'The gift card was not deleted.', error));
  }

  async resendEGiftcard() {
    const answer = await this.messages.alert({
      header: 'Resend E-Gift Card',
      message: `Would you like to resend E-Gift Card to ${this.giftcard.recipient?.recipientEmailAddress ?? ''}?`,
      buttons: ['Cancel', 'Modify Email', 'OK'],
    });
    // 'OK' sends without an address of its own. Any other answer that is not empty leads to the
    // form.
    if (answer === 'OK') await this.resendEGiftcardExec();
    else if (answer) await this.reEnterRecipientEmail();
  }

  async reEnterRecipientEmail() {
    const answer = await this.messages.form({ header: 'Re Enter Email Address', fields: { email: { type: 'email' } } });
    const address = answer?.values.email.trim();
    // A form that was closed, or an address of blanks only, sends nothing and leaves the dialog
    // open.
    if (address) await this.resendEGiftcardExec(address);
  }

  async resendEGiftcardExec(address?: string) {
    const { giftcard } = this;
    // The mail carries the amount first loaded, not what is left, and its validity counts from the
    // card's making. `address` stays undefined unless a new one was typed.
    const gift = giftMailOf(giftcard, giftcard.initAmount, validityTexts(giftcard.createdAt, 'short'), address);
    const isSent = await this.messages.while(this.giftcardService.resend(gift), 'resending e-gift card...');
    await this.messages.alert(
      isSent
        ? { header: 'Resend Gift Card Success', message: 'e-giftcard has been sent successfully' }
        : { header: 'Resend Gift Card Fail', message: 'e-giftcard resend failed' },
    );
    // Reached after either message, so a failed resend closes the dialog as well.
    await this.dialogs.close(this);
  }
}
