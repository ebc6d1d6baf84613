/*
 * Fills the space under a toolbar with an iframe, whose address comes from the environment
 * settings and not from the route or the user. The toolbar's print button opens the EFTPOS
 * settings dialog, and the back button falls back to the register when there is no page to return
 * to.
 */
import { Component, DestroyRef, inject } from '@angular/core';
import { environment, Held } from '#platform';
import { Dialogs } from '#ui';
import { UiModule } from '#ui/controls';
import { eftpossettingModal } from '..';

/** Frames the terminal maker's page with the logs of this device's terminal. */
@Component({
  selector: 'app-tyroinfo',
  imports: [UiModule],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button color="dark" text="" defaultHref="/register" /></ion-buttons>
        <ion-title>EFTPOS INFO</ion-title>
        <ion-buttons slot="end">
          <ion-button color="dark" aria-label="Print setting" (click)="setting()"><ion-icon slot="icon-only" name="print" /></ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <iframe title="Terminal logs" [src]="address | safe: 'resourceUrl'"></iframe>
  `,
  styles: `
    iframe {
      flex: 1;
      width: 100%;
      border: 0;
      background: var(--sv-surface);
    }
  `,
})
export class TyroinfoPage {
  /**
   * Angular refuses a plain string as an iframe source, so the template passes this through a pipe
   * as a 'resourceUrl'.
   */
  readonly address = environment.payments.eftposLogs;
  private readonly dialogs = inject(Dialogs);
  private readonly held = new Held(inject(DestroyRef));

  setting() {
    return this.dialogs.open(this.held, eftpossettingModal, {});
  }
}
