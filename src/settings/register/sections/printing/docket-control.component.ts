import { Component } from '@angular/core';
import { rich } from '#ui';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';
import { orderWays, targetOf } from './order-ways';

/** Where a new order starts, and how its docket is printed. */
@Component({
  selector: 'app-docket-control',
  imports: [HubParts],
  templateUrl: './docket-control.component.html',
  styleUrl: './docket-control.component.scss',
})
export class DocketControlComponent extends HubSection {
  protected readonly skipConfirmHelp = rich`Orders by <b>Dine-in customer</b> and <b>Staff</b> will be added as preparing state.`;
  protected readonly targetOf = targetOf;

  protected get ways() {
    const { KDS, POS_options, printer_autokitchen } = this.page.shopoptions;
    return orderWays({ KDS, skipprocess: POS_options.skipprocess, autoPrint: printer_autokitchen, mode: this.page.gv.autoorderconfirm });
  }
}
