import { Component } from '@angular/core';
import { UiModule } from '#ui/controls';
import { CartScreen } from './cart-screen';
import { CartViewComponent } from './parts/cart-view.component';

@Component({
  selector: 'app-cart',
  imports: [UiModule, CartViewComponent],
  templateUrl: './cart.page.html',
  styleUrl: './cart.page.scss',
})
export class CartPage extends CartScreen {}
