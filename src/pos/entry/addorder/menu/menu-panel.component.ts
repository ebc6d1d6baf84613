import { afterRenderEffect, Component, type ElementRef, Input, signal, viewChild } from '@angular/core';
import { UiModule } from '#ui/controls';
import { MenuCardComponent } from '#menu/listing/card';
import type { OrderType } from '#records';
import type { Cart } from '../cart/cart';
import type { EntryScreen } from '../entry-screen';
import type { EntryShop } from '../entry-shop';
import type { EntryMenu } from './entry-menu';

const CARDS_A_STEP = 40;
const STEP_MS = 50;

/** Groups, categories and the cards to tap. */
@Component({
  selector: 'app-menu-panel',
  imports: [UiModule, MenuCardComponent],
  templateUrl: './menu-panel.component.html',
  styleUrl: './menu-panel.component.scss',
})
export class MenuPanelComponent {
  @Input({ required: true }) shop!: EntryShop;
  @Input({ required: true }) screen!: EntryScreen;
  @Input({ required: true }) menu!: EntryMenu;
  @Input({ required: true }) cart!: Cart;
  @Input({ required: true }) type!: OrderType;
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');

  /** A long menu is drawn in steps when the screen opens, so that its first cards can be tapped at once. */
  private readonly mostCards = signal(CARDS_A_STEP);

  constructor() {
    afterRenderEffect(onCleanup => {
      const most = this.mostCards();
      if (most === Infinity) return;
      const step = setTimeout(() => this.mostCards.set(most < this.menu.menuOrg.length ? most + CARDS_A_STEP : Infinity), STEP_MS);
      onCleanup(() => clearTimeout(step));
    });
  }

  protected get sections() {
    let cards = 0;
    return this.menu.sections.filter(({ items }) => (cards += items.length) - items.length < this.mostCards());
  }

  protected get categories() {
    const { selectedgroup, selectedCatArr } = this.menu;
    return selectedgroup ? selectedCatArr : this.shop.orderedCategories;
  }

  protected get soldoutCount() {
    return (this.menu.selectedgroup ?? this.shop.live).soldoutCount;
  }

  /** Where the menu has groups, plates are offered under those that the shop has named. */
  protected get offersPlates() {
    const { shopdata } = this.shop;
    const { groupfunc, selectedgroup } = this.menu;
    const inGroup = shopdata.plateitemGroupCate?.some(({ slug }) => !selectedgroup || slug === selectedgroup.slug);
    return !!shopdata.plateitem && !!shopdata.plateitemList?.length && (!groupfunc || !!inGroup);
  }

  scrollToTop(behavior?: ScrollBehavior) {
    this.list()?.nativeElement.scrollTo({ top: 0, behavior });
  }
}
