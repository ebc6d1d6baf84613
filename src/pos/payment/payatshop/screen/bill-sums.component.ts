import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { PaidEntry, SubBill } from '#records';
import { type Exemptions } from '#records/tenders';
import { UiModule } from '#ui/controls';
import { canReverse } from './controls';
import { paymentRows, totalRows } from './wording';

/** What a sub-bill costs, and what has been paid on it. */
@Component({
  selector: 'app-bill-sums',
  imports: [UiModule],
  template: `
    @for (rows of blocks(); track $index) {
      @if (!$first) {
        <div class="sv-tear"></div>
      }
      <dl class="sv-sums">
        @for (row of rows; track $index) {
          <dt [class]="row.style">
            @if (row.tender !== undefined && reversible()[row.tender]) {
              <button class="reverse" [attr.aria-label]="'Reverse ' + row.label" (click)="reverse.emit(row.tender)">
                <ion-icon name="close-circle" />
              </button>
            }
            @if (row.changeOf; as entry) {
              <button class="change" (click)="toTip.emit(entry)">
                {{ row.label }} <ion-icon name="swap-horizontal" aria-hidden="true" />
              </button>
            } @else {
              <span
                >{{ row.label }} <small>{{ row.note }}</small></span
              >
            }
          </dt>
          <dd [class]="row.style">{{ row.amount }}</dd>
        }
      </dl>
    }
  `,
  styleUrl: './bill-sums.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class BillSumsComponent {
  readonly bill = input.required<SubBill>();
  readonly exemptions = input.required<Exemptions>();
  readonly allpaid = input.required<boolean>();
  readonly onlinepay = input.required<boolean>();
  readonly refundIgnoreFeature = input.required<boolean>();
  /** A tender, by its place in `paid`. */
  readonly reverse = output<number>();
  readonly toTip = output<PaidEntry>();

  protected readonly blocks = computed(() =>
    [totalRows(this.bill(), this.exemptions()), paymentRows(this.bill(), this.allpaid())].filter(rows => rows.length),
  );

  protected readonly reversible = computed(() => {
    const rules = { onlinepay: this.onlinepay(), refundIgnoreFeature: this.refundIgnoreFeature() };
    return (this.bill().paid ?? []).map(entry => canReverse(entry, rules));
  });
}
