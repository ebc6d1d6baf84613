import { Component } from '@angular/core';
import { UiModule } from '#ui/controls';
import { DevHeaderComponent } from '../servora-dev-home/dev-header.component';

/** Keeps the place for a social widget, whose script is not loaded. */
@Component({
  selector: 'app-facebook-api-dev',
  imports: [UiModule, DevHeaderComponent],
  template: `
    <app-dev-header heading="facebook-api-dev" [leadsBack]="false" />
    <ion-content class="ion-padding"><div class="fb-like" data-share="true" data-width="450" data-show-faces="true">dddd</div></ion-content>
  `,
})
export class FacebookApiDevPage {}
