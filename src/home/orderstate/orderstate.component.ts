import { Component, Input, type OnDestroy, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { close, hourglass } from 'ionicons/icons';
import { Database, Held } from '#platform';
import { DeliveryStatus, type OrderDetail, orderPath, OrderState, timeLeftText } from '#records';
import { Dialogs, type Inputs, useIcons } from '#ui';
import type { OrderCard } from '../home/customer/order-feed';
import { timelineOf } from './timeline';

useIcons({ close, hourglass });

/** How far an order has got. The kitchen's steps are read here; the driver's come with the card, which the home page keeps live. */
@Component({
  selector: 'app-orderstate',
  imports: [IonButton, IonIcon],
  templateUrl: './orderstate.component.html',
  styleUrl: './orderstate.component.scss',
})
export class OrderstateComponent implements OnInit, OnDestroy {
  declare readonly opensWith: Inputs<OrderstateComponent, 'order'>;

  @Input({ required: true }) order!: OrderCard;

  isDelivery = false;
  /** Not the card's: an order that is cancelled meanwhile keeps the step it showed. */
  state?: OrderState;
  cooktime?: OrderDetail['cooktime'];
  /** When the shop took the order, in seconds since 1970. */
  receivedtime?: number;
  /** In the same seconds. */
  now = Date.now() / 1000;

  private readonly held = new Held();

  constructor(
    private readonly db: Database,
    private readonly dialogs: Dialogs,
  ) {}

  get rows() {
    return timelineOf(this.order.orderinfo.pickup, this.state, this.order.deliveryinfo?.status);
  }

  ngOnInit() {
    this.isDelivery = this.order.orderinfo.pickup === 'delivery';
    this.take(this.order.detail);
    this.held.every('clock', 1000, () => (this.now = Date.now() / 1000));
    this.held.open('order', () =>
      this.db.watchDoc(orderPath(this.order.orderkey), {
        next: order => order && order.detail.state >= 0 && this.take(order.detail),
        error: error => console.warn('The timeline stays where it is.', error),
      }),
    );
  }

  ngOnDestroy() {
    this.held.releaseAll();
  }

  /** The text of the box under a row, if it has one now. */
  countdownOf(step: number): string | undefined {
    if (step === OrderState.preparing) return this.timeToReady();
    return step === DeliveryStatus.onTheWay ? this.timeToArrival() : undefined;
  }

  close() {
    void this.dialogs.close(this);
  }

  private take({ state, cooktime, takeorderdate }: OrderDetail) {
    this.state = state;
    this.now = Date.now() / 1000;
    if (takeorderdate) this.receivedtime = Math.floor(takeorderdate.toMillis() / 1000);
    if (state === OrderState.preparing) this.cooktime = cooktime ?? this.cooktime;
  }

  private timeToReady() {
    const { cooktime, receivedtime } = this;
    if (this.state !== OrderState.preparing || !cooktime) return undefined;
    if (cooktime === 'asrequest') return 'As request';
    return receivedtime ? timeLeftText(receivedtime + cooktime * 60 - this.now, 'Food Ready') : `${cooktime}min`;
  }

  private timeToArrival() {
    const { status, estimatetime } = this.order.deliveryinfo ?? {};
    if (!estimatetime || (status !== DeliveryStatus.onTheWay && status !== DeliveryStatus.arriving)) return undefined;
    return timeLeftText(estimatetime.toMillis() / 1000 - this.now, 'Arrive soon');
  }
}
