/*
 * Renders a title bar with a close button above one fixed line of text. It takes no input and
 * loads no bill; its single control calls `close`.
 */
import { Component, inject } from '@angular/core';
import { Dialogs } from '#ui';
import { UiModule } from '#ui/controls';

/** Only holds its address; bills are split on the pay page. */
@Component({
  selector: 'app-splitpay',
  imports: [UiModule],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-button color="dark" aria-label="Close" (click)="close()"><ion-icon slot="icon-only" name="close" /></ion-button>
        </ion-buttons>
        <ion-title>Split Pay</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content><p class="sv-empty" lang="ko">[디자인 작업중]</p></ion-content>
  `,
})
export class SplitpayPage {
  private readonly dialogs = inject(Dialogs);

  /**
   * Goes to the same place as `PaydonePage.done`, but hands over no `navback`.
   */
  close() {
    return this.dialogs.leave(this, '/orderrecords');
  }
}
