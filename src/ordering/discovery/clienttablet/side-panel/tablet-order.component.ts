import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { Docket } from '#pos/orders/day';
import { harmless, lineKey, LineState, OrderState } from '#records';
import { CountdownDirective } from '#ui/clock';
import { type DisplayProcess, shownStage, type Stage, stages } from '../../tableorder/progress';
import { GuestLineComponent } from './guest-line.component';

const CANCELLED: Stage = { state: OrderState.cancelled, word: 'Cancelled', icon: 'close-circle' };
const UNSENT: Stage = { state: OrderState.new, word: 'Sending…', icon: 'hourglass' };

/** One of the table's open orders, with as much of its progress as the shop lets guests see. */
@Component({
  selector: 'app-table-order',
  imports: [CountdownDirective, GuestLineComponent, IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './tablet-order.component.html',
  styleUrl: './tablet-order.component.scss',
})
export class TabletOrderComponent {
  readonly order = input.required<Docket>();
  readonly displayProcess = input.required<DisplayProcess>();
  readonly opened = input(false);
  readonly toggled = output();
  /** A stranger may have ordered for the table. */
  protected readonly harmless = harmless;

  protected readonly stage = computed(() => {
    const { detail, pending } = this.order();
    const shown = this.displayProcess();
    if (pending) return UNSENT;
    if (shown === 4 && detail.state === OrderState.cancelled) return CANCELLED;
    return shown ? shownStage(detail.state, shown) : shownStage(OrderState.new, 2);
  });

  protected readonly rows = computed(() => {
    const { detail, itemstate } = this.order();
    const isFollowed = this.displayProcess() === 4 && detail.state > 0;
    return detail.item.map((line, index) => {
      const state = itemstate?.[lineKey(index)];
      const isServed = state === LineState.served || state === LineState.ready;
      return { line, isServed, mark: isFollowed ? stages.find(stage => stage.state === state) : undefined };
    });
  });
}
