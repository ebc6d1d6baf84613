import { Component, Input } from '@angular/core';
import { type CustomerOptions, hasMoneyBack, type OrderType, placeLabel, type ServiceType } from '#records';
import type { OrderDraft } from '#records/sale';
import { UiModule } from '#ui/controls';
import type { Placement } from '../../checkout/placement';
import type { Sending } from '../sending';
import type { Visit } from '../visit';
import { OrderLinesComponent } from './order-lines.component';
import { OrderTrackerComponent } from './order-tracker.component';

/** A takeaway counter's table gives dine-in orders that are picked up. */
const isCollected = (pickup: OrderType, tableType?: ServiceType) =>
  pickup === 'pickup' || (pickup === 'dinein' && tableType === 'takeaway');

const isTracked = ({ orderinfo, detail }: OrderDraft, tableType?: ServiceType) =>
  !detail.market && isCollected(orderinfo.pickup, tableType);

function shopNotices(options: CustomerOptions | undefined, pickup: OrderType, tableType?: ServiceType): string[] {
  const notices = [
    options?.ordernotice_general,
    pickup === 'delivery' && options?.ordernotice_delivery,
    isCollected(pickup, tableType) && options?.ordernotice_takeaway,
    pickup === 'dinein' && (tableType ?? 'dinein') === 'dinein' && options?.ordernotice_dinein,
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

  get notices() {
    const { shopdata, pickup, tableType } = this.visit;
    const { sentHere, charged } = this.placement;
    const notices = sentHere || charged !== undefined ? shopNotices(shopdata.customer_options, pickup, tableType) : [];
    return this.isUnpaid ? ['Not paid yet. Please pay at the restaurant.', ...notices] : notices;
  }

  /** Whoever hands out the meals is shown this screen, and has no other at hand. */
  private get isUnpaid() {
    const { pickup, tableType } = this.visit;
    const { sentHere, orderdonedata, orderdata, cancelled } = this.placement;
    const info = (orderdonedata ?? orderdata)?.orderinfo;
    // Guests may have all their money back and pay when they come.
    const hasItBack = !cancelled && !!info && hasMoneyBack(info);
    return isCollected(pickup, tableType) && (hasItBack || (sentHere && (!info?.paid || info.paid === 'pay-failed')));
  }

  get tracked() {
    const order = this.placement.orderdonedata;
    return order && isTracked(order, this.visit.tableType) ? order : undefined;
  }
}
