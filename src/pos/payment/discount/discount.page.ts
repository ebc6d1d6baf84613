import { Component } from '@angular/core';
import { amountText, typedAmount } from '#records';
import { Dialogs, type Inputs } from '#ui';
import { UiModule } from '#ui/controls';

/** Works out what a bill costs after a discount. */
@Component({
  selector: 'app-discount',
  imports: [UiModule],
  templateUrl: './discount.page.html',
  styles: `
    .type {
      display: flex;
      // Large text on a phone leaves no room for both on one line.
      flex-wrap: wrap;
      flex: 1;
      align-items: center;
      justify-content: space-between;
      gap: var(--sv-4) var(--sv-12);
      padding-block: var(--sv-4);
    }
    ion-segment {
      width: 13rem;
    }
  `,
})
export class DiscountPage {
  declare readonly opensWith: Inputs<DiscountPage, never, 'total' | 'type' | 'rate'>;
  declare readonly closesWith: { type: 'price' | 'percent'; rate: number };

  total?: number;
  type: 'price' | 'percent' = 'price';
  rate: number | string = '';

  constructor(private readonly dialogs: Dialogs) {}

  get totalText() {
    return this.total == null ? '-' : amountText(this.total);
  }

  get amount() {
    return typedAmount(this.rate);
  }

  get afterDiscount() {
    const { total = 0, amount = 0 } = this;
    return total - (this.type === 'price' ? amount : (total * amount) / 100);
  }

  close() {
    return this.dialogs.leave(this, '/orderrecords');
  }

  confirm() {
    return this.dialogs.leave(this, '/orderrecords', { type: this.type, rate: this.amount ?? 0 });
  }
}
