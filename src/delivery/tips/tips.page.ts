import { Component } from '@angular/core';
import type { Order } from '#records';
import { Dialogs, type Inputs } from '#ui';
import { UiModule } from '#ui/controls';

/** Stands in for the review and tip page where it is opened as a modal. */
@Component({
  selector: 'app-tips',
  imports: [UiModule],
  template: `
    <ion-content>
      <div class="sv-empty">
        <strong>Not available yet</strong>
        <span>This screen comes with a later version.</span>
        <ion-button color="dark" (click)="dialogs.close(this, { reload: false })">Close</ion-button>
      </div>
    </ion-content>
  `,
})
export class TipsPage {
  declare readonly opensWith: Inputs<TipsPage, 'order'>;
  order?: Pick<Order, 'orderinfo' | 'detail'> & { orderkey: string };
  /** `reload`: a review was sent. */
  declare readonly closesWith: { reload: boolean };

  constructor(readonly dialogs: Dialogs) {}
}
