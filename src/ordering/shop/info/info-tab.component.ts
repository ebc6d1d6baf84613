import { Component, Input } from '@angular/core';
import { mapAddress } from '#platform';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { calendar, call, location, shareOutline } from 'ionicons/icons';
import { PictureDirective, useIcons } from '#ui';
import { dial } from '#ui/dial';
import type { ShopPage } from '../shop/shop.page';
import { shareLink } from './contact';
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
  @Input({ required: true }) page!: ShopPage;

  callshop() {
    dial(this.page, this.page.shopcontact);
  }

  gotomap() {
    return this.openInSystem(mapAddress(this.page.shopdata ?? {}, this.page.shell.platform));
  }

  gotobook() {
    return this.page.navCtrl.navigateForward(['/bk', this.page.key]);
  }

  async share() {
    const { shell, key, title } = this.page;
    if (!shell.native) return this.copyLink();
    const url = shareLink(key, title);
    await shell.outside.share({ title: `Share ${title}`, text: `See ${title} takeaway menu`, url, dialogTitle: 'Share with friends' });
  }

  async copyLink() {
    const { page } = this;
    try {
      await page.shell.outside.copy(shareLink(page.key, page.title));
      page.presentToast('Copied Shop link to clipboard');
    } catch (error) {
      console.warn('The clipboard refused the link.', error);
      page.presentToast('The link could not be copied.');
    }
  }

  private openInSystem(address: string) {
    return this.page.shell.outside.openInSystem(address).catch(error => console.warn('No app took the address.', error));
  }
}
