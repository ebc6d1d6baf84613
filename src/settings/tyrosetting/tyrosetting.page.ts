/*
 * Frames an outside configuration page, and can itself be shown either as a routed page or as a
 * dialog. The `modalDisplay` flag tells the two apart: it picks the icon and label of the leading
 * button, and decides whether the page must close before it navigates on. The other toolbar
 * buttons lead to the terminal's logs and to the EFTPOS settings dialog.
 */
import { Component, DestroyRef, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { informationCircleOutline, settingsOutline } from 'ionicons/icons';
import { environment, Held } from '#platform';
import { Dialogs, type Inputs, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { eftpossettingModal } from '..';

useIcons({ informationCircleOutline, settingsOutline });

/** Frames the terminal maker's own page, on which this device is paired with its terminal. */
@Component({
  selector: 'app-tyrosetting',
  imports: [UiModule],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-button color="dark" [attr.aria-label]="modalDisplay ? 'Close' : 'Back'" (click)="close()">
            <ion-icon slot="icon-only" [name]="modalDisplay ? 'close' : 'chevron-back'" />
          </ion-button>
        </ion-buttons>
        <ion-title>TYRO EFTPOS Connect</ion-title>
        <ion-buttons slot="end">
          <ion-button color="dark" aria-label="Terminal information" (click)="openInformation()">
            <ion-icon slot="icon-only" name="information-circle-outline" />
          </ion-button>
          <ion-button color="dark" aria-label="Print setting" (click)="setting()"
            ><ion-icon slot="icon-only" name="settings-outline"
          /></ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <iframe title="Terminal configuration" [src]="address | safe: 'resourceUrl'"></iframe>
  `,
  styles: `
    iframe {
      flex: 1;
      width: 100%;
      border: 0;
    }
  `,
})
export class TyrosettingPage {
  declare readonly opensWith: Inputs<TyrosettingPage, never, 'modalDisplay'>;

  private readonly dialogs = inject(Dialogs);
  private readonly nav = inject(NavController);

  /**
   * False unless the opener says otherwise, so a page reached by its route shows the back arrow.
   */
  modalDisplay = false;
  readonly address = environment.payments.eftposConfiguration;
  private readonly held = new Held(inject(DestroyRef));

  setting() {
    return this.dialogs.open(this.held, eftpossettingModal, {});
  }

  async openInformation() {
    // A dialog has to be gone first, or it would lie over the page that is navigated to. A routed
    // page skips this, since closing it would itself navigate away.
    if (this.modalDisplay) await this.close();
    await this.nav.navigateForward('/tyroinfo');
  }

  close() {
    // One call serves both ways of showing the page; the address is where a routed page goes.
    return this.dialogs.leave(this, '/register');
  }
}
