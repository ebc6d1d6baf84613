/*
 * Draws the given shops as cards, a portion at a time. Signals carry the data: `shown` filters and
 * sorts the input, `drawn` says how many to draw, and `cards` adds the wording and order types for
 * that part alone. Scrolling raises `drawn`, and the cards follow from it.
 */
import { DecimalPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input, linkedSignal, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInfiniteScroll } from '@ionic/angular/ion-infinite-scroll';
import { star } from 'ionicons/icons';
import { type OrderType, orderTypeNames, ShopStatus } from '#records';
import { takesOrderType } from '#records/sale';
import { orderTypeIcons, PictureDirective, useIcons } from '#ui';
import { EmptyStateComponent } from '#ui/empty-state';
import { hoursLine, type ListedShop, shownShops } from './listed-shop';

useIcons({ star });

/** More than the tallest screen shows. */
const AT_ONCE = 60;
/**
 * The order in which a card names the types it takes.
 */
const TYPES: OrderType[] = ['delivery', 'pickup', 'dinein'];

/** Shops as cards. A long list grows as it is scrolled. */
@Component({
  selector: 'app-shop-cards',
  imports: [DecimalPipe, EmptyStateComponent, IonIcon, IonInfiniteScroll, PictureDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './shop-cards.component.html',
  styleUrl: './shop-cards.component.scss',
})
export class ShopCardsComponent {
  readonly shops = input.required<readonly ListedShop[]>();
  /** Leaves out the shops that do not take it. */
  readonly type = input<OrderType>();
  readonly developer = input(false);
  readonly storedHours = input(false);
  readonly open = output<ListedShop>();

  protected readonly Status = ShopStatus;
  protected readonly names = orderTypeNames;
  protected readonly icons = orderTypeIcons;
  protected readonly shown = computed(() => shownShops(this.shops(), this.type()));
  /**
   * Goes back to 60 whenever `shown` changes, so a new search or order type does not inherit the
   * length reached by scrolling.
   */
  protected readonly drawn = linkedSignal({ source: this.shown, computation: () => AT_ONCE });
  protected readonly cards = computed(() =>
    this.shown()
      .slice(0, this.drawn())
      .map(shop => ({ shop, hours: hoursLine(shop, this.storedHours()), types: TYPES.filter(type => takesOrderType(shop, type)) })),
  );

  protected drawMore(scroll: IonInfiniteScroll) {
    this.drawn.update(count => count + AT_ONCE);
    // Ionic's infinite scroll fires again only after `complete`; without it the list would stop at
    // 120.
    void scroll.complete();
  }
}
