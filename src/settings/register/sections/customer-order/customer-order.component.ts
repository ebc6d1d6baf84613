/*
 * Shows the customer ordering settings and sums up the four fee rates as one text, while the edits
 * belong to the CustomerOrders part that is passed in.
 */
import { Component, Input } from '@angular/core';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import type { CustomerOrders } from './customer-order';

/** What customers are told and charged. Its content is the rows for ordering at a table. */
@Component({
  selector: 'app-customer-order',
  imports: [HubUiModule],
  templateUrl: './customer-order.component.html',
})
export class CustomerOrderComponent extends HubSection {
  @Input({ required: true }) customerOrders!: CustomerOrders;

  protected get feeRates() {
    const rates = this.settings.shopoptions.customer_options;
    // A rate of 0 reads like a missing one: 2.5 gives "App Fee: 2.5%", while 0, null and undefined
    // all give "App Fee: -".
    const line = (label: string, rate?: number | null) => `${label} ${rate ? `${rate}%` : '-'}`;
    return [
      line('App Fee:', rates.appFeeRate),
      line('Customer Fee:', rates.customerFeeRate),
      '-',
      line('App Takeaway Fee:', rates.appFeeRateForTakeaway),
      line('Customer Takeaway Fee:', rates.customerFeeRateForTakeaway),
    ].join('\n');
  }
}
