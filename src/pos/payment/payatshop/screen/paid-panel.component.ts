import { Component, inject, Input } from '@angular/core';
import { GlobalVarService } from '#app';
import { isPlatformStaff } from '#records';
import { overpaidOn } from '#records/bills';
import { UiModule } from '#ui/controls';
import type { Finishing } from '../finishing';
import type { Sale } from '../sale';
import type { Slips } from '../slips';
import type { Till } from '../till';
import { outcomeOf } from './wording';

/** A paid sub-bill: its receipts, and once all are paid the button that ends the bill. */
@Component({
  selector: 'app-paid-panel',
  imports: [UiModule],
  templateUrl: './paid-panel.component.html',
  styleUrl: './paid-panel.component.scss',
})
export class PaidPanelComponent {
  @Input({ required: true }) sale!: Sale;
  @Input({ required: true }) till!: Till;
  @Input({ required: true }) finishing!: Finishing;
  @Input({ required: true }) slips!: Slips;
  protected readonly gv = inject(GlobalVarService);
  protected readonly isPlatformStaff = isPlatformStaff;
  protected readonly outcomeOf = outcomeOf;
  protected readonly overpaidOn = overpaidOn;
}
