/*
 * Draws one order as a docket and reports taps to its parent. The card comes in as a signal input,
 * `docketView` turns it into the values for the template, and the outputs leave every action to
 * the parent.
 */
import { DatePipe, DecimalPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { bicycle, call, checkmarkCircle, chevronForward, removeCircleOutline, star } from 'ionicons/icons';
import type { DriverAssignment } from '#records';
import { PricePipe, useIcons } from '#ui';
import { docketView } from './card-view';
import type { OrderCard } from './order-feed';
import { ProgressRingComponent } from './progress-ring.component';

// Runs once when the module is loaded, so the icons are registered before a card is drawn.
useIcons({ bicycle, call, checkmarkCircle, chevronForward, removeCircleOutline, star });

/** One of the customer's orders, as a docket. */
@Component({
  selector: 'app-order-card',
  imports: [DatePipe, DecimalPipe, IonButton, IonIcon, IonSpinner, PricePipe, ProgressRingComponent],
  templateUrl: './order-card.component.html',
  styleUrl: './order-card.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class OrderCardComponent {
  readonly card = input.required<OrderCard>();
  readonly progressOpened = output();
  readonly shopCalled = output();
  /**
   * Unlike the other outputs it carries a value, the driver's details, from which the parent takes
   * the number.
   */
  readonly driverCalled = output<Partial<DriverAssignment>>();
  readonly reviewed = output();
  readonly removed = output();

  /**
   * Computed again only when the input gets another card object, so a card must be replaced and
   * not altered in place. It is undefined for an order that cannot be read.
   */
  protected readonly view = computed(() => docketView(this.card()));
}
