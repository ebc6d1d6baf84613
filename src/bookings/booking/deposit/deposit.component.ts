/*
 * Takes a deposit's price and the object that pays it as inputs, and keeps a wallet button in step
 * with them. An effect mounts the button once `isReady` holds, and replaces it when the label or
 * the charge changes. The button's event goes to `payWithWallet` along with `fixOrder`, so the
 * order is made only at payment. Mounting and removing share one promise chain, which keeps them
 * in turn.
 */
import { afterRenderEffect, Component, computed, inject, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { logoApple } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Wallet } from '#platform/payments';
import { moneyText } from '#records';
import type { Deposit } from '#records/bookings';
import { useIcons } from '#ui';
import { CardMarkComponent } from '#ui/card-mark';
import type { DepositOrder, DepositPayment } from './deposit-payment';

useIcons({ logoApple });

/** What a new booking costs, and the ways to pay it. */
@Component({
  selector: 'app-booking-deposit',
  imports: [CardMarkComponent, FormsModule, IonIcon, IonRadio, IonRadioGroup],
  templateUrl: './deposit.component.html',
  styleUrl: './deposit.component.scss',
})
export class DepositComponent {
  readonly deposit = input.required<DepositPayment>();
  readonly price = input.required<Deposit>();
  readonly message = input<string>();
  readonly walletLabel = input.required<string>();
  /** Enough of the form is filled in for the wallet. */
  readonly isReady = input(false);
  readonly fixOrder = input.required<() => DepositOrder | undefined>();
  readonly canSkip = input(false);

  protected readonly gv = inject(GlobalVarService);
  protected readonly moneyText = moneyText;
  private readonly wallet = inject(Wallet);
  private readonly cents = computed(() => this.price().charge);
  private lastButton: Promise<unknown> = Promise.resolve();

  constructor() {
    // Runs after rendering, because the button is mounted into an element found by its selector.
    // The cleanup runs before the next pass and when the component is destroyed.
    afterRenderEffect(onCleanup => {
      if (this.isReady()) onCleanup(this.checkWebPaymethod(this.walletLabel(), this.cents()));
    });
  }

  protected get newCardLabel() {
    if (this.deposit().card) return 'Pay with New Card';
    return this.deposit().paytype ? 'Pay with Card' : 'Pay Now';
  }

  /** A wallet's button holds its total, so every change of the party makes a new one, once the one before has gone. */
  private checkWebPaymethod(label: string, cents: number) {
    const button = this.lastButton
      .then(() =>
        this.wallet.mountButton(
          '#payment-request-button',
          { label, cents },
          event => void this.deposit().payWithWallet(event, this.fixOrder()),
        ),
      )
      .catch(error => console.warn('The wallet button could not be shown.', error));
    // The cleanup may come while the button is still being mounted, so it waits for that and then
    // removes it. When the charge goes from 2000 to 3000 cents, the new mount waits for this
    // removal. After a failed mount there is nothing to remove, and the chain goes on.
    return () => (this.lastButton = button.then(remove => remove?.()));
  }
}
