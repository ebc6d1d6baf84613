import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { customRefresh } from '#ui';
import type { HomePage } from '../home.page';
import { arrow, docket } from '../icons';
import { shownCards } from './card-fields';
import { OrderCardComponent } from './order-card.component';

/** The way into ordering, and the customer's own recent orders. */
@Component({
  selector: 'app-customer-panel',
  imports: [IonButton, IonIcon, OrderCardComponent],
  templateUrl: './customer-panel.component.html',
  styleUrl: './customer-panel.component.scss',
})
export class CustomerPanelComponent {
  readonly page = input.required<HomePage>();
  readonly icons = { arrow, docket, customRefresh };

  get cards() {
    return shownCards(this.page().orderlist);
  }

  refresh() {
    this.page().loading = true;
    this.page().getpersonal();
  }
}
