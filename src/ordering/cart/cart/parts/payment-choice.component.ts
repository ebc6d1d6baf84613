import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import { CardAreaComponent } from '../../card/card-area.component';
import type { CartScreen } from '../cart-screen';
import { counterOption } from '../sections';

/** The card area, and the choice to pay at the counter. */
@Component({
  selector: 'app-payment-choice',
  imports: [UiModule, CardAreaComponent],
  templateUrl: './payment-choice.component.html',
  styleUrl: './payment-choice.component.scss',
})
export class PaymentChoiceComponent {
  @Input({ required: true }) cart!: CartScreen;

  protected readonly counterOption = counterOption;

  chooseCounter() {
    this.cart.paylaterSelected();
    if (this.cart.fromTable) this.cart.skipPaymentAlert();
  }
}
