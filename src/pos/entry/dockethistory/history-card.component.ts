import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { CardPart, DocketLinesComponent, DocketTotalComponent, offersRefund } from '#pos/board/orderrecords/docket';
import { hasMoved } from '#pos/orders';
import { toDate } from '#records';
import { UiModule } from '#ui/controls';
import { hasMovedOutOf, headOf, type Selection } from './history-rules';

@Component({
  selector: 'app-history-card',
  imports: [UiModule, DocketLinesComponent, DocketTotalComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './history-card.component.html',
  styleUrls: ['../../board/orderrecords/docket/docket-card.component.scss', './history-card.component.scss'],
})
export class HistoryCardComponent extends CardPart {
  /** Counts down along the list. */
  readonly number = input.required<number>();
  /** The table whose history is shown. */
  readonly table = input<Selection>();

  protected readonly head = computed(() => headOf(this.docket(), this.setting().market));
  protected readonly placed = computed(() => toDate(this.docket().orderinfo.orderdate));
  protected readonly hasMoved = computed(() => hasMoved(this.docket()));
  protected readonly hasMovedOut = computed(() => hasMovedOutOf(this.docket(), this.table()));
  protected readonly offersRefund = computed(() => offersRefund(this.docket(), this.setting().user));
}
