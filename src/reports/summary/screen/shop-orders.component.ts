import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import type { Booking } from '#records';
import { UiModule } from '#ui/controls';
import { DollarsPipe } from '../../saleresult/screen/dollars.pipe';
import type { Checks } from '../rules/cross-check';
import type { OrderRecord, ShopEntry } from '../rules/earnings';
import { flipped } from '../rules/flipped';
import { headOf, type PayoutRow, type PayoutSection, sectionsOf, takeawayDateFilter } from '../rules/rows';
import { PayoutRowComponent } from './payout-row.component';

/** What a shop has sold through the card gateway in a period. */
@Component({
  selector: 'app-shop-orders',
  imports: [UiModule, DollarsPipe, PayoutRowComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './shop-orders.component.html',
  styleUrl: './_card.scss',
  styles: '.figures { display: grid; text-align: end; } .figures > * { margin: 0; }',
})
export class ShopOrdersComponent {
  readonly entry = input.required<ShopEntry>();
  readonly period = input.required<string>();
  readonly startsOpen = input.required<boolean>();
  readonly showsDetails = input.required<boolean>();
  readonly checks = input.required<Checks>();
  readonly tooltipon = input<object>();
  readonly check = output<OrderRecord>();
  readonly itemOn = output<object>();
  readonly bookingDetail = output<Booking>();

  private readonly toggled = signal<ReadonlySet<PayoutSection['kind']>>(new Set());
  private readonly takeawayFilterDate = signal<Date | undefined>(undefined);
  private readonly allSections = computed(() => sectionsOf(this.entry()));
  private readonly oneDay = computed(() => {
    const date = this.takeawayFilterDate();
    return date && takeawayDateFilter(this.entry(), date);
  });

  protected readonly head = computed(() => this.oneDay()?.head ?? headOf(this.entry(), this.period()));
  protected readonly sections = computed(() =>
    this.allSections().map(section => {
      const { kind, rows } = section;
      const isOpen = (this.startsOpen() && kind !== 'tip') !== this.toggled().has(kind);
      const filtered = kind === 'takeaway' ? this.oneDay()?.filtered : undefined;
      if (!filtered) return { ...section, isOpen, isFiltered: false, hasHeader: true, rows: isOpen ? rows : [] };
      return {
        ...section,
        isOpen,
        isFiltered: true,
        hasHeader: filtered.has(rows[0].source),
        rows: rows.filter(row => filtered.has(row.source)),
      };
    }),
  );

  protected toggle(kind: PayoutSection['kind']) {
    this.toggled.update(kinds => flipped(kinds, kind));
  }

  protected tap(kind: PayoutSection['kind'], { source }: PayoutRow) {
    if (kind === 'deposit') this.bookingDetail.emit(source as Booking);
    else if (kind === 'takeaway') this.takeawayFilterDate.update(date => (date ? undefined : (source as OrderRecord).date));
    else this.check.emit(source as OrderRecord);
  }
}
