import { Component, input } from '@angular/core';
import { time } from 'ionicons/icons';
import { isOffHours, type PricedItem } from '#menu/listing';
import { MenuCardComponent } from '#menu/listing/card';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import type { ClienttabletPage } from '../clienttablet.page';
import { EscapeButtonComponent } from '../escape-button.component';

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
  readonly page = input.required<ClienttabletPage>();

  protected get columns() {
    return COLUMNS[(this.page().gv.fontlevel ?? 1) - 1] ?? COLUMNS[0];
  }

  /** The units in the cart, by item. */
  protected get counts() {
    const counts = new Map<string | null | undefined, number>();
    for (const { menukey, quantity, nosum } of this.page().lines) if (!nosum) counts.set(menukey, (counts.get(menukey) ?? 0) + quantity);
    return counts;
  }

  protected isOffHours(item: PricedItem) {
    return isOffHours(item, this.page().shop());
  }
}
