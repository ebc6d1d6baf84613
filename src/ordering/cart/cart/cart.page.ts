import { Component } from '@angular/core';
import { UiModule } from '#ui/controls';
import { CartScreen } from './cart-screen';
import './icons';
import { CartTotalsComponent } from './parts/cart-totals.component';
import { OrderLinesComponent } from './parts/order-lines.component';
import { PaymentChoiceComponent } from './parts/payment-choice.component';
import { PickupChoiceComponent } from './parts/pickup-choice.component';
import { PlacedOrderComponent } from './parts/placed-order.component';
import { ReceiptEmailComponent } from './parts/receipt-email.component';
import { SharedOrderComponent } from './parts/shared-order.component';
import * as sections from './sections';

@Component({
  selector: 'app-cart',
  imports: [
    UiModule,
    CartTotalsComponent,
    OrderLinesComponent,
    PaymentChoiceComponent,
    PickupChoiceComponent,
    PlacedOrderComponent,
    ReceiptEmailComponent,
    SharedOrderComponent,
  ],
  templateUrl: './cart.page.html',
  styleUrl: './cart.page.scss',
})
export class CartPage extends CartScreen {
  protected readonly sections = sections;
}
