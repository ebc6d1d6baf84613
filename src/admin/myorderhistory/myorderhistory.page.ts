import { Component } from '@angular/core';
import { UiModule } from '#ui/controls';
import { AdminHeaderComponent } from '../lists/admin-header.component';

/** No screen leads here: a customer's orders stand on the home page. */
@Component({
  selector: 'app-myorderhistory',
  imports: [UiModule, AdminHeaderComponent],
  template: `
    <app-admin-header heading="Account">
      <ion-button color="dark" aria-label="Add"><ion-icon slot="icon-only" name="add" /></ion-button>
    </app-admin-header>
    <ion-content><app-empty heading="No order history found(s)." icon="alert-circle" /></ion-content>
  `,
})
export class MyorderhistoryPage {}
