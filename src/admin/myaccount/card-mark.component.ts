/*
 * Shows a payment brand as text, a plain card icon when there is no brand, and nothing at all for
 * a brand outside the table.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

const MARKS: Partial<Record<string, string>> = {
  Visa: 'VISA',
  AmEx: 'AMEX',
  MasterCard: 'Mastercard',
  discover: 'Discover',
  paypal: 'PayPal',
};

@Component({
  selector: 'app-card-mark',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (!brand()) {
      <ion-icon name="card" aria-hidden="true" />
    } @else if (mark()) {
      <span class="sv-mark">{{ mark() }}</span>
    }
  `,
})
export class CardMarkComponent {
  readonly brand = input<string>();
  /**
   * Keys match by exact case: 'discover' finds its mark, 'Discover' does not.
   */
  readonly mark = computed(() => MARKS[this.brand() ?? '']);
}
