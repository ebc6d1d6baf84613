import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { type OrderType, type PlateItem, plateOf, serviceTypeOf } from '#records';
import { LongPressDirective, PictureDirective, PricePipe } from '#ui';
import { labelsOf, MarksComponent } from '#ui/marks';
import type { PricedItem } from '../priced';

function forGuests(item: PricedItem): PricedItem {
  return { ...item, recommend: false, thumbsup: false, bestmenu: false, popular: false, spicylevel: item.spicylevel ? 1 : 0 };
}

/** An item on the menu of order entry or of the self-order tablet. */
@Component({
  selector: 'app-menu-card',
  imports: [LongPressDirective, MarksComponent, PictureDirective, PricePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './menu-card.component.html',
  styleUrl: './menu-card.component.scss',
})
export class MenuCardComponent {
  readonly item = input.required<PricedItem>();
  readonly type = input.required<OrderType>();
  /** How many are in the cart. */
  readonly count = input<number>();
  readonly pictured = input(false);
  readonly onetouch = input(false);
  readonly hidesOptionPrices = input(true);
  readonly showsKitchenName = input(true);
  readonly plates = input<PlateItem[]>();
  readonly marked = input(false);
  /** Guests get the marks that help to choose, and no word on other order types. */
  readonly forGuests = input(false);
  readonly touched = output();
  readonly pressed = output();

  /** Where others are added by one touch, this item asks for its options first. */
  protected readonly asksOptions = computed(() => this.onetouch() && !!this.item().options?.length);
  protected readonly plate = computed(() => plateOf(this.item(), this.plates()));
  protected readonly amount = computed(() => this.item()[`finalPrice_${serviceTypeOf(this.type())}`]);
  protected readonly isOff = computed(() => this.item().serviceType?.[serviceTypeOf(this.type())] === false);
  protected readonly labels = computed(() => labelsOf(this.forGuests() ? forGuests(this.item()) : this.item()));

  protected readonly notice = computed(() => {
    const { menustatus, soldout, serviceType } = this.item();
    if (!menustatus) return soldout || 'OFF';
    return serviceType?.dinein === false && !this.forGuests() ? 'Dine-in\nOFF' : undefined;
  });

  protected readonly discount = computed(() => {
    const { discountTarget, discounttype, discountrate, discountrate_fromCat } = this.item();
    if (!discountTarget || this.plate()) return undefined;
    if (discountTarget === 'category') return `- ${discountrate_fromCat}%`;
    return discounttype === '$' ? `- $${discountrate}` : `- ${discountrate}%`;
  });
}
