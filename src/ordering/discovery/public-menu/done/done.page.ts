import { Component, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { Dialogs } from '#ui';
import { UiModule } from '#ui/controls';

/** Follows every order of the public menu's cart. */
@Component({
  selector: 'app-done',
  imports: [UiModule],
  template: `
    <ion-content>
      <main class="shop-head">
        <ion-icon name="checkmark-circle" color="success" aria-hidden="true" />
        <h1>Order has done<i>!</i></h1>
        <p>Would you like to join SERVORA member?<br />Member can see how order goes!</p>
        <ion-button size="large" fill="outline" color="dark" (click)="leaveFor('/signin')">Sign up</ion-button>
        <ion-button size="large" color="danger" (click)="leaveFor('/home')">Go to main</ion-button>
      </main>
    </ion-content>
  `,
  styleUrl: './done.page.scss',
})
export class OldDonePage {
  private readonly dialogs = inject(Dialogs);
  private readonly navCtrl = inject(NavController);

  async leaveFor(address: string) {
    await this.dialogs.close(this);
    await this.navCtrl.navigateRoot(address);
  }
}
