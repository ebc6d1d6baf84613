import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { OrderState, toDate } from '#records';
import { UiModule } from '#ui/controls';
import { CardPart } from './card-part';
import { cancelPhase, isFullyCancelled, payAction, payChip, refundOf, shownTotal } from './card-rules';

/** A card's payment mark and total, with its refund or its cancellation. */
@Component({
  selector: 'app-docket-total',
  imports: [UiModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './docket-total.component.html',
  styleUrl: './docket-total.component.scss',
})
export class DocketTotalComponent extends CardPart {
  protected readonly chip = computed(() => payChip(this.docket().orderinfo.paid, this.docket().detail.state === OrderState.cancelled));
  protected readonly total = computed(() => shownTotal(this.docket()));
  protected readonly refund = computed(() => refundOf(this.docket()));
  protected readonly isCancelled = computed(() => isFullyCancelled(this.docket()));
  protected readonly stamps = computed(() => {
    const { confirmed, canceled } = this.docket().detail;
    const phase = cancelPhase(canceled?.stateWas, !!this.setting().user?.admin);
    return [
      { did: 'Confirmed', stamp: confirmed, phase: '' },
      { did: 'Cancelled', stamp: canceled, phase },
    ].flatMap(({ stamp, ...words }) => (stamp ? { ...words, name: stamp.name || 'No user name', time: toDate(stamp.time) } : []));
  });

  protected openPayment() {
    const action = payAction(this.docket());
    if (action) this.ask(action);
  }
}
