/*
 * Renders a success mark, an amount and one button, whose tap calls `done`. The pipe binds last in
 * the template, so a missing `amount` becomes 0 before `price` formats it. Nothing is stored or
 * fetched here; leaving goes through `Dialogs`.
 */
import { Component, inject } from '@angular/core';
import { Dialogs, type Inputs } from '#ui';
import { UiModule } from '#ui/controls';

/** Confirms a payment and leads back to the board. */
@Component({
  selector: 'app-paydone',
  imports: [UiModule],
  template: `
    <ion-content>
      <main>
        <ion-icon name="checkmark-circle" color="success" aria-hidden="true" />
        <ion-text class="sv-money" color="danger">{{ amount ?? 0 | price }}</ion-text>
        <h1>Payment is complete!</h1>
        <ion-button size="large" color="dark" (click)="done()">Done</ion-button>
      </main>
    </ion-content>
  `,
  styles: `
    main {
      display: grid;
      place-content: center stretch;
      gap: var(--sv-16);
      max-width: 420px;
      min-height: 100%;
      margin: auto;
      padding: var(--sv-24);
      text-align: center;
    }
    ion-icon {
      justify-self: center;
      font-size: 5rem;
    }
    ion-text {
      font-size: var(--sv-3xl);
      font-weight: 750;
    }
  `,
})
export class PaydonePage {
  /**
   * `declare` keeps both fields to the type level: they have no value at run time and must not be
   * read.
   */
  declare readonly opensWith: Inputs<PaydonePage, never, 'amount'>;
  declare readonly closesWith: { navback: true };

  private readonly dialogs = inject(Dialogs);

  amount?: number;

  done() {
    return this.dialogs.leave(this, '/orderrecords', { navback: true });
  }
}
