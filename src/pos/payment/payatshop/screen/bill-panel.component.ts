import { Component, input } from '@angular/core';
import type { SubBill, TenderType } from '#records';
import { grandTotalOf } from '#records/bills';
import { UiModule } from '#ui/controls';
import { PlateTileComponent } from '../../addplate/plate-tile.component';
import type { PayatshopPage } from '../payatshop.page';
import { orderedPlates, plateCount } from '../rules/counter-lines';
import { isShare } from '../rules/split';
import { dividePopover } from '../small-dialogs';
import { BillDocketComponent } from './bill-docket.component';
import { BillSumsComponent } from './bill-sums.component';
import * as controls from './controls';
import { compact } from './wording';

/** The bill's side of the page: plates, totals, the sub-bills' tabs, the ways to change it, and its lines. */
@Component({
  selector: 'app-bill-panel',
  imports: [UiModule, BillDocketComponent, BillSumsComponent, PlateTileComponent],
  templateUrl: './bill-panel.component.html',
  styleUrl: './bill-panel.component.scss',
})
export class BillPanelComponent {
  readonly page = input.required<PayatshopPage>();
  protected readonly controls = controls;
  protected readonly plateCount = plateCount;
  protected readonly orderedPlates = orderedPlates;
  protected readonly isShare = isShare;

  protected get hasDisplayName() {
    return this.page().plateitemList.some(plate => plate.showname);
  }

  protected get dividemode() {
    return this.page().dialogs.isOpen(this.page().held, dividePopover);
  }

  protected amountOf(bill: SubBill) {
    return compact(grandTotalOf(bill));
  }

  protected paidBy(bill: SubBill, type: TenderType) {
    return !!bill.paid?.some(entry => entry.type === type);
  }
}
