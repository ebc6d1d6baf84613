import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { PayoutRow } from '../rules/rows';

/** An order, a tip, a deposit or a delivery. */
@Component({
  selector: 'app-payout-row',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './payout-row.component.html',
  styleUrl: './payout-row.component.scss',
})
export class PayoutRowComponent {
  readonly row = input.required<PayoutRow>();
  /** Which of the two can be tapped. */
  readonly taps = input<'day' | 'label'>('day');
  readonly checked = input<true | 'connected'>();
  readonly isFiltered = input(false);
  readonly showsDetails = input(false);
  readonly tooltipon = input(false);
  readonly tapped = output();
  readonly itemOn = output();
}
