import { Component } from '@angular/core';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';
import { cashpadNames } from './counter';

/** The business day, the pay page, the cash drawer and the shop's codes. */
@Component({
  selector: 'app-pos-option',
  imports: [HubParts],
  templateUrl: './pos-option.component.html',
})
export class PosOptionComponent extends HubSection {
  protected readonly cashpadNames = cashpadNames;

  protected get clearing() {
    const { doneAndProcessdone, finaliseCheckout } = this.page.shopoptions.POS_options;
    if (doneAndProcessdone != null) return doneAndProcessdone ? 'Keep On' : 'Keep Off';
    return finaliseCheckout ? 'Finalise Checkout' : 'Not set';
  }
}
