import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import { DollarsPipe } from '../../saleresult/screen/dollars.pipe';
import type { Balances } from '../balances';
import type { DailyAmount } from '../rules/payments';

/** What the payment platform holds for a shop, and what it has sent to the shop's bank. */
@Component({
  selector: 'app-balances',
  imports: [UiModule, DollarsPipe],
  templateUrl: './balances.component.html',
  styleUrl: './balances.component.scss',
})
export class BalancesComponent {
  @Input({ required: true }) balances!: Balances;

  protected getTotalPaid(days: DailyAmount[]) {
    return days.reduce((cents, { totalAmount }) => cents + totalAmount, 0);
  }
}
