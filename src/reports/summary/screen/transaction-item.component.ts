import { formatNumber } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { currencyFormat, payTypeIdentifier, type SettledEvent, shopTimeOf } from '#records/payouts';
import { UiModule } from '#ui/controls';
import { dateText } from '#ui/date-text';

const txTypeMapper = { AUTHORISATION: 'Paid', REFUND: 'Refunded' };

/** One payment or refund at the payment platform. */
@Component({
  selector: 'app-transaction-item',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <button type="button" class="line" (click)="openDetail.emit()">
      <ion-icon
        [name]="isPaidOut() ? 'checkmark-circle' : 'time-outline'"
        [attr.aria-label]="isPaidOut() ? 'Paid out' : 'Not paid out yet'"
      />
      <span class="grows">
        <span class="heading">
          <b class="sv-money" [class.refund]="transaction().txType === 'REFUND'">{{ heading() }}</b>
          @if (payType() === 'appPay') {
            <ion-badge color="medium">APP PAY</ion-badge>
          } @else {
            <ion-badge>EFTPOS</ion-badge>
          }
          @if (payType() === 'manual') {
            <ion-badge color="success">MANUAL</ion-badge>
          }
        </span>
        <span class="sv-help">{{ time() }}</span>
      </span>
      <ion-icon name="chevron-forward" color="medium" />
    </button>
  `,
  styleUrl: './_card.scss',
  styles: `
    .heading {
      display: flex;
      flex-wrap: wrap;
      gap: var(--sv-4) var(--sv-8);
      align-items: center;
    }
    .refund {
      color: var(--ion-color-danger);
    }
  `,
})
export class TransactionItemComponent {
  readonly transaction = input.required<SettledEvent>();
  readonly shopKey = input.required<string>();
  readonly timeZoneId = input<string>();
  readonly isPaidOut = input.required<boolean>();
  readonly openDetail = output();

  protected readonly payType = computed(() => payTypeIdentifier(this.transaction().event, this.shopKey()));
  protected readonly heading = computed(() => {
    const { txType, event } = this.transaction();
    return `${txTypeMapper[txType]} : ${currencyFormat(event.amount.currency)}${formatNumber(event.amount.value / 100, 'en-US', '1.2-2')}`;
  });
  protected readonly time = computed(() => {
    const time = shopTimeOf(this.transaction().event.eventDate, { timeZoneId: this.timeZoneId() });
    return `${dateText(time, 'a').toLowerCase()} ${dateText(time, 'h:mm, dd MMM yyyy')}`;
  });
}
