import { Component, ElementRef, Input, ViewChild } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { CartScreen } from '../cart-screen';
import { NO_ADDRESS } from '../refusals';
import { destinationOf } from '../request';
import * as sections from '../sections';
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
  @Input({ required: true }) cart!: CartScreen;

  protected readonly sections = sections;
  protected readonly destinationOf = destinationOf;
  protected readonly noAddress = NO_ADDRESS;

  @ViewChild('customerDetail') set customerDetail(section: ElementRef<HTMLElement> | undefined) {
    this.cart.customerDetail = section?.nativeElement;
  }

  @ViewChild('receiptEmail', { read: ElementRef }) set receiptEmail(section: ElementRef<HTMLElement> | undefined) {
    this.cart.receiptEmail = section?.nativeElement;
  }
}
