import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { card } from 'ionicons/icons';
import { useIcons } from '../icons';

useIcons({ card });

/** By the brand's letters in lower case. The gateway and the wallets spell them differently. */
const MARKS: Partial<Record<string, string>> = {
  visa: 'VISA',
  amex: 'AMEX',
  americanexpress: 'AMEX',
  mastercard: 'Mastercard',
  discover: 'Discover',
  paypal: 'PayPal',
};

/** The mark of a saved card's brand, or a plain card where none is stored. */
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
  readonly mark = computed(() => MARKS[(this.brand() ?? '').toLowerCase().replace(/\s/g, '')]);
}
