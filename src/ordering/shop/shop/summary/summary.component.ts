import { DecimalPipe } from '@angular/common';
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { ShopPage } from '../shop.page';
import { statusLine } from './hours';
import { OrderTypesComponent } from './order-types.component';
import { remarksFor } from './remarks';

/** The block above the tabs: what the shop is, whether it is open, how to order and what to know first. Its content stands last. */
@Component({
  selector: 'app-shop-summary',
  imports: [DecimalPipe, IonIcon, OrderTypesComponent],
  templateUrl: './summary.component.html',
  styleUrl: './summary.component.scss',
})
export class ShopSummaryComponent {
  readonly page = input.required<ShopPage>();

  protected readonly statusLine = statusLine;
  protected readonly remarksFor = remarksFor;
}
