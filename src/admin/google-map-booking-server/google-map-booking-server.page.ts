/*
 * Shows a developer header with its heading above an empty content area; the class holds no state
 * or logic.
 */
import { Component } from '@angular/core';
import { UiModule } from '#ui/controls';
import { DevHeaderComponent } from '../servora-dev-home/dev-header.component';

@Component({
  selector: 'app-google-map-booking-server',
  imports: [UiModule, DevHeaderComponent],
  template: '<app-dev-header heading="google-map-booking-server" [leadsBack]="false" /><ion-content />',
})
export class GoogleMapBookingServerPage {}
