import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { OrderLine } from '#records';
import type { CartScreen } from '../cart-screen';
import { OrderLinesComponent } from './order-lines.component';

/** The lines of all guests at a table, while they wait for each other. */
@Component({
  selector: 'app-shared-order',
  imports: [UiModule, OrderLinesComponent],
  templateUrl: './shared-order.component.html',
  styleUrl: './shared-order.component.scss',
})
export class SharedOrderComponent {
  @Input({ required: true }) cart!: CartScreen;
  @Input({ required: true }) lines!: readonly OrderLine[];
}
