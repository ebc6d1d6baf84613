import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { orderTypeIcons } from '#ui';
import type { ShopPage } from '../shop.page';

const chips = [
  { type: 'delivery', label: 'Delivery' },
  { type: 'pickup', label: 'Takeaway' },
  { type: 'dinein', label: 'Dine in' },
] as const;

/** The order types to choose from; after a scan, the one that the code stands for. */
@Component({
  selector: 'app-order-types',
  imports: [IonIcon, IonSpinner],
  templateUrl: './order-types.component.html',
  styleUrl: './order-types.component.scss',
})
export class OrderTypesComponent {
  readonly page = input.required<ShopPage>();

  protected readonly icons = orderTypeIcons;

  protected get offered() {
    return chips.filter(chip => this.page().accepts(chip.type));
  }

  /** The chosen chip's place among those offered; -1 when the shop does not take the current type. */
  protected get chosen() {
    return this.offered.findIndex(chip => chip.type === this.page().orderType);
  }
}
