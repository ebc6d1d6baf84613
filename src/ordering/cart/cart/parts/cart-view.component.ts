import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { CartScreen } from '../cart-screen';
import '../icons';
import { titleOf } from '../sections';
import { OrderFormComponent } from './order-form.component';
import { PlacedOrderComponent } from './placed-order.component';
import { SharedOrderComponent } from './shared-order.component';

/** A cart in each of its stages, from the form to the placed order. Its content stands under the title. */
@Component({
  selector: 'app-cart-view',
  host: { class: 'ion-page' },
  imports: [UiModule, OrderFormComponent, PlacedOrderComponent, SharedOrderComponent],
  templateUrl: './cart-view.component.html',
})
export class CartViewComponent {
  @Input({ required: true }) cart!: CartScreen;

  protected readonly titleOf = titleOf;
}
