/*
 * Shows the developer header with its default inputs above an empty content area; the class has no
 * logic.
 */
import { Component } from '@angular/core';
import { UiModule } from '#ui/controls';
import { DevHeaderComponent } from '../servora-dev-home/dev-header.component';

@Component({
  selector: 'app-ios-sync',
  imports: [UiModule, DevHeaderComponent],
  template: '<app-dev-header /><ion-content />',
})
export class IosSyncPage {}
