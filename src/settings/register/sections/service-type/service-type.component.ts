/*
 * Gives its template the usual dine-in notice in quotes and a count of the services that are
 * switched on, worked out from the shop's settings at each read.
 */
import { Component, Input } from '@angular/core';
import { HubUiModule } from '../../frame/hub-ui';
import { type CustomerOrders, USUAL_DINE_IN_NOTICE } from '../customer-order/customer-order';
import { HubSection } from '../section';

/** What the shop offers, and how its customers may pay. */
@Component({
  selector: 'app-service-type',
  imports: [HubUiModule],
  templateUrl: './service-type.component.html',
  styleUrl: './service-type.component.scss',
})
export class ServiceTypeComponent extends HubSection {
  @Input({ required: true }) customerOrders!: CustomerOrders;

  protected readonly usualNotice = `'${USUAL_DINE_IN_NOTICE}'`;

  protected get servicesOn() {
    const { deliverable, takeawayable, dineinable } = this.settings.shopoptions;
    // With `deliverable` and `dineinable` true and `takeawayable` unset, two flags pass the filter
    // and the result is 2.
    return [deliverable, takeawayable, dineinable].filter(Boolean).length;
  }
}
