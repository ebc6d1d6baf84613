/*
 * Shows the customer's orders as a column of cards. It owns no data: the parent passes in
 * `CustomerOrders`, and the cards are derived from its list.
 */
import { Component, inject, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { GlobalVarService } from '#app';
import { customRefresh } from '#ui';
import { arrow, docket } from '../icons';
import { shownCards } from './card-fields';
import type { CustomerOrders } from './customer-orders';
import { OrderCardComponent } from './order-card.component';

/** The way into ordering, and the customer's own recent orders. */
@Component({
  selector: 'app-customer-panel',
  imports: [IonButton, IonIcon, OrderCardComponent],
  templateUrl: './customer-panel.component.html',
  styleUrl: './customer-panel.component.scss',
})
export class CustomerPanelComponent {
  @Input({ required: true }) orders!: CustomerOrders;
  readonly gv = inject(GlobalVarService);
  readonly icons = { arrow, docket, customRefresh };

  /**
   * Worked out anew at each read, since `orderlist` still contains hidden cards and repeated order
   * numbers.
   */
  get cards() {
    return shownCards(this.orders.orderlist);
  }
}
