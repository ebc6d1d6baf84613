/*
 * Shows how new orders enter the shop and how their dockets print. It combines shop-wide options
 * with the automatic confirmation of this device.
 */
import { Component, inject, Input } from '@angular/core';
import { GlobalVarService } from '#app';
import { rich } from '#ui';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import { orderWays, targetOf } from './order-ways';
import type { Printing } from './printing';

/** Where a new order starts, and how its docket is printed. */
@Component({
  selector: 'app-docket-control',
  imports: [HubUiModule],
  templateUrl: './docket-control.component.html',
  styleUrl: './docket-control.component.scss',
})
export class DocketControlComponent extends HubSection {
  @Input({ required: true }) printing!: Printing;
  protected readonly gv = inject(GlobalVarService);

  protected readonly skipConfirmHelp = rich`Orders by <b>Dine-in customer</b> and <b>Staff</b> will be added as preparing state.`;
  protected readonly targetOf = targetOf;

  /**
   * With KDS off, skipprocess on and no automatic confirmation, staff orders start as Done, and
   * table and online orders as New. With KDS on, staff and table orders start as Preparing.
   */
  protected get ways() {
    const { KDS, POS_options, printer_autokitchen } = this.settings.shopoptions;
    return orderWays({ KDS, skipprocess: POS_options.skipprocess, autoPrint: printer_autokitchen, mode: this.gv.autoorderconfirm });
  }
}
