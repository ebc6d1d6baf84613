import { Component, ElementRef, Input, ViewChild } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { CardPayment } from '../../card/card-payment';
import type { Ordering } from '../ordering';
import { NO_ADDRESS } from '../refusals';
import type { Sharing } from '../sharing';
import { CartTotalsComponent } from './cart-totals.component';
import { OrderLinesComponent } from './order-lines.component';
import { PaymentChoiceComponent } from './payment-choice.component';
import { PickupChoiceComponent } from './pickup-choice.component';
import { ReceiptEmailComponent } from './receipt-email.component';

/** The lines, all that the shop asks about them, and the button that orders them. */
@Component({
  selector: 'app-order-form',
  imports: [UiModule, CartTotalsComponent, OrderLinesComponent, PaymentChoiceComponent, PickupChoiceComponent, ReceiptEmailComponent],
  templateUrl: './order-form.component.html',
  styleUrl: './order-form.component.scss',
})
export class OrderFormComponent {
  @Input({ required: true }) ordering!: Ordering;
  @Input({ required: true }) card!: CardPayment;
  @Input({ required: true }) sharing!: Sharing;

  protected readonly noAddress = NO_ADDRESS;

  @ViewChild('customerDetail') set customerDetail(section: ElementRef<HTMLElement> | undefined) {
    this.ordering.customer.customerDetail = section?.nativeElement;
  }

  @ViewChild('receiptEmail', { read: ElementRef }) set receiptEmail(section: ElementRef<HTMLElement> | undefined) {
    this.ordering.customer.receiptEmail = section?.nativeElement;
  }
}
