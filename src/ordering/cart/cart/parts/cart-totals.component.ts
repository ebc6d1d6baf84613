import { Component, Input } from '@angular/core';
import { roundToCent } from '#records';
import { UiModule } from '#ui/controls';
import type { CartScreen } from '../cart-screen';
import { showsTotal } from '../sections';

/** The rows under the cart's lines. */
@Component({
  selector: 'app-cart-totals',
  imports: [UiModule],
  templateUrl: './cart-totals.component.html',
  styleUrl: './cart-totals.component.scss',
})
export class CartTotalsComponent {
  @Input({ required: true }) cart!: CartScreen;

  protected readonly showsTotal = showsTotal;
  protected readonly cents = roundToCent;
}
