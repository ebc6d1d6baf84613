/*
 * Shows the shop on a button, with its opening state worked out from the shop and the time
 * together. That one computed value feeds the tag, the text and the host's style class, so the
 * three cannot disagree.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { type Shop, shopClock } from '#records';
import { PictureDirective } from '#ui';
import { ticking } from '#ui/clock';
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
export class ShopCardComponent {
  /**
   * The parent must bind this, but may bind undefined while the shop loads; the button then has no
   * text and takes the label "Shop".
   */
  readonly appShopCard = input.required<Shop | undefined>();

  /**
   * The moment is converted to the shop's own clock before its hours are judged.
   */
  readonly opening = ticking(now => {
    const shop = this.appShopCard();
    return shop && openingOf(shop, shopClock(shop, now));
  });
}
