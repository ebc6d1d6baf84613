import { Component, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { UberPlugin } from '#platform/trial-plugins';
import { UiModule } from '#ui/controls';
import { DevHeaderComponent } from './dev-header.component';

@Component({
  selector: 'app-servora-dev-home',
  imports: [UiModule, DevHeaderComponent],
  template: `
    <app-dev-header heading="servora-dev-home" />
    <ion-content>
      <div class="column">
        <ion-button color="dark" (click)="open('/openai-test')">Text-Transform TEST</ion-button>
        <ion-button color="dark" (click)="open('/android-kiosk-dev')">Kiosk Mode TEST</ion-button>
        <ion-button color="dark" (click)="onViewController()">Uber Test</ion-button>
        <ion-button color="dark" (click)="open('/android-tv-setting')">Android TV Setting</ion-button>
        <ion-button color="dark" (click)="open('/facebook-api-dev')">Facebook</ion-button>
        <ion-button color="dark" (click)="open('/queuesystem-qr-create')">Queue-QR Create</ion-button>
        <ion-button color="dark" (click)="open('/queuesetting')">QueueSystem-Staff</ion-button>
        <ion-button color="dark" (click)="open('/loyalty-screen')">Loyalty Screen</ion-button>
      </div>
    </ion-content>
  `,
  styleUrl: './dev-page.scss',
})
export class ServoraDevHomePage {
  private readonly nav = inject(NavController);
  private readonly marketplace = inject(UberPlugin);

  open(address: string) {
    void this.nav.navigateForward(address);
  }

  onViewController() {
    this.marketplace.onViewController().catch(console.warn);
  }
}
