import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import { CardAreaComponent } from '../../card/card-area.component';
import type { CardPayment } from '../../card/card-payment';
import type { Paying } from '../paying';

/** The card area, and the choice to pay at the counter. */
@Component({
  selector: 'app-payment-choice',
  imports: [UiModule, CardAreaComponent],
  templateUrl: './payment-choice.component.html',
  styleUrl: './payment-choice.component.scss',
})
export class PaymentChoiceComponent {
  @Input({ required: true }) paying!: Paying;
  @Input({ required: true }) card!: CardPayment;
}
