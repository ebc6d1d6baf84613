import { Component, Input } from '@angular/core';
import { getLastCutOffTime, isPaidOut } from '#records/payouts';
import { UiModule } from '#ui/controls';
import { DollarsPipe } from '../../saleresult/screen/dollars.pipe';
import type { DayPayments } from '../day-payments';
import type { OwnShop } from '../own-shop';
import { PayTypeChipComponent } from './pay-type-chip.component';
import { TransactionItemComponent } from './transaction-item.component';

/** The shop's day at the payment platform. */
@Component({
  selector: 'app-payments',
  imports: [UiModule, DollarsPipe, PayTypeChipComponent, TransactionItemComponent],
  templateUrl: './payments.component.html',
  styleUrl: './_card.scss',
  styles: '.chips { display: flex; flex-wrap: wrap; gap: var(--sv-8); padding-bottom: var(--sv-12); }',
})
export class PaymentsComponent {
  @Input({ required: true }) day!: string;
  @Input({ required: true }) payments!: DayPayments;
  @Input({ required: true }) shop!: OwnShop;

  protected readonly isPaidOut = isPaidOut;

  protected get cutOff() {
    return getLastCutOffTime({ timeZoneId: this.shop.currentShopData?.timeZoneId }, new Date());
  }
}
