import { ChangeDetectionStrategy, Component, computed, input, model } from '@angular/core';
import type { BillDocket, SubBill } from '#records';
import { PricePipe } from '#ui';
import { lineView, numbersOf, orderAdjustments, paymentRows, placeOf, totalRows } from './bill-view';

/** A bill as the till holds it, for the customer to read. */
@Component({
  selector: 'app-customer-bill-panel',
  imports: [PricePipe],
  templateUrl: './customer-bill-panel.html',
  styleUrl: './customer-bill-panel.scss',
  host: { class: 'sv-paper' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CustomerBillPanel {
  readonly tbldata = input<BillDocket[]>([]);
  readonly splitbill = input.required<SubBill[]>();
  /** Counted from 1, and names a sub-bill that exists. */
  readonly splitselected = model.required<number>();
  /** The heading of a cart, which has no docket yet. */
  readonly heading = input('');

  protected readonly view = computed(() => {
    const docket = this.tbldata().at(0);
    const bill = this.splitbill()[this.splitselected() - 1];
    return {
      place: docket ? placeOf(docket, this.splitbill().length > 1 ? this.splitselected() : undefined) : this.heading(),
      numbers: docket && numbersOf(docket),
      boardNumber: docket?.indexArr?.[0],
      lines: (bill.item ?? []).map(lineView),
      adjustments: orderAdjustments(docket, bill),
      sums: [totalRows(bill, !!docket), paymentRows(bill)].filter(rows => rows.length),
    };
  });
}
