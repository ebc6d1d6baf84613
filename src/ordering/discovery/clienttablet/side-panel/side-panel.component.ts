import { afterNextRender, Component, DestroyRef, type ElementRef, inject, Input, output, signal, viewChild } from '@angular/core';
import { refresh } from 'ionicons/icons';
import { useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { SlidesComponent } from '#ui/slides';
import type { Cover } from '../attract/cover';
import type { StaffCalls } from '../calls';
import type { Cart } from '../cart';
import type { GuestTable } from '../guest-table';
import type { TableOrders } from '../table-orders';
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
  host: { '[class.activeAnimation]': 'table.options().activeAnimation' },
})
export class SidePanelComponent {
  @Input({ required: true }) table!: GuestTable;
  @Input({ required: true }) cart!: Cart;
  @Input({ required: true }) orders!: TableOrders;
  @Input({ required: true }) calls!: StaffCalls;
  @Input({ required: true }) cover!: Cover;
  readonly refresh = output();
  private readonly box = viewChild.required<ElementRef<HTMLElement>>('box');
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');

  /** More is hidden behind the footer. */
  protected readonly footerscroll = signal(false);

  constructor() {
    const observer = new ResizeObserver(() => this.resizing_cartpanel());
    afterNextRender(() => [this.box(), this.content()].forEach(({ nativeElement }) => observer.observe(nativeElement)));
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }

  private resizing_cartpanel() {
    const { scrollHeight, clientHeight } = this.box().nativeElement;
    this.footerscroll.set(scrollHeight - clientHeight > 20);
  }
}
