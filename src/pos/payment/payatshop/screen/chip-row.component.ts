import { Component, inject, Input } from '@angular/core';
import { GlobalVarService } from '#app';
import { UiModule } from '#ui/controls';
import type { Clearing } from '../clearing';
import type { Sale } from '../sale';
import type { Points } from '../tenders/points';
import type { Prepaid } from '../tenders/prepaid';
import type { RefundQuestions } from '../tenders/refund-questions';
import { RefundablePipe } from './pipes';

/** What is seldom needed, at the foot of the page. */
@Component({
  selector: 'app-chip-row',
  imports: [UiModule, RefundablePipe],
  templateUrl: './chip-row.component.html',
  styleUrl: './chip-row.component.scss',
})
export class ChipRowComponent {
  @Input({ required: true }) sale!: Sale;
  @Input({ required: true }) refundQuestions!: RefundQuestions;
  @Input({ required: true }) clearing!: Clearing;
  @Input({ required: true }) prepaid!: Prepaid;
  @Input({ required: true }) points!: Points;
  protected readonly gv = inject(GlobalVarService);
}
