import { DatePipe } from '@angular/common';
import { Component, inject, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { bicycle, car, chevronForward, documentText, wallet } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { Shell } from '#platform';
import { toDate } from '#records';
import { useIcons } from '#ui';
import type { Deliveries } from './deliveries';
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
  @Input({ required: true }) deliveries!: Deliveries;
  readonly gv = inject(GlobalVarService);
  readonly nav = inject(NavController);
  private readonly shell = inject(Shell);
  /** Shows the date of the first delivery instead of how long ago it was. */
  firstdeliveryToggle = false;

  get drive() {
    return driveButton(this.gv.user, this.shell.native, this.gv.appclose);
  }

  get firstDeliveryDate() {
    return toDate(this.gv.user?.deliverydata?.firstdelivery);
  }
}
