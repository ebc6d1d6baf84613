/*
 * Holds what the tiles' template works with: two fixed order types, and the order entry,
 * marketplace link and card actions that the parent hands in.
 */
import { Component, Input } from '@angular/core';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { OrderEntry } from '../../entry/order-entry';
import type { CardActions } from '../../list/card-actions';
import type { MarketplaceLink } from '../../tools/marketplace';
import * as floorIcons from '../icons';
import { LoginDateComponent } from '../login-date.component';

// Runs once, when this module is loaded, and not for each component.
useIcons(floorIcons);

/** Where a prepay shop's orders begin. */
@Component({
  selector: 'app-prepay-tiles',
  imports: [UiModule, LoginDateComponent],
  templateUrl: './prepay-tiles.component.html',
  styleUrl: './prepay-tiles.component.scss',
})
export class PrepayTilesComponent {
  @Input({ required: true }) entry!: OrderEntry;
  @Input({ required: true }) marketplace!: MarketplaceLink;
  @Input({ required: true }) actions!: CardActions;

  /**
   * The literal types keep "pickup" and "dinein" from widening to string.
   */
  protected readonly tiles = [
    { type: 'pickup', word: 'Takeaway', icon: 'bag-handle' },
    { type: 'dinein', word: 'Dine in', icon: 'restaurant' },
  ] as const;
}
