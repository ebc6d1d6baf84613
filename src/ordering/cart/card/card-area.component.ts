import { Component, Input, type OnChanges, type OnDestroy, type SimpleChanges } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { CardPayment } from './card-payment';

/** Where the drop-in stands. It is built anew whenever the amount changes or the customer's stored card is found, and using it chooses the card. */
@Component({
  selector: 'app-card-area',
  imports: [UiModule],
  template: `
    <div id="dropin-container" (click)="card.paying.changePaymentMethod('newcard')"></div>
    @if (card.paying.paymethodLoading) {
      <ion-spinner name="dots" aria-label="Loading payment methods" />
    } @else if (card.unavailable) {
      <div class="sv-remark">
        <ion-icon name="warning" aria-hidden="true" />
        <span>Cards cannot be taken just now.</span>
        <ion-button color="dark" (click)="card.checkWebPaymethod(amount)">Try again</ion-button>
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    ion-spinner {
      display: block;
      margin: var(--sv-16) auto;
    }
    span {
      flex: 1;
    }
  `,
})
export class CardAreaComponent implements OnChanges, OnDestroy {
  @Input({ required: true }) card!: CardPayment;
  /** The dollars that a card is charged now. */
  @Input({ required: true }) amount = 0;

  /** The stored card that the customer may use, which can change as they type who they are. */
  @Input() savedCardRef: string | null = null;

  ngOnChanges({ amount }: SimpleChanges) {
    // Loading changes what the cart around it shows, which must wait until this pass over the screen has ended.
    void Promise.resolve().then(() => (amount || this.card.isOutdated) && this.card.checkWebPaymethod(this.amount));
  }

  ngOnDestroy() {
    void Promise.resolve().then(() => this.card.unmount());
  }
}
