import { Component, input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { ClienttabletPage } from '../clienttablet.page';
import { lacksName } from '../placing';

/** Below the cart: total, note or name, and "Place Order". */
@Component({
  selector: 'app-cart-footer',
  imports: [UiModule],
  templateUrl: './cart-footer.component.html',
  styleUrl: './cart-footer.component.scss',
})
export class CartFooterComponent {
  readonly page = input.required<ClienttabletPage>();
  protected readonly lacksName = lacksName;
}
