/*
 * Shows the "POS Option" part of the settings. Changes go through the `counter` handed in by the
 * parent, while the current values are read from the shop options.
 */
import { Component, Input } from '@angular/core';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import { Codes } from './codes';
import { cashpadNames } from './counter';
import type { Counter } from './counter';

/** The business day, the pay page, the cash drawer and the shop's codes. */
@Component({
  selector: 'app-pos-option',
  imports: [HubUiModule],
  templateUrl: './pos-option.component.html',
})
export class PosOptionComponent extends HubSection {
  @Input({ required: true }) counter!: Counter;
  readonly codes = new Codes();

  protected readonly cashpadNames = cashpadNames;

  /**
   * False is a choice of its own, so the test is for null or undefined. A set doneAndProcessdone
   * wins over finaliseCheckout.
   */
  protected get clearing() {
    const { doneAndProcessdone, finaliseCheckout } = this.settings.shopoptions.POS_options;
    if (doneAndProcessdone != null) return doneAndProcessdone ? 'Keep On' : 'Keep Off';
    return finaliseCheckout ? 'Finalise Checkout' : 'Not set';
  }
}
