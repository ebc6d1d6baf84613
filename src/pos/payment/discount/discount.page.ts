import { Component, inject } from '@angular/core';
import { amountText, typedAmount } from '#records';
import { Dialogs, type Inputs } from '#ui';
import { UiModule } from '#ui/controls';

/** Works out what a bill costs after a discount. */
@Component({
  selector: 'app-discount',
  imports: [UiModule],
  templateUrl: './discount.page.html',
})
export class DiscountPage {
  declare readonly opensWith: Inputs<DiscountPage, never, 'total' | 'type' | 'rate'>;
  declare readonly closesWith: { type: 'price' | 'percent'; rate: number };

  private readonly dialogs = inject(Dialogs);

  total?: number;
  type: 'price' | 'percent' = 'price';
  rate: number | string = '';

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
