/*
 * Asks for a device name and hands it to the opener when the dialog closes with 'confirm';
 * cancelling passes undefined instead.
 */
import { Component, inject } from '@angular/core';
import { Dialogs } from '#ui';
import { UiModule } from '#ui/controls';

@Component({
  selector: 'app-register-device-modal',
  imports: [UiModule],
  template: `
    <app-modal-header heading="Register Device" (closed)="close()" />
    <ion-content>
      <ion-list inset>
        <ion-item lines="none">
          <ion-input label="Device Name" labelPlacement="stacked" [maxlength]="60" [(ngModel)]="deviceName" (keyup.enter)="register()" />
        </ion-item>
      </ion-list>
    </ion-content>
    <div class="sv-bar"><ion-button color="danger" (click)="register()">Register</ion-button></div>
  `,
})
export class RegisterDeviceModalComponent {
  declare readonly closesWith: string;
  deviceName = '';

  private readonly dialogs = inject(Dialogs);

  register() {
    // A blank name leaves the dialog open without a message, so the opener gets either a non-blank
    // name or nothing.
    if (this.deviceName.trim()) void this.dialogs.close(this, this.deviceName, 'confirm');
  }

  close() {
    void this.dialogs.close(this, undefined, 'cancel');
  }
}
