import { DecimalPipe } from '@angular/common';
import { Component, Input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { ShopEntry } from '../entry';
import type { ShopScroll } from '../scrolling';
import type { ShopState } from '../shop-state';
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
  @Input({ required: true }) shop!: ShopState;
  @Input({ required: true }) scroll!: ShopScroll;
  @Input({ required: true }) entry!: ShopEntry;

  protected readonly statusLine = statusLine;
  protected readonly remarksFor = remarksFor;
}
