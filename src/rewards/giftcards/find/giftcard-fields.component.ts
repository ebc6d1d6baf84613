/*
 * Offers two inputs for a card's number and CVV, both bound two ways to the parent, which does the
 * lookup. Enter in the CVV field emits `entered` without checking either value, so the parent has
 * to cope with empty ones.
 */
import { ChangeDetectionStrategy, Component, input, model, output } from '@angular/core';
import { groupedNumber } from '#records/giftcards';
import { UiModule } from '#ui/controls';

/** A gift card's number and CVV, as staff type them. */
@Component({
  selector: 'app-card-fields',
  imports: [UiModule],
  template: `
    <ion-input
      class="sv-field"
      labelPlacement="stacked"
      inputmode="numeric"
      placeholder="e.g. 1234 5678 9012 3456"
      [maxlength]="20"
      [readonly]="locked()"
      [(ngModel)]="number"
      (ionBlur)="number.set(grouped(number()))"
    >
      <div slot="label">Card Number <ion-text color="medium">16 digits</ion-text></div>
    </ion-input>
    <ion-input
      class="sv-field"
      labelPlacement="stacked"
      type="password"
      inputmode="numeric"
      autocomplete="one-time-code"
      placeholder="***"
      [maxlength]="3"
      [readonly]="locked()"
      [(ngModel)]="cvv"
      (keyup.enter)="entered.emit()"
    >
      <div slot="label">CVV <ion-text color="medium">3 digits</ion-text></div>
    </ion-input>
  `,
  styles: `
    // Side by side only where the whole number can be read.
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: var(--sv-8);
    }
    ion-input {
      flex: 1 1 7rem;
    }
    ion-input:first-child {
      flex: 3 1 15.5rem;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class GiftcardFieldsComponent {
  readonly number = model.required<string>();
  readonly cvv = model.required<string>();
  /**
   * Makes both inputs read-only, while their values stay visible and bound.
   */
  readonly locked = input(false);
  readonly entered = output();

  /**
   * A template reaches only members of its class, hence this field for an imported function. It
   * runs when the number field loses focus, so the text is not rearranged under the cursor during
   * typing.
   */
  protected readonly grouped = groupedNumber;
}
