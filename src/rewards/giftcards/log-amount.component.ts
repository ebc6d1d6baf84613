/*
 * Draws the amount of one log line. A cancelled or refunded line shows a word in place of a
 * figure, whatever amounts it holds. Otherwise an added amount gets a plus sign, and what is left
 * shows as a payment with a minus sign.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonText } from '@ionic/angular/ion-text';
import type { StatementLine } from '#records/giftcards';
import { PricePipe } from '#ui';

/** What a line of a card's log did to the balance. */
@Component({
  selector: 'app-log-amount',
  imports: [IonText, PricePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sv-money' },
  template: `
    @let line = entry();
    @if (line.status === 'cancel' || line.status === 'refund') {
      <ion-text color="medium">{{ line.status === 'cancel' ? 'Cancelled' : 'Refunded' }}</ion-text>
    } @else if (line.topUpAmount ?? line.topupAmount; as added) {
      <ion-text color="success">+{{ added | price }}</ion-text>
    } @else {
      -{{ line.giftcardPaid ?? 0 | price }}
    }
  `,
  styles: `
    :host {
      flex: none;
      font-weight: 750;
    }
  `,
})
export class LogAmountComponent {
  /**
   * topupAmount is read only when topUpAmount is null or undefined. A line with no amount at all
   * reads as a payment of 0.
   */
  readonly entry = input.required<StatementLine>();
}
