import { Component, EventEmitter, Input, type OnChanges, type OnDestroy, Output } from '@angular/core';
import { UiModule } from '#ui/controls';
import { Held } from '#platform';
import { type OrderDetail, OrderState, timeLeftText, toDate } from '#records';

const STEPS = [
  { state: OrderState.new, icon: 'notifications', name: 'In reception' },
  { state: OrderState.preparing, icon: 'flame', name: 'Preparing' },
  { state: OrderState.ready, icon: 'bag-check', name: 'Ready to pick-up' },
  { state: OrderState.done, icon: 'checkmark-done', name: 'Pick-up completed' },
];
const FOOD_READY = 'Food Ready';

/** The four steps of a takeaway, with the cooking time that is left. */
@Component({
  selector: 'app-order-tracker',
  host: { class: 'sv-card' },
  imports: [UiModule],
  templateUrl: './order-tracker.component.html',
  styleUrl: './order-tracker.component.scss',
})
export class OrderTrackerComponent implements OnChanges, OnDestroy {
  @Input({ required: true }) detail!: Partial<OrderDetail>;
  @Output() readonly closed = new EventEmitter<void>();

  timeLeft = '';

  protected readonly steps = STEPS;
  protected readonly OrderState = OrderState;
  private readonly held = new Held();

  /** The position of the order's step; -1 for a cancelled order. */
  get current() {
    return STEPS.findIndex(({ state }) => state === (this.detail.state ?? OrderState.new));
  }

  get isOver() {
    return this.detail.state === OrderState.done || this.detail.state === OrderState.cancelled;
  }

  ngOnChanges() {
    this.getleftcooktime();
  }

  ngOnDestroy() {
    this.held.releaseAll();
  }

  private getleftcooktime() {
    const { state, cooktime, takeorderdate } = this.detail;
    const taken = toDate(takeorderdate);
    this.held.release('countdown');
    if (state !== OrderState.preparing || !cooktime) this.timeLeft = '';
    else if (cooktime === 'asrequest') this.timeLeft = 'As request';
    else if (taken) {
      this.timeLeft = timeLeftText(cooktime * 60 + (taken.getTime() - Date.now()) / 1000, FOOD_READY);
      if (this.timeLeft !== FOOD_READY) this.held.after('countdown', 1000, () => this.getleftcooktime());
    }
  }
}
