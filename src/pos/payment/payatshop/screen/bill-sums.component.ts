import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { CashTaking } from '../cash-taking';
import type { Sale } from '../sale';
import type { RefundQuestions } from '../tenders/refund-questions';
import { paymentRows, totalRows } from './wording';

/** What a sub-bill costs, and what has been paid on it. */
@Component({
  selector: 'app-bill-sums',
  imports: [UiModule],
  template: `
    @for (rows of blocks; track $index) {
      @if (!$first) {
        <div class="sv-tear"></div>
      }
      <dl class="sv-sums">
        @for (row of rows; track $index) {
          <dt [class]="row.style">
            @if (row.tender !== undefined && refundQuestions.canReverse(row.tender)) {
              <button class="reverse" [attr.aria-label]="'Reverse ' + row.label" (click)="refundQuestions.cancelbill(row.tender)">
                <ion-icon name="close-circle" />
              </button>
            }
            @if (row.changeOf; as entry) {
              <button class="change" (click)="cashTaking.changeToTip(entry)">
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
})
export class BillSumsComponent {
  @Input({ required: true }) sale!: Sale;
  @Input({ required: true }) cashTaking!: CashTaking;
  @Input({ required: true }) refundQuestions!: RefundQuestions;

  protected get blocks() {
    const { bill, exemptions, allpaid } = this.sale;
    return [totalRows(bill, exemptions), paymentRows(bill, allpaid)].filter(rows => rows.length);
  }
}
