import { Component, Input } from '@angular/core';
import { backOnCard, type CustomerOptions, hasMoneyBack, OrderState, placeLabel, servedAs } from '#records';
import { costsNothing, type OrderDraft } from '#records/sale';
import { UiModule } from '#ui/controls';
import type { Placement } from '../../checkout/placement';
import type { Sending } from '../sending';
import type { Visit } from '../visit';
import { OrderLinesComponent } from './order-lines.component';
import { OrderTrackerComponent } from './order-tracker.component';

const isCollected = (order: OrderDraft) => servedAs(order) === 'pickup';

function shopNotices(options: CustomerOptions | undefined, order: OrderDraft): string[] {
  const { pickup } = order.orderinfo;
  const notices = [
    options?.ordernotice_general,
    pickup === 'delivery' && options?.ordernotice_delivery,
    isCollected(order) && options?.ordernotice_takeaway,
    pickup === 'dinein' && (order.detail.tableType ?? 'dinein') === 'dinein' && options?.ordernotice_dinein,
  ];
  return notices.flatMap(notice => notice || []);
}

const destinationText = (order: OrderDraft) => placeLabel(order, { unnamed: ['pickup', 'delivery', 'dinein'] });

/** Tells whether the order reached the shop, shows it, and follows a takeaway until it is picked up. */
@Component({
  selector: 'app-placed-order',
  imports: [UiModule, OrderLinesComponent, OrderTrackerComponent],
  host: { '[class.entering]': '!placement.showInformation && !placement.processFailed' },
  templateUrl: './placed-order.component.html',
  styleUrl: './placed-order.component.scss',
})
export class PlacedOrderComponent {
  @Input({ required: true }) visit!: Visit;
  @Input({ required: true }) sending!: Sending;
  @Input({ required: true }) placement!: Placement;

  protected readonly destinationText = destinationText;

  /** The visit may have gone on to another table. */
  private get order(): OrderDraft | undefined {
    return this.placement.orderdonedata ?? this.placement.orderdata;
  }

  /** As the shop has them now: its guest may come for bread that is sold out. */
  get lines() {
    return this.order?.detail.item ?? [];
  }

  get notices() {
    const { sentHere, charged } = this.placement;
    const isOwn = sentHere || charged !== undefined;
    const notices = isOwn && this.order ? shopNotices(this.visit.shopdata.customer_options, this.order) : [];
    return this.isUnpaid ? ['Not paid yet. Please pay at the restaurant.', ...notices] : notices;
  }

  /** Whoever hands out the meals is shown this screen, and has no other at hand. */
  private get isUnpaid() {
    const { order } = this;
    if (!order || !isCollected(order) || costsNothing(order.detail.item)) return false;
    const { sentHere, cancelled } = this.placement;
    const { paid } = order.orderinfo;
    const isOver = cancelled || order.detail.state === OrderState.done;
    // Guests may have all their money back and pay when they come.
    return (!isOver && hasMoneyBack(order.orderinfo)) || (sentHere && (!paid || paid === 'pay-failed'));
  }

  get refunded() {
    const { orderdonedata } = this.placement;
    return orderdonedata && backOnCard(orderdonedata.orderinfo);
  }

  /** Already before its stored order is seen, as only the tracker asks whether the guest still needs its number. */
  get tracked() {
    const order = this.placement.passingdone && this.order;
    return order && !order.detail.market && isCollected(order) ? order : undefined;
  }
}
