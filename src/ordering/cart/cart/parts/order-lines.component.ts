import { Component, EventEmitter, Input, Output } from '@angular/core';
import { UiModule } from '#ui/controls';
import { extraPrice, type OrderLine, type OrderLineExtra, shownOptions } from '#records';

/** Order lines with their options and memos: in the cart, in a table's shared order, or as placed. */
@Component({
  selector: 'app-order-lines',
  imports: [UiModule],
  templateUrl: './order-lines.component.html',
  styleUrl: './order-lines.component.scss',
})
export class OrderLinesComponent {
  @Input({ required: true }) lines!: readonly OrderLine[];
  @Input({ required: true }) place!: 'cart' | 'shared' | 'placed';
  @Output() readonly remove = new EventEmitter<OrderLine>();

  protected readonly shownOptions = shownOptions;

  /** The item alone: options have rows of their own. */
  priceOf({ menuprice, quantity, selectedPlate, selectedPlateIdx }: OrderLine) {
    const plate = this.place !== 'shared' && (selectedPlateIdx ?? -1) > -1 ? selectedPlate : undefined;
    return (plate?.price ?? menuprice) * quantity;
  }

  choicesOf({ name, nameArr, qtyArr }: OrderLineExtra): string[] {
    if (!nameArr?.length) return name ? [name] : [];
    const counts = this.place === 'shared' ? (qtyArr ?? []) : [];
    return nameArr.map((choice, at) => (counts[at] > 1 ? `${choice} ×${counts[at]}` : choice));
  }

  optionPriceOf(option: OrderLineExtra, { quantity }: OrderLine) {
    return extraPrice(option) * quantity;
  }
}
