import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { getLastCutOffTime, isPaidOut, type PayType, type SettledEvent } from '#records/payouts';
import { UiModule } from '#ui/controls';
import { DollarsPipe } from '../../saleresult/screen/dollars.pipe';
import type { calculatePayoutSummary } from '../rules/payments';
import { TransactionItemComponent } from './transaction-item.component';

const CHIPS = [
  { type: 'eftpos', label: 'EFTPOS', color: 'primary' },
  { type: 'manual', label: 'MANUAL', color: 'success' },
  { type: 'appPay', label: 'APP PAY', color: 'danger' },
] as const;

/** A business day at the payment platform. */
@Component({
  selector: 'app-payments',
  imports: [UiModule, DollarsPipe, TransactionItemComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './payments.component.html',
  styleUrl: './_card.scss',
  styles: '.chips { display: flex; flex-wrap: wrap; gap: var(--sv-8); padding-bottom: var(--sv-12); }',
})
export class PaymentsComponent {
  readonly day = input.required<string>();
  readonly payments = input.required<SettledEvent[]>();
  readonly summary = input.required<ReturnType<typeof calculatePayoutSummary>>();
  readonly seen = input.required<ReadonlySet<PayType>>();
  readonly inactive = input.required<ReadonlySet<PayType>>();
  readonly shopKey = input.required<string>();
  readonly timeZoneId = input<string>();
  readonly togglePayType = output<PayType>();
  readonly openDetail = output<{ ref: string; isPaidOut: boolean }>();

  protected readonly chips = computed(() => CHIPS.filter(({ type }) => this.seen().has(type)));
  protected readonly isPaidOut = isPaidOut;

  /** Afresh whenever the list is drawn or tapped. */
  protected cutOff() {
    return getLastCutOffTime({ timeZoneId: this.timeZoneId() }, new Date());
  }
}
