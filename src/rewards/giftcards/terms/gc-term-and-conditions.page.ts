/*
 * Shows the gift card terms as a numbered list of cards. The texts stand in one object, from
 * heading to paragraph, which the page turns into pairs for its template to loop over.
 */
import { Component } from '@angular/core';
import { UiModule } from '#ui/controls';

/**
 * The order here is the order on the page, and the numbers come from the position: 'Expiry' is
 * fourth and so reads "4. Expiry". Moving or inserting an entry renumbers those after it.
 */
const terms = {
  'Buying a card': 'A gift card is bought from a shop that uses Servora, at its counter or online. It is ready to use once it is bought.',
  'Where it is accepted':
    'A card is accepted at the shop that issued it, and at the partner shops that were named when it was issued. An e-gift card lists them in its email.',
  Paying:
    'Each payment is taken from the balance. When a bill is higher than the balance, the rest is paid in another way that the shop accepts.',
  Expiry:
    'A card is valid for three years from the date of issue. A top-up starts the three years anew. An expired card cannot be used or topped up.',
  'No cash': 'A card cannot be redeemed for cash or used to pay off credit. A payment that is refunded goes back onto the card.',
  'Keep it safe':
    'Whoever knows the number and the CVV can spend the card, so treat both like cash. A lost, stolen or damaged card is not replaced or refunded, but the shop can deactivate it.',
  'Your rights':
    'These terms do not limit the rights that consumer law gives you. For questions about a card, please contact the shop that issued it.',
};

/**
 * The back button goes to /giftcard when there is no page to go back to, as after opening the
 * address directly.
 */
@Component({
  selector: 'app-gc-term-and-conditions',
  imports: [UiModule],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button color="dark" text="" defaultHref="/giftcard" /></ion-buttons>
        <ion-title>Gift Card Terms</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <main tabindex="0">
        <h1>Gift Card Terms and Conditions</h1>
        @for (term of terms; track $index) {
          <section class="sv-card">
            <h3>{{ $index + 1 }}. {{ term[0] }}</h3>
            <p>{{ term[1] }}</p>
          </section>
        }
      </main>
    </ion-content>
  `,
  styleUrl: '../../reading.scss',
})
export class GcTermAndConditionsPage {
  /**
   * Object.entries keeps the written order for keys like these. A key made of digits alone would
   * jump to the front.
   */
  protected readonly terms = Object.entries(terms);
}
