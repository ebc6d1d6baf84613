import { afterNextRender, Component, computed, DestroyRef, type ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { refresh } from 'ionicons/icons';
import type { OrderLine } from '#records';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { SlidesComponent } from '#ui/slides';
import { bannersOf, slideOptions } from '../banners';
import type { ClienttabletPage } from '../clienttablet.page';
import { EscapeButtonComponent } from '../escape-button.component';
import { KitchenCardComponent } from '../kitchen-card.component';
import { CallFooterComponent } from './call-footer.component';
import { CartFooterComponent } from './cart-footer.component';
import { GuestLineComponent } from './guest-line.component';
import { OrderPlacedComponent } from './order-placed.component';
import { TabletOrderComponent } from './tablet-order.component';

useIcons({ refresh });

/** The table's orders, their summary or the cart. */
@Component({
  selector: 'app-tablet-side-panel',
  imports: [
    UiModule,
    CallFooterComponent,
    CartFooterComponent,
    EscapeButtonComponent,
    GuestLineComponent,
    KitchenCardComponent,
    OrderPlacedComponent,
    SlidesComponent,
    TabletOrderComponent,
  ],
  templateUrl: './side-panel.component.html',
  styleUrl: './side-panel.component.scss',
  host: { '[class.activeAnimation]': 'page().options().activeAnimation' },
})
export class SidePanelComponent {
  readonly page = input.required<ClienttabletPage>();
  private readonly box = viewChild.required<ElementRef<HTMLElement>>('box');
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');

  protected readonly slideOptions = slideOptions;
  protected readonly standingStill = {};
  protected readonly banners = computed(() => bannersOf(this.page().options()));
  /** More is hidden behind the footer. */
  protected readonly footerscroll = signal(false);

  constructor() {
    const observer = new ResizeObserver(() => this.resizing_cartpanel());
    afterNextRender(() => [this.box(), this.content()].forEach(({ nativeElement }) => observer.observe(nativeElement)));
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }

  /** The second tap of a double tap lands on the line that has moved up. */
  protected removeOnce(line: OrderLine, tap: MouseEvent) {
    if (tap.detail !== 2) this.page().removeitem(line);
  }

  private resizing_cartpanel() {
    const { scrollHeight, clientHeight } = this.box().nativeElement;
    this.footerscroll.set(scrollHeight - clientHeight > 20);
  }
}
