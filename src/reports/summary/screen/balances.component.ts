import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { UiModule } from '#ui/controls';
import { DollarsPipe } from '../../saleresult/screen/dollars.pipe';
import type { DailyAmount, Statement } from '../rules/payments';

/** What the payment platform holds for a shop, and what it has sent to the shop's bank. */
@Component({
  selector: 'app-balances',
  imports: [UiModule, DollarsPipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './balances.component.html',
  styleUrl: './balances.component.scss',
})
export class BalancesComponent {
  readonly balance = input.required<{ inTransit: number; estimatedFuturePayout: number }>();
  readonly hasFailed = input.required<boolean>();
  readonly statements = input.required<Statement[]>();
  readonly open = input.required<ReadonlySet<string>>();
  /** An open row that has none yet is loading. */
  readonly days = input.required<ReadonlyMap<string, DailyAmount[]>>();
  readonly isRecentOpen = input.required<boolean>();
  readonly recentDays = input<DailyAmount[]>();
  readonly retry = output();
  readonly toggleRecent = output();
  readonly toggleStatement = output<Statement>();

  protected getTotalPaid(days: DailyAmount[]) {
    return days.reduce((cents, { totalAmount }) => cents + totalAmount, 0);
  }
}
