import { Component, input } from '@angular/core';
import { extraPrice, harmless, type OrderLine, shownOptions } from '#records';
import { PricePipe } from '#ui';

/** A line of an order, of the summary or of the cart. What stands in the element comes at the row's end. */
@Component({
  selector: 'app-guest-line',
  imports: [PricePipe],
  templateUrl: './guest-line.component.html',
  styleUrl: './guest-line.component.scss',
  host: { '[class.canceled]': 'line().canceled' },
})
export class GuestLineComponent {
  readonly line = input.required<OrderLine>();
  readonly number = input<number | string>();
  readonly priced = input(false);
  /** A stranger may have ordered for the table. */
  protected readonly harmless = harmless;
  protected readonly shownOptions = shownOptions;
  protected readonly extraPrice = extraPrice;
}
