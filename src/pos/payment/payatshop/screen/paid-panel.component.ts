import { Component, input } from '@angular/core';
import { isPlatformStaff } from '#records';
import { overpaidOn } from '#records/bills';
import { UiModule } from '#ui/controls';
import type { PayatshopPage } from '../payatshop.page';
import { type Finishing, finishingOf, offersDrawer } from './controls';
import { outcomeOf } from './wording';

/** A paid sub-bill: its receipts, and once all are paid the button that ends the bill. */
@Component({
  selector: 'app-paid-panel',
  imports: [UiModule],
  templateUrl: './paid-panel.component.html',
  styleUrl: './paid-panel.component.scss',
})
export class PaidPanelComponent {
  readonly page = input.required<PayatshopPage>();
  protected readonly offersDrawer = offersDrawer;
  protected readonly isPlatformStaff = isPlatformStaff;

  protected get outcome() {
    return outcomeOf(this.page().bill);
  }

  protected get overpaid() {
    return overpaidOn(this.page().bill);
  }

  protected get finishing() {
    return finishingOf(this.page());
  }

  protected get clearsTable() {
    const { POS_options, gv } = this.page();
    return !!POS_options.doneAndProcessdone || (!!POS_options.finaliseCheckout && !gv.directCheckout);
  }

  protected finish({ runs }: Finishing) {
    const page = this.page();
    return runs === 'doneAndClear' ? page.done(true) : page[runs]();
  }
}
