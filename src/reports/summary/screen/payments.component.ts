import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { getLastCutOffTime, isPaidOut, type SettledEvent } from '#records/payouts';
import { UiModule } from '#ui/controls';
import { DollarsPipe } from '../../saleresult/screen/dollars.pipe';
import type { calculatePayoutSummary } from '../rules/payments';
import { TransactionItemComponent } from './transaction-item.component';

/** A business day at the payment platform. Its content are the chips. */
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
  readonly hasAppPayment = input.required<boolean>();
  readonly shopKey = input.required<string>();
  readonly timeZoneId = input<string>();
  readonly openDetail = output<{ ref: string; isPaidOut: boolean }>();

  protected readonly isPaidOut = isPaidOut;

  /** Afresh whenever the list is drawn or tapped. */
  protected cutOff() {
    return getLastCutOffTime({ timeZoneId: this.timeZoneId() }, new Date());
  }
}
