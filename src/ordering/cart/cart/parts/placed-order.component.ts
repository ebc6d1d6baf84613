import { Component, Input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { Placement } from '../../checkout/placement';
import type { Sending } from '../sending';
import type { Visit } from '../visit';
import { OrderLinesComponent } from './order-lines.component';
import { OrderTrackerComponent } from './order-tracker.component';
import { destinationText, isTracked, shopNotices } from './placed-words';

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
    return sentHere || charged !== undefined ? shopNotices(shopdata.customer_options, pickup, tableType) : [];
  }

  get tracked() {
    const order = this.placement.orderdonedata;
    return order && isTracked(order, this.visit.tableType) ? order : undefined;
  }
}
