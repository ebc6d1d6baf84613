import { Component, input } from '@angular/core';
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
    @if (offersOrder || offersCheckout) {
      <div class="sv-bar">
        @if (offersOrder) {
          <ion-button (click)="page.addOrder()" size="large" [color]="offersCheckout ? 'dark' : 'danger'" [disabled]="page.isLoading">{{
            orderLabel
          }}</ion-button>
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

  protected get offersOrder() {
    const { isToday, filterType } = this.board();
    return isToday && filterType !== 'all' && filterType !== 'delivery';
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
