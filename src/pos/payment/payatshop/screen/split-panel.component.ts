import { Component, Input } from '@angular/core';
import type { SubBill } from '#records';
import { grandTotalOf } from '#records/bills';
import { UiModule } from '#ui/controls';
import type { Adjusting } from '../adjusting';
import type { Sale } from '../sale';
import type { Splitting } from '../splitting';
import { compact } from './wording';

/** The sub-bills' tabs, and the ways to change and to split the bill. */
@Component({
  selector: 'app-split-panel',
  imports: [UiModule],
  templateUrl: './split-panel.component.html',
  styleUrl: './split-panel.component.scss',
})
export class SplitPanelComponent {
  @Input({ required: true }) sale!: Sale;
  @Input({ required: true }) splitting!: Splitting;
  @Input({ required: true }) adjusting!: Adjusting;

  protected amountOf(bill: SubBill) {
    return compact(grandTotalOf(bill));
  }

  protected paidBy({ paid }: SubBill) {
    return (['Cash', 'Card'] as const).filter(type => paid?.some(entry => entry.type === type));
  }
}
