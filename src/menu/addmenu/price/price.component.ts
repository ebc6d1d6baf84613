import { Component, inject, Input } from '@angular/core';
import { GlobalVarService } from '#app';
import type { OrderType } from '#records';
import { UiModule } from '#ui/controls';
import { isOn, type Switched } from '#ui/editing';
import { AmountDirective, NumberWheelDirective } from '../amount.directive';
import { ORDER_TYPES } from '../draft';
import { EditorSection } from '../section';
import { discountedPrice, type Prices, priceWarnings } from './prices';

const CARDS = [
  { type: 'pickup', service: 'takeaway', field: 'price_pickup', label: 'Takeaway', short: 'Takeaway' },
  { type: 'delivery', service: 'delivery', field: 'price_delivery', label: 'Delivery', short: 'Delivery' },
  { type: 'dinein', service: 'dinein', field: 'price_dinein', label: 'Dine-in', short: 'Dinein' },
] as const;
const MARKET_CARDS = [{ ...CARDS[0], label: 'Unit Price' }];

/** The plate or the prices, and the item's discount. */
@Component({
  selector: 'app-editor-price',
  imports: [UiModule, AmountDirective, NumberWheelDirective],
  templateUrl: './price.component.html',
  styleUrl: './price.component.scss',
  host: { class: 'stack' },
})
export class PriceComponent extends EditorSection {
  @Input({ required: true }) prices!: Prices;

  protected readonly gv = inject(GlobalVarService);
  protected readonly allCards = CARDS;

  protected get cards() {
    return this.shop.market ? MARKET_CARDS : CARDS;
  }

  protected get warnings() {
    return priceWarnings(this.menu, this.editing.discount);
  }

  protected get isPartlyOff() {
    return Object.values(this.menu.serviceType ?? {}).includes(false);
  }

  protected get hasZeroPrice() {
    return ORDER_TYPES.some(type => this.menu[`price_${type}`] === 0);
  }

  protected preview(type: OrderType) {
    return discountedPrice(this.menu, type, this.editing.discount);
  }

  protected serviceChange(service: string, event: Switched) {
    this.menu.serviceType = { ...this.menu.serviceType, [service]: isOn(event) };
    this.prices.toggleServiceType();
  }
}
