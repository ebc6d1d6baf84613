/*
 * Shows one order, or part of one, as a few lines of text. The signals derive the items, total and
 * time from the `order` input, and the template reads them with fallbacks for absent fields.
 */
import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { moneyText, type Order, toDate } from '#records';

/**
 * An absent `paid` reads Unpaid, while one that is present but falsy reads "-". Three items show
 * as "Latte(+2)", and a date that toDate gives nothing for is shown as stored.
 */
@Component({
  selector: 'app-order-summary',
  imports: [DatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @let info = order().orderinfo;
    @let lines = this.lines();
    <b>{{ total() }} {{ (info?.paid ?? 'Unpaid') || '-' }}</b>
    <small>{{ time() ? (time() | date: 'a HH:mm, d MMM') : info?.orderdate }}</small>
    <span>#{{ info?.orderno }} ({{ order().detail?.shopname }})</span>
    <span>{{ lines.at(0)?.menuname }}{{ lines.length > 1 ? '(+' + (lines.length - 1) + ')' : '' }}</span>
  `,
  styles: ':host { display: grid; overflow-wrap: anywhere }',
})
export class OrderSummaryComponent {
  readonly order = input.required<Partial<Order>>();
  /** Any shop's staff can have stored something else there. */
  readonly lines = computed(() => [this.order().detail?.item ?? []].flat());
  readonly total = computed(() => moneyText(this.order().orderinfo?.ordertotal));
  readonly time = computed(() => toDate(this.order().orderinfo?.orderdate));
}
