import { afterRenderEffect, Component, type ElementRef, input, signal, viewChild } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { AddorderPage } from '../addorder.page';
import { rightsOf } from './arranging';
import { isFolded } from './browsing';
import { MenuCardComponent } from '#menu/listing/card';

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
  readonly page = input.required<AddorderPage>();
  protected readonly isFolded = isFolded;
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');

  /** A long menu is drawn in steps when the screen opens, so that its first cards can be tapped at once. */
  private readonly mostCards = signal(CARDS_A_STEP);

  constructor() {
    afterRenderEffect(onCleanup => {
      const most = this.mostCards();
      if (most === Infinity) return;
      const step = setTimeout(() => this.mostCards.set(most < this.page().menuOrg.length ? most + CARDS_A_STEP : Infinity), STEP_MS);
      onCleanup(() => clearTimeout(step));
    });
  }

  protected get sections() {
    let cards = 0;
    return this.page().sections.filter(({ items }) => (cards += items.length) - items.length < this.mostCards());
  }

  protected get may() {
    return rightsOf(this.page().gv.user, this.page().shopkey);
  }

  protected get categories() {
    const { selectedgroup, selectedCatArr, orderedCategories } = this.page();
    return selectedgroup ? selectedCatArr : orderedCategories;
  }

  protected get soldoutCount() {
    return (this.page().selectedgroup ?? this.page().parent.shop).soldoutCount;
  }

  /** Where the menu has groups, plates are offered under those that the shop has named. */
  protected get offersPlates() {
    const { shopdata, groupfunc, selectedgroup } = this.page();
    const inGroup = shopdata.plateitemGroupCate?.some(({ slug }) => !selectedgroup || slug === selectedgroup.slug);
    return !!shopdata.plateitem && !!shopdata.plateitemList?.length && (!groupfunc || !!inGroup);
  }

  scrollToTop(behavior?: ScrollBehavior) {
    this.list()?.nativeElement.scrollTo({ top: 0, behavior });
  }
}
