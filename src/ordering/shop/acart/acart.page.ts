import { Component } from '@angular/core';
import { CartScreen, CartViewComponent, OLDER_CART } from '#ordering/cart/cart';
import { UiModule } from '#ui/controls';
import { noticesOf } from './notices';

/** The cart of a shop with `activeOldcart`. It is the main cart but for its terms and notices. */
@Component({
  selector: 'app-acart',
  imports: [UiModule, CartViewComponent],
  templateUrl: './acart.page.html',
  styleUrl: './acart.page.scss',
})
export class AcartPage extends CartScreen {
  protected override get terms() {
    return OLDER_CART;
  }

  get notices() {
    const { ready, hasLines, entry, pickup } = this.visit;
    return ready && hasLines ? noticesOf(entry, pickup) : [];
  }
}
