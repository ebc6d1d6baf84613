import { Component, Input } from '@angular/core';
import { alertCircleOutline, bagOutline, calendar, flash, location, sadOutline, storefront } from 'ionicons/icons';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { CardPayment } from '../../card/card-payment';
import type { Ordering } from '../ordering';
import type { Sharing } from '../sharing';
import { OrderFormComponent } from './order-form.component';
import { PlacedOrderComponent } from './placed-order.component';
import { SharedOrderComponent } from './shared-order.component';

useIcons({ alertCircleOutline, bagOutline, calendar, flash, location, sadOutline, storefront });

/** A cart in each of its stages, from the form to the placed order. Its content stands under the title. */
@Component({
  selector: 'app-cart-view',
  host: { class: 'ion-page' },
  imports: [UiModule, OrderFormComponent, PlacedOrderComponent, SharedOrderComponent],
  templateUrl: './cart-view.component.html',
})
export class CartViewComponent {
  @Input({ required: true }) ordering!: Ordering;
  @Input({ required: true }) card!: CardPayment;
  @Input({ required: true }) sharing!: Sharing;
}
