import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { Customer } from '../customer';

/** Where the tax invoice of a card payment goes, with a question when the address looks mistyped. */
@Component({
  selector: 'app-receipt-email',
  imports: [UiModule],
  templateUrl: './receipt-email.component.html',
  styleUrl: './receipt-email.component.scss',
})
export class ReceiptEmailComponent {
  @Input({ required: true }) customer!: Customer;
}
