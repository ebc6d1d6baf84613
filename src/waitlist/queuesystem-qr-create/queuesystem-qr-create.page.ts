/*
 * Turns the known user's shop into a web address and shows it as a QR code. load() takes the shop
 * from the user, asks for the origin and the link's id, and joins them into `address`; the
 * template shows the code once that is set, and otherwise offers a retry if `failed` is. linkOf()
 * looks for a stored link before it makes one, so that a later visit shows the same code and
 * printed copies stay valid.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AppAddress, AuthDataService } from '#app';
import { Database, Held, serverTime } from '#platform';
import { qrLinkPath, qrLinksPath } from '#records';
import { Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { QrCodeComponent } from '#ui/qr-code';

/** The QR code by which guests join the shop's waitlist. Its link is made at the first visit. */
@Component({
  selector: 'app-queuesystem-qr-create',
  imports: [UiModule, QrCodeComponent],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button color="dark" defaultHref="/" /></ion-buttons>
        <ion-title>queuesystem-qr-create</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content class="ion-padding">
      @if (address) {
        <app-qr-code class="qrcode" [text]="address" />
      } @else if (failed) {
        <app-empty failed heading="The QR code did not load" (retry)="load()" />
      }
    </ion-content>
  `,
  styles: `
    .qrcode {
      display: block;
      width: min(100%, 512px);
      margin: 0 auto;
    }
  `,
})
export class QueuesystemQrCreatePage implements OnInit {
  private readonly appAddress = inject(AppAddress);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly nav = inject(NavController);
  private readonly held = new Held(inject(DestroyRef));

  address = '';
  failed = false;

  ngOnInit() {
    void this.load();
  }

  async load() {
    // Reset first, so that the failure notice goes away while a retry is running.
    this.failed = false;
    // No user and a user without a shop end alike: both leave shopkey undefined and lead home.
    const { shopkey, shopname } = (await this.held.latest('user', this.authdata.knownUser())) ?? {};
    if (!shopkey) {
      this.messages.toast('No shop member');
      return void this.nav.navigateRoot('/home');
    }
    try {
      // Set only when both awaits have succeeded. If a later load() fails, the earlier address
      // stays, and the template goes on showing its code.
      this.address = `${await this.appAddress.originForCodes()}/queuesystem-qr/${await this.linkOf(shopkey, shopname)}`;
    } catch (error) {
      console.warn("The waitlist's link could not be had.", error);
      this.failed = true;
    }
  }

  private async linkOf(shopkey: string, shopname?: string | null): Promise<string> {
    const type = 'queuesystem-qr';
    const [known] = await this.db.list({
      collection: qrLinksPath,
      where: [
        ['shopkey', '==', shopkey],
        ['type', '==', type],
      ],
    });
    if (known) return known.id;
    // The id cannot be worked out from the shop's key: only who has seen the code can have messages sent at the shop's cost.
    const id = `${shopkey}_${this.db.newId()}`;
    // Awaited before the id is given out, so that no code is shown for a link that could not be
    // stored.
    await this.db.set(qrLinkPath(id), { shopkey, shopname, type, createdate: serverTime() });
    return id;
  }
}
