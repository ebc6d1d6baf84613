import { Component, Input } from '@angular/core';
import { roundToCent } from '#records';
import { UiModule } from '#ui/controls';
import type { Paying } from '../paying';

/** The rows under the cart's lines. */
@Component({
  selector: 'app-cart-totals',
  imports: [UiModule],
  templateUrl: './cart-totals.component.html',
  styleUrl: './cart-totals.component.scss',
})
export class CartTotalsComponent {
  @Input({ required: true }) paying!: Paying;

  protected readonly cents = roundToCent;
}
