/*
 * Lets a developer try the kiosk plugin by hand: opening the page sends it an echo, and two
 * buttons start and stop the lock. The page itself shows no outcome; the echo's answer and any
 * failure go to the console.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { KioskPlugin } from '#platform/trial-plugins';
import { UiModule } from '#ui/controls';
import { DevHeaderComponent } from '../servora-dev-home/dev-header.component';

@Component({
  selector: 'app-android-kiosk-dev',
  imports: [UiModule, DevHeaderComponent],
  template: `
    <app-dev-header heading="android-kiosk-dev" />
    <ion-content>
      <div class="column">
        <ion-button color="danger" (click)="lock()">LOCK</ion-button>
        <ion-button color="dark" (click)="unlock()">UNLOCK</ion-button>
      </div>
    </ion-content>
  `,
  styleUrl: '../servora-dev-home/dev-page.scss',
})
export class AndroidKioskDevPage implements OnInit {
  private readonly kiosk = inject(KioskPlugin);

  ngOnInit() {
    // The second handler takes a rejection, so a plugin that cannot answer leaves a warning and
    // the buttons still work.
    this.kiosk.echo({ message: 'call-plugin' }).then(console.info, console.warn);
  }

  lock() {
    this.kiosk.onStartLockTask().catch(console.warn);
  }

  unlock() {
    this.kiosk.onStopLockTask().catch(console.warn);
  }
}
