import { Component, Input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { orderTypeIcons } from '#ui';
import type { ShopEntry } from '../entry';
import type { ShopState } from '../shop-state';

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
  @Input({ required: true }) shop!: ShopState;
  @Input({ required: true }) entry!: ShopEntry;

  protected readonly icons = orderTypeIcons;

  protected get offered() {
    return chips.filter(chip => this.shop.accepts(chip.type));
  }

  /** The chosen chip's place among those offered; -1 when the shop does not take the current type. */
  protected get chosen() {
    return this.offered.findIndex(chip => chip.type === this.shop.orderType);
  }
}
