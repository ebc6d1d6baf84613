import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import type { SessionUser } from '#app';
import { toDate } from '#records';
import { UiModule } from '#ui/controls';
import { payTypes } from './pay-types';
import type { HistoryRow } from './rows';

/** One bill of the payment history. */
@Component({
  selector: 'app-history-row',
  imports: [UiModule],
  templateUrl: './history-row.component.html',
  styleUrl: './history-row.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'row', '[class.void]': 'isVoid()', '[class.oldest]': 'number() === 1' },
})
export class HistoryRowComponent {
  readonly row = input.required<HistoryRow>();
  /** Counted from its day's first bill. */
  readonly number = input.required<number>();
  readonly user = input<SessionUser | null>();
  readonly mode = input<'read' | 'void' | 'tick'>('read');
  readonly isBusy = input(false);
  readonly isTicked = input(false);
  readonly isDuplicated = input(false);
  /** While it is given, all order numbers are written out, and these stand out. */
  readonly repeatedNumbers = input<string[]>();

  readonly opened = output();
  readonly ticked = output();
  readonly voided = output();
  /** A void bill is to go for good, with its orders. */
  readonly erased = output();
  /** The bill alone is to go. */
  readonly deleted = output();
  readonly numbersToggled = output();

  protected readonly isVoid = computed(() => this.row().status === -1);
  protected readonly paidAt = computed(() => toDate(this.row().billdata.createdDate));
  protected readonly types = computed(() => payTypes.filter(({ type }) => this.row().paidtype.includes(type)));
  protected readonly parts = computed(() => this.row().billdata.data?.length ?? 0);
}
