import { Component } from '@angular/core';
import { UiModule } from '#ui/controls';
import { CartScreen } from './cart-screen';
import { CartViewComponent } from './parts/cart-view.component';
import { preparingTimeOf } from './sections';

@Component({
  selector: 'app-cart',
  imports: [UiModule, CartViewComponent],
  templateUrl: './cart.page.html',
  styleUrl: './cart.page.scss',
})
export class CartPage extends CartScreen {
  protected readonly preparingTimeOf = preparingTimeOf;
}
