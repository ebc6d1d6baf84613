/*
 * Shows one voucher as a card and passes taps up as events, changing nothing itself. The state is
 * derived from the voucher through `stateOf`, and the header, the colour, the icon and the `ended`
 * class follow from it. Printing and expiring are offered only while the voucher is available, and
 * the parent has to carry them out and hand in the changed voucher.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { type StoredTime, toDate, type Voucher } from '#records';
import { UiModule } from '#ui/controls';
import { stateOf, TITLE_WIDTH } from './vouchers';

/**
 * Keyed by the results of `stateOf`, so `look` can index it directly. The voucher page builds its
 * filters from the same entries, so a changed text or colour shows up there too.
 */
export const STATES = {
  available: { text: 'Available', color: 'success', icon: 'checkmark' },
  expired: { text: 'Expired', color: 'pointorange', icon: 'close' },
  redeemed: { text: 'Redeemed', color: 'medium', icon: 'remove' },
};

@Component({
  selector: 'app-voucher-card',
  imports: [UiModule],
  template: `
    @let it = voucher();
    @let isAvailable = state() === 'available';
    <header>
      @if (isAvailable) {
        <ion-button color="light" shape="round" aria-label="Print" (click)="printTapped.emit()"
          ><ion-icon slot="icon-only" name="print"
        /></ion-button>
        @if (showsPrintCount() && (it.printCount ?? 0) > 1) {
          <span>{{ it.printCount }}</span>
        }
      } @else if (it.used) {
        <b>Redeemed {{ shortDate(it.usedDate) }}</b>
      } @else if (it.expired) {
        <b>Expired {{ shortDate(it.forceExpiredDate) }}</b>
      }
      <ion-button
        class="state"
        shape="round"
        [color]="look().color"
        [attr.aria-label]="isAvailable ? 'Expire' : look().text"
        (click)="isAvailable && expireTapped.emit()"
      >
        <ion-icon slot="icon-only" [name]="look().icon" />
      </ion-button>
    </header>
    <div class="face">
      <div>
        <b>{{ title() }}</b>
        <div class="sv-help">Voucher</div>
        <strong class="sv-money">{{ it.amount ? '$' + it.amount : (it.percentage ?? 0) + '%' }}</strong>
        @if (it.minUsageAmount) {
          <div>Min Spend {{ '$' + it.minUsageAmount }}</div>
        }
      </div>
      <div class="sv-help dates">
        <b>Expires {{ getTransferDate(it.expireDate) }}</b
        ><br />Issued {{ getTransferDate(it.issuedDate) }}
        @if (it.generatedBy?.name; as name) {
          <br />Issued By {{ name }}
        }
      </div>
    </div>
    <footer>
      <span class="sv-help">Voucher Code</span> <b>{{ it.code }}</b>
    </footer>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: var(--sv-8);
      overflow-wrap: anywhere;
    }
    :host(.ended) {
      color: var(--sv-text-2);
      background: var(--sv-sunken);
    }
    header,
    .face,
    footer {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: var(--sv-8);
    }
    .state {
      margin-left: auto;
    }
    .face {
      flex: 1;
      align-items: end;
    }
    strong {
      font-size: var(--sv-3xl);
      font-weight: 750;
      line-height: 1.1;
    }
    .dates {
      flex: 1 1 9rem;
      text-align: end;
    }
    footer {
      padding-top: var(--sv-12);
      border-top: 2px dashed var(--sv-line);
      b {
        letter-spacing: 0.08em;
      }
    }
  `,
  host: { class: 'sv-card', '[class.ended]': 'state() !== "available"' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class VoucherCardComponent {
  readonly voucher = input.required<Voucher>();
  readonly showsPrintCount = input(false);
  /**
   * Emitted only in the available state. In the other states the button stays as a sign of the
   * state, and a tap on it does nothing.
   */
  readonly expireTapped = output();
  readonly printTapped = output();

  /**
   * The time is read when this is computed, and the clock is no signal: a card whose date passes
   * while it is on screen turns over once a new voucher object comes in.
   */
  protected readonly state = computed(() => stateOf(this.voucher(), new Date()));
  protected readonly look = computed(() => STATES[this.state()]);
  /**
   * With a width of 14, a title of 20 characters becomes its first 14 and three dots, while one of
   * exactly 14 stays whole.
   */
  protected readonly title = computed(() => {
    const title = this.voucher().customText ?? '';
    return title.length > TITLE_WIDTH ? `${title.slice(0, TITLE_WIDTH)}...` : title;
  });

  protected shortDate(time: StoredTime | undefined) {
    return toDate(time)?.toLocaleDateString('en-AU');
  }

  /**
   * Months count from 0 in `Date`, hence the added 1: 5 March 2025 gives 5/3/2025, without the
   * leading zeros of `shortDate`. Without a date the result is empty too.
   */
  protected getTransferDate(time: StoredTime | undefined) {
    const date = toDate(time);
    return date && `${date.getDate()}/${date.getMonth() + 1}/${date.getFullYear()}`;
  }
}
