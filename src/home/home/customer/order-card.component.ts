import { DatePipe, DecimalPipe } from '@angular/common';
import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { bicycle, call, checkmarkCircle, chevronForward, removeCircleOutline, star } from 'ionicons/icons';
import { PricePipe, useIcons } from '#ui';
import type { HomePage } from '../home.page';
import { cardView, lineView } from './card-view';
import type { OrderCard } from './order-feed';
import { ProgressRingComponent } from './progress-ring.component';

useIcons({ bicycle, call, checkmarkCircle, chevronForward, removeCircleOutline, star });

/** One of the customer's orders, as a docket. */
@Component({
  selector: 'app-order-card',
  imports: [DatePipe, DecimalPipe, IonButton, IonIcon, IonSpinner, PricePipe, ProgressRingComponent],
  templateUrl: './order-card.component.html',
  styleUrl: './order-card.component.scss',
})
export class OrderCardComponent {
  readonly page = input.required<HomePage>();
  readonly card = input.required<OrderCard>();

  get view() {
    return cardView(this.card());
  }

  get lines() {
    return this.card().detail.item.map(lineView);
  }
}
