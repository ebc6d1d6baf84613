import { Component, inject, Input } from '@angular/core';
import { GlobalVarService } from '#app';
import { type OrderLine, placeLabel } from '#records';
import { orderNumbers } from '#records/bills';
import { UiModule } from '#ui/controls';
import type { LineEditing } from '../line-editing';
import type { Sale } from '../sale';
import type { Slips } from '../slips';
import type { Splitting } from '../splitting';
import { BillLineComponent, type Lead } from './bill-line.component';
import { StatePipe } from './pipes';
import { marksOf } from './wording';

/** The lines of the selected sub-bill, under the place and the numbers of its orders. */
@Component({
  selector: 'app-bill-docket',
  imports: [UiModule, BillLineComponent, StatePipe],
  templateUrl: './bill-docket.component.html',
  styleUrl: './bill-docket.component.scss',
  host: { class: 'sv-docket state0' },
})
export class BillDocketComponent {
  @Input({ required: true }) sale!: Sale;
  @Input({ required: true }) lines!: LineEditing;
  @Input({ required: true }) splitting!: Splitting;
  @Input({ required: true }) slips!: Slips;
  protected readonly gv = inject(GlobalVarService);
  protected readonly placeLabel = placeLabel;
  protected readonly orderNumbers = orderNumbers;
  protected readonly marksOf = marksOf;
  protected fullorderno = false;

  protected get lead(): Lead {
    if (this.sale.canMark && !this.sale.bill.separated) return 'box';
    return this.splitting.canMoveBack ? 'back' : 'number';
  }

  protected markFor(line: OrderLine, mark: string, exempt: string[]) {
    return exempt.includes(line.category ?? '') ? '' : mark;
  }
}
