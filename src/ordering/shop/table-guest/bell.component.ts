import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { notifications, notificationsOutline } from 'ionicons/icons';
import { useIcons } from '#ui';
import type { StaffCall } from './staff-call';

useIcons({ notifications, notificationsOutline });

@Component({
  selector: 'app-staff-bell',
  imports: [IonButton, IonIcon],
  template: `
    @if (call().waitingAttendant) {
      <ion-button color="danger" aria-label="Cancel the call for staff" (click)="call().offStaffCalling()">
        <ion-icon slot="icon-only" aria-hidden="true" class="shake_ring" name="notifications" />
      </ion-button>
    } @else {
      <ion-button color="dark" aria-label="Call staff" [disabled]="call().blockCalling" (click)="call().callattendantCheck()">
        <ion-icon slot="icon-only" aria-hidden="true" name="notifications-outline" />
      </ion-button>
    }
  `,
})
export class StaffBellComponent {
  readonly call = input.required<StaffCall>();
}
