import { Component } from '@angular/core';
import { OLDER_CART } from '#ordering/cart/card';
import { CartScreen, CartViewComponent } from '#ordering/cart/cart';
import type { OrderLine } from '#records';
import { UiModule } from '#ui/controls';
import { noticesOf } from './notices';

/** The cart of a shop with `activeOldcart`. It is the main cart but for what stands here. */
@Component({
  selector: 'app-acart',
  imports: [UiModule, CartViewComponent],
  templateUrl: './acart.page.html',
  styleUrl: './acart.page.scss',
})
export class AcartPage extends CartScreen {
  override readonly card = this.services.cards.of(this, OLDER_CART);
  override readonly flatSmallFee = true;
  override readonly checksRules = false;
  override readonly typoQuestion = {
    before: "Above '",
    after: "' looks like a mis-spell. Are you sure that is correct email domain?",
    confirm: 'Yes, I am sure.',
  };

  get notices() {
    return this.ready && this.hasLines ? noticesOf(this.entry, this.pickup) : [];
  }

  override get paymentWarnMsg() {
    return undefined;
  }

  /** No line locks the number of guests. */
  override get hasPaxVariableMenu() {
    return [];
  }

  /** The lines that stay keep their numbers. */
  override removeitem(line: OrderLine) {
    if (!this.onCheckout) this.lines.remove(line);
  }
}
