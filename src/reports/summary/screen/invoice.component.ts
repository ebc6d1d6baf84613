import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { environment } from '#platform';
import { UiModule } from '#ui/controls';
import type { ShopEntry } from '../rules/earnings';
import { invoiceNumber, invoiceOf } from '../rules/invoice';
import type { PayoutPeriod } from '../rules/periods';

/** The platform's invoice to one shop, to be printed by the browser. */
@Component({
  selector: 'app-invoice',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './invoice.component.html',
  styleUrl: './invoice.component.scss',
})
export class InvoiceComponent {
  readonly entry = input.required<ShopEntry>();
  readonly period = input.required<PayoutPeriod>();

  protected readonly operator = environment.operator;
  protected readonly invoice = computed(() => invoiceOf(this.entry()));
  protected readonly number = computed(() => invoiceNumber(this.entry().shopkey, this.period()).join(' '));
}
