/*
 * Turns the shop's contact details into actions: a call, a map, the booking page, and a link to
 * share or copy. The shop is read at the moment of the tap, and the work goes to the shell or the
 * router. Sharing and copying build the same link, and sharing becomes copying outside the native
 * app. A refused map or clipboard is caught here, so it ends in a warning, with a toast as well
 * for the clipboard.
 */
import { Component, inject, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { calendar, call, location, shareOutline } from 'ionicons/icons';
import { AppAddress } from '#app';
import { mapAddress, Shell } from '#platform';
import { shopAddress } from '#records';
import { PictureDirective, useIcons } from '#ui';
import { dial } from '#ui/dial';
import type { ShopMenu } from '../shop/menu/shop-menu';
import type { ShopState } from '../shop/shop-state';
import { HoursListComponent } from './hours-list.component';
import { MenuSummaryComponent } from './menu-summary.component';

useIcons({ calendar, call, location, shareOutline });

/** How to reach the shop, and when. */
@Component({
  selector: 'app-shop-info',
  imports: [HoursListComponent, IonButton, IonIcon, MenuSummaryComponent, PictureDirective],
  templateUrl: './info-tab.component.html',
  styleUrl: './info-tab.component.scss',
})
export class InfoTabComponent {
  @Input({ required: true }) shop!: ShopState;
  @Input({ required: true }) menu!: ShopMenu;

  private readonly shell = inject(Shell);
  private readonly navCtrl = inject(NavController);
  private readonly origin = inject(AppAddress).origin();

  callshop() {
    const { shell, shop } = this;
    dial({ shell, messages: shop.messages }, shop.facts.shopcontact);
  }

  gotomap() {
    // Without shop data the address is built from an empty object, so the tap still goes through.
    return this.openInSystem(mapAddress(this.shop.shopdata ?? {}, this.shell.platform));
  }

  gotobook() {
    return this.navCtrl.navigateForward(['/bk', this.shop.key]);
  }

  /** Opens the shop as its takeaway code does. */
  private async shareLink() {
    // The origin is a promise requested once, when the component is made; later taps await the
    // same answer.
    return (await this.origin) + shopAddress(this.shop.key, this.shop.title, 'takeaway');
  }

  async share() {
    const { title } = this.shop;
    // copyLink tells the person how it went, so nothing more is said here.
    if (!this.shell.native) return this.copyLink();
    const texts = { title: `Share ${title}`, text: `See ${title} takeaway menu`, dialogTitle: 'Share with friends' };
    await this.shell.outside.share({ ...texts, url: await this.shareLink() });
  }

  async copyLink() {
    const { shop } = this;
    try {
      await this.shell.outside.copy(await this.shareLink());
      // It follows the await, so it appears only once the copy has succeeded.
      shop.presentToast('Copied Shop link to clipboard');
    } catch (error) {
      console.warn('The clipboard refused the link.', error);
      shop.presentToast('The link could not be copied.');
    }
  }

  private openInSystem(address: string) {
    return this.shell.outside.openInSystem(address).catch(error => console.warn('No app took the address.', error));
  }
}
