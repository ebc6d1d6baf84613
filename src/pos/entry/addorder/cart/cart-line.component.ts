/*
 * Shows one order line as a row and derives what it displays from its inputs. It checks for
 * changes on push, so a changed line must arrive as a new object. It changes no line itself, but
 * reports through its outputs.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { extraPrice, moneyText, type OrderLine, shownOptions } from '#records';
import { countedName } from '#records/lines';
import { PricePipe } from '#ui';

@Component({
  selector: 'app-cart-line',
  imports: [IonIcon, IonReorder, PricePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './cart-line.component.html',
  styleUrl: './cart-line.component.scss',
  host: { '[class.checked]': 'line().checked' },
})
export class CartLineComponent {
  readonly line = input.required<OrderLine>();
  readonly position = input.required<number>();
  /** On a split-off option: the position of its item. */
  readonly mainLine = input<number>();
  readonly reordering = input(false);
  readonly toggled = output();
  readonly removed = output();

  /**
   * Plates, cancelled lines and rows being reordered cannot be selected.
   */
  protected readonly isSelectable = computed(() => {
    const { plateitem, selectedPlate, canceled } = this.line();
    return !this.reordering() && !plateitem && !selectedPlate && !canceled;
  });

  protected readonly options = computed(() =>
    shownOptions(this.line()).map(option => {
      // Names and quantities are paired by position. An option without a list of names shows its
      // single name.
      const names = option.nameArr?.map((name, at) => countedName({ name, qty: option.qtyArr?.[at] })).join(', ') ?? option.name;
      // An extra of 0.50 on a line of 3 costs 1.50 and gets a plus sign. A cost of zero shows
      // nothing.
      const cost = extraPrice(option) * this.line().quantity;
      return { title: option.title, names, cost: cost ? `${cost > 0 ? '+' : ''}${moneyText(cost)}` : '' };
    }),
  );
}
