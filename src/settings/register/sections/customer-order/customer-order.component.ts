import { Component } from '@angular/core';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';

/** What customers are told and charged. Its content is the rows for ordering at a table. */
@Component({
  selector: 'app-customer-order',
  imports: [HubParts],
  templateUrl: './customer-order.component.html',
})
export class CustomerOrderComponent extends HubSection {
  protected get feeRates() {
    const rates = this.page.shopoptions.customer_options;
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
