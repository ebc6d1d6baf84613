import { ChangeDetectionStrategy, Component, computed, input, type OnDestroy, signal } from '@angular/core';
import { Held } from '#platform';
import type { Shop } from '#records';
import { PictureDirective } from '#ui';
import { openingOf } from './opening';

/** The current shop and whether it is open, which it keeps true as time goes by. Empty until the shop is known. */
@Component({
  selector: 'button[appShopCard]',
  imports: [PictureDirective],
  template: `
    @if (appShopCard(); as shop) {
      @if (shop.imgthumb?.url; as picture) {
        <img [appPicture]="picture" alt="" />
      }
      <span class="words">
        <strong>{{ shop.name }}</strong>
        <small class="about">{{ shop.pricelevel }} {{ shop.shortinfo }}</small>
        <small class="opening">
          @if (opening()?.tag; as tag) {
            <span class="sv-state" [class]="opening()?.open ? 'state2' : 'state9'">{{ tag }}</span>
          }
          {{ opening()?.text }}
        </small>
      </span>
    }
  `,
  styleUrl: './shop-card.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class]': 'opening()?.look', '[attr.aria-label]': 'appShopCard() ? null : "Shop"' },
})
export class ShopCardComponent implements OnDestroy {
  readonly appShopCard = input.required<Shop | undefined>();
  private readonly now = signal(new Date());
  private readonly held = new Held();

  readonly opening = computed(() => {
    const shop = this.appShopCard();
    return shop && openingOf(shop, this.now());
  });

  constructor() {
    this.held.every('clock', 15_000, () => this.now.set(new Date()));
  }

  ngOnDestroy() {
    this.held.releaseAll();
  }
}
