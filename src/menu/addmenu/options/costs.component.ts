import { Component, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import type { OptionCosts } from '#records';
import { AmountDirective, NumberWheelDirective } from '../amount.directive';
import type { DraftChoice } from '../draft';
import { COST_FIELDS } from './set-rules';

const COLUMNS = [
  { field: 'addtionalcost', label: 'Takeaway', copies: undefined },
  { field: 'addtionalcost_deliver', label: 'Delivery', copies: 'delivery' },
  { field: 'addtionalcost_dinein', label: 'Dine-in', copies: 'dinein' },
] as const;
const MARKET_COLUMNS = [{ ...COLUMNS[0], label: 'Option Price' }];

/** What a choice, or a set by day, adds for each order type. */
@Component({
  selector: 'app-option-costs',
  imports: [FormsModule, AmountDirective, NumberWheelDirective],
  templateUrl: './costs.component.html',
  styleUrl: './costs.component.scss',
})
export class CostsComponent {
  readonly market = input<boolean>();
  readonly costs = input.required<OptionCosts>();
  /** The choice whose takeaway cost can be copied across. */
  readonly copyable = input<DraftChoice>();
  readonly locked = input(false);

  protected get columns() {
    return this.market() ? MARKET_COLUMNS : COLUMNS;
  }

  /** In a market the two hidden costs move with the one that is shown, unless they were set apart. */
  protected change(field: keyof OptionCosts, cost: number | null) {
    const costs = this.costs();
    const moving = this.market() ? COST_FIELDS.filter(other => costs[other] === costs[field]) : [field];
    for (const moved of moving) costs[moved] = cost ?? undefined;
  }

  protected copyprice(choice: DraftChoice, type: 'delivery' | 'dinein') {
    choice[type === 'delivery' ? 'addtionalcost_deliver' : 'addtionalcost_dinein'] = choice.addtionalcost;
  }
}
