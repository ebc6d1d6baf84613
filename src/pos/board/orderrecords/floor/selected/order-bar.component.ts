import { Component, input } from '@angular/core';
import { type OrderType, orderTypeNames } from '#records';
import { takesOrderType } from '#records/sale';
import { UiModule } from '#ui/controls';
import type { Board } from '../../../board';
import { offersCheckout } from '../checkout';

/** At the foot of the dockets: a new order for what is selected, and its payment. */
@Component({
  selector: 'app-order-bar',
  imports: [UiModule],
  host: { '[class.fixed]': '!board().isSplit' },
  template: `
    @let page = board();
    @let offered = newOrders;
    @if (offered.length || offersCheckout) {
      <div class="sv-bar">
        @for (order of offered; track $index) {
          <ion-button
            (click)="page.addOrder(order.type)"
            size="large"
            [color]="offersCheckout || offered.length > 1 ? 'dark' : 'danger'"
            [disabled]="page.isLoading"
            >{{ order.label }}</ion-button
          >
        }
        @if (offersCheckout) {
          <ion-button size="large" color="danger" [disabled]="page.isLoading" (click)="page.checkout()">Check Out</ion-button>
        }
      </div>
    }
  `,
  styles: `
    /* Below a tall floor the dockets begin out of sight, and the bar must not. */
    :host(.fixed:not(:empty)) {
      height: calc(var(--sv-tap-main) + var(--sv-24) + var(--ion-safe-area-bottom, 0px));
    }
    :host(.fixed) .sv-bar {
      position: fixed;
      z-index: 3;
      inset: auto 0 0;
    }
  `,
})
export class OrderBarComponent {
  readonly board = input.required<Board>();

  /** What a tap may begin. Where there is no floor to select it on, each order type has a button of its own. */
  protected get newOrders(): { type?: OrderType; label: string }[] {
    const { isToday, filterType, POSTYPE, shopdata } = this.board();
    if (!isToday || filterType === 'all' || filterType === 'delivery') return [];
    if (POSTYPE !== 'basic') return [{ label: this.orderLabel }];
    if (!takesOrderType(shopdata ?? {}, 'dinein')) return [{ type: 'pickup', label: 'New Order' }];
    return (['pickup', 'dinein'] as const).map(type => ({ type, label: `New ${orderTypeNames[type]}` }));
  }

  protected get offersCheckout() {
    return offersCheckout(this.board());
  }

  protected get orderLabel() {
    const { isLoading, filterType, tbldata } = this.board();
    if (isLoading) return 'Loading';
    return filterType || !tbldata[0] || tbldata[0].detail.tableName ? 'New Order' : 'Add Menu';
  }
}
