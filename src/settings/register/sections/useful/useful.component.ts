/*
 * Shares, copies and opens the links to the current shop's pages, and stores the shop's choices
 * about its check-in link. The page table is rebuilt from the settings at each use, and its entry
 * supplies both the route opened here and the address handed out. A native shell shares; otherwise
 * the link goes to the clipboard.
 */
import { Component, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AppAddress } from '#app';
import { Shell } from '#platform';
import { shopAddress } from '#records';
import { tellFailure } from '#ui';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';

/** The shop's pages for its customers: `path` opens one here, `shared` is the address that customers get. */
const pagesOf = (shopkey: string, name = '') => ({
  checkin: { word: 'Check-in', text: `Check in and order ${name}`, path: `/qr/${shopkey}/no`, shared: `/qr/${shopkey}/no` },
  booking: { word: 'Booking', text: `Book now ${name}`, path: `/bk/${shopkey}`, shared: `/bk/${shopkey}/` },
  shop: { word: 'Shop', text: `See ${name} menu`, path: shopAddress(shopkey, 'Shop'), shared: shopAddress(shopkey, name) },
});

/**
 * Taken from the table's keys, so a page added there is a valid kind without a second list.
 */
type LinkKind = keyof ReturnType<typeof pagesOf>;

/** Hands out and opens the links to the shop's own pages. */
@Component({
  selector: 'app-useful',
  imports: [HubUiModule],
  templateUrl: './useful.component.html',
})
export class UsefulComponent extends HubSection {
  private readonly shell = inject(Shell);
  private readonly nav = inject(NavController);
  /**
   * Asked for once, when the component is made; sharing and copying both await this result.
   */
  private readonly origin = inject(AppAddress).origin();
  /** The check-in address is on its way. */
  saveLink = false;

  async shareLink(kind: LinkKind) {
    if (!this.shell.native) return this.copyLink(kind);
    const { text, shared } = this.pageFor(kind);
    const url = (await this.origin) + shared;
    await this.shell.outside.share({ title: 'Share SERVORA', text, url, dialogTitle: 'Share with friends' });
  }

  private async copyLink(kind: LinkKind) {
    const { word, shared } = this.pageFor(kind);
    try {
      // The origin is awaited inside the `try`, so a failure to get it is told just like a failed
      // copy.
      await this.shell.outside.copy((await this.origin) + shared);
      this.questions.presentToast(`Copied ${word} link to clipboard`);
    } catch (error) {
      tellFailure(this.questions.messages, 'The link was not copied.', error);
    }
  }

  moveLink(kind: LinkKind) {
    return this.nav.navigateForward(this.pageFor(kind).path);
  }

  /**
   * Reads key and name anew, because `openShop` replaces the working copy and a kept table would
   * still point to the previous shop.
   */
  private pageFor(kind: LinkKind) {
    return pagesOf(this.settings.shopkey, this.settings.shopoptions.name)[kind];
  }

  /**
   * Goes through `change`, so it is written after a quiet period, unlike the typed address below,
   * which is saved at once.
   */
  toggleLinksOpt(servoraCheckin: boolean) {
    this.settings.copy.change('checkinLink', { servoraCheckin });
  }

  /** Another check-in page than ours. */
  async toggleLinksOpt_new(typed: string) {
    this.saveLink = true;
    await this.settings.copy.save({ checkinlink: typed.trim() }, 'Check-in URL Update Success');
    this.saveLink = false;
  }
}
