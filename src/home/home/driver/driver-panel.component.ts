import { DatePipe } from '@angular/common';
import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { bicycle, car, chevronForward, documentText, wallet } from 'ionicons/icons';
import { toDate } from '#records';
import { useIcons } from '#ui';
import type { HomePage } from '../home.page';
import { DeliveryRowComponent } from './delivery-row.component';
import { driveButton } from './driver-view';

useIcons({ bicycle, car, chevronForward, documentText, wallet });

/** A driver's duty, record and deliveries of the day. */
@Component({
  selector: 'app-driver-panel',
  imports: [DatePipe, DeliveryRowComponent, IonButton, IonIcon],
  templateUrl: './driver-panel.component.html',
  styleUrl: './driver-panel.component.scss',
})
export class DriverPanelComponent {
  readonly page = input.required<HomePage>();

  get drive() {
    const { gv, shell } = this.page();
    return driveButton(gv.user, shell.native, gv.appclose);
  }

  get firstDeliveryDate() {
    return toDate(this.page().gv.user?.deliverydata?.firstdelivery);
  }
}
