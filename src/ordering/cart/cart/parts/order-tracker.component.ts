import { Component, EventEmitter, Input, Output } from '@angular/core';
import { UiModule } from '#ui/controls';
import { type OrderDetail, OrderState, readyTime, timeLeftText } from '#records';
import { type AtTime, LiveTextDirective } from '#ui/clock';

const STEPS = [
  { state: OrderState.new, icon: 'notifications', name: 'In reception' },
  { state: OrderState.preparing, icon: 'flame', name: 'Preparing' },
  { state: OrderState.ready, icon: 'bag-check', name: 'Ready to pick-up' },
  { state: OrderState.done, icon: 'checkmark-done', name: 'Pick-up completed' },
];

/** The four steps of a takeaway, with the cooking time that is left. */
@Component({
  selector: 'app-order-tracker',
  host: { class: 'sv-card' },
  imports: [LiveTextDirective, UiModule],
  templateUrl: './order-tracker.component.html',
  styleUrl: './order-tracker.component.scss',
})
export class OrderTrackerComponent {
  @Input({ required: true }) detail!: Partial<OrderDetail>;
  @Output() readonly closed = new EventEmitter<void>();

  protected readonly steps = STEPS;
  protected readonly OrderState = OrderState;

  /** The position of the order's step; -1 for a cancelled order. */
  get current() {
    return STEPS.findIndex(({ state }) => state === (this.detail.state ?? OrderState.new));
  }

  get isOver() {
    return this.detail.state === OrderState.done || this.detail.state === OrderState.cancelled;
  }

  protected readonly getleftcooktime: AtTime = now => {
    const ready = readyTime(this.detail);
    return ready ? timeLeftText((ready.getTime() - now.getTime()) / 1000, 'Food Ready') : 'As request';
  };

  protected get showsTimeLeft() {
    return this.detail.state === OrderState.preparing && (this.detail.cooktime === 'asrequest' || !!readyTime(this.detail));
  }
}
