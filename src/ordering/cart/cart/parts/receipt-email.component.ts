import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { CartScreen } from '../cart-screen';
import { emailWarning } from '../sections';

/** Where the tax invoice of a card payment goes, with a question when the address looks mistyped. */
@Component({
  selector: 'app-receipt-email',
  imports: [UiModule],
  templateUrl: './receipt-email.component.html',
  styleUrl: './receipt-email.component.scss',
})
export class ReceiptEmailComponent {
  @Input({ required: true }) cart!: CartScreen;

  protected readonly emailWarning = emailWarning;
}
