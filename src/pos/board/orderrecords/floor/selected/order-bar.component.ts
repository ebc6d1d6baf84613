import { Component, input } from '@angular/core';
import { UiModule } from '#ui/controls';
import type { Board } from '../../../board';
import { offersCheckout } from '../checkout';

/** At the foot of the dockets: a new order for what is selected, and its payment. */
@Component({
  selector: 'app-order-bar',
  imports: [UiModule],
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
    :host {
      position: sticky;
      z-index: 3;
      bottom: 0;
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
