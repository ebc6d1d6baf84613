/*
 * Offers buttons that begin an order through the entry object, and one that hands over to the
 * table bill's checkout. With neither on offer the template draws nothing, so the :not(:empty)
 * style reserves no height. A lone order button is red; beside a second one or Check Out it turns
 * dark. Loading disables the buttons but does not hide them.
 */
import { Component, Input } from '@angular/core';
import { type OrderType, orderTypeNames } from '#records';
import { takesOrderType } from '#records/sale';
import { UiModule } from '#ui/controls';
import type { OrderEntry } from '../../entry/order-entry';
import type { ListChoice } from '../../list/list-choice';
import type { TableBill } from '../table-bill';

/** At the foot of the dockets: a new order for what is selected, and its payment. */
@Component({
  selector: 'app-order-bar',
  imports: [UiModule],
  template: `
    @let offered = newOrders;
    @if (offered.length || tableBill.offersCheckout) {
      <div class="sv-bar">
        @for (order of offered; track $index) {
          <ion-button
            (click)="entry.addOrder(order.type)"
            size="large"
            [color]="tableBill.offersCheckout || offered.length > 1 ? 'dark' : 'danger'"
            [disabled]="entry.day.isLoading"
            >{{ order.label }}</ion-button
          >
        }
        @if (tableBill.offersCheckout) {
          <ion-button size="large" color="danger" [disabled]="entry.day.isLoading" (click)="tableBill.checkout()">Check Out</ion-button>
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
  @Input({ required: true }) list!: ListChoice;
  @Input({ required: true }) entry!: OrderEntry;
  @Input({ required: true }) tableBill!: TableBill;

  /** What a tap may begin. Where there is no floor to select it on, each order type has a button of its own. */
  protected get newOrders(): { type?: OrderType; label: string }[] {
    const { day, shop } = this.entry;
    const { filterType } = this.list;
    // An empty list takes away the order buttons only; whether Check Out shows is up to tableBill
    // alone.
    if (!day.isToday || filterType === 'all' || filterType === 'delivery') return [];
    // This entry has no type, so the tap calls addOrder with undefined.
    if (shop.POSTYPE !== 'basic') return [{ label: this.orderLabel }];
    if (!takesOrderType(shop.shopdata ?? {}, 'dinein')) return [{ type: 'pickup', label: 'New Order' }];
    return (['pickup', 'dinein'] as const).map(type => ({ type, label: `New ${orderTypeNames[type]}` }));
  }

  /**
   * "Add Menu" needs all three: no filter, a first docket, and no tableName on that docket. An
   * empty table gives "New Order".
   */
  protected get orderLabel() {
    const { filterType, tbldata } = this.list;
    if (this.entry.day.isLoading) return 'Loading';
    return filterType || !tbldata[0] || tbldata[0].detail.tableName ? 'New Order' : 'Add Menu';
  }
}
