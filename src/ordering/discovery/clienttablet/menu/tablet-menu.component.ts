/*
 * Draws the menu panel from four objects that its parent owns: the table, its menu, the cart and
 * the cover. It holds no data of its own; the getters work out their values from these at each
 * change detection, so they follow plain fields such as `cart.lines` without signals.
 */
import { Component, inject, Input } from '@angular/core';
import { time } from 'ionicons/icons';
import { FontSize } from '#app';
import { isOffHours, type PricedItem } from '#menu/listing';
import { MenuCardComponent } from '#menu/listing/card';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { Cover } from '../attract/cover';
import type { Cart } from '../cart';
import { EscapeButtonComponent } from '../escape-button.component';
import type { GuestTable } from '../guest-table';
import type { GuestMenu } from './guest-menu';

useIcons({ time });

/** Cards in a row at the font levels 1 to 4. */
const COLUMNS = [4, 4, 3, 2];

@Component({
  selector: 'app-tablet-menu',
  imports: [UiModule, EscapeButtonComponent, MenuCardComponent],
  templateUrl: './tablet-menu.component.html',
  styleUrl: './tablet-menu.component.scss',
})
export class TabletMenuComponent {
  @Input({ required: true }) table!: GuestTable;
  @Input({ required: true }) menu!: GuestMenu;
  @Input({ required: true }) cart!: Cart;
  @Input({ required: true }) cover!: Cover;
  private readonly font = inject(FontSize);

  /**
   * Level 3 reads index 2 and gives 3 cards. A missing level counts as 1, and one outside 1 to 4
   * falls back to 4 cards.
   */
  protected get columns() {
    return COLUMNS[(this.table.gv.fontlevel ?? 1) - 1] ?? COLUMNS[0];
  }

  /** The units in the cart, by item. */
  protected get counts() {
    // Lines of the same item add up, so quantities 1 and 2 show as 3; lines marked `nosum` are
    // left out.
    const counts = new Map<string | null | undefined, number>();
    for (const { menukey, quantity, nosum } of this.cart.lines) if (!nosum) counts.set(menukey, (counts.get(menukey) ?? 0) + quantity);
    return counts;
  }

  protected fontsize() {
    this.font.step();
  }

  protected isOffHours(item: PricedItem) {
    return isOffHours(item, this.table.shop());
  }
}
