import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { CartScreen } from '../cart-screen';
import { counterOption, offersCard } from '../sections';

/** The card area, and the choice to pay at the counter. */
@Component({
  selector: 'app-payment-choice',
  imports: [UiModule],
  templateUrl: './payment-choice.component.html',
  styleUrl: './payment-choice.component.scss',
})
export class PaymentChoiceComponent {
  @Input({ required: true }) cart!: CartScreen;

  protected readonly counterOption = counterOption;
  protected readonly offersCard = offersCard;

  chooseCounter() {
    this.cart.paylaterSelected();
    if (this.cart.fromTable) this.cart.skipPaymentAlert();
  }
}
