import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { environment, Shell } from '#platform';
import { leaveForSignIn, signOutAtMarketplace, unlinkStore } from '#platform/marketplace';
import { DAY_MS, toDate, type UberStoreLink } from '#records';
import { tellFailure } from '#ui';
import { BoardPart } from '../board-part';

const VALID_MS = 25 * DAY_MS;

export function isSignedIn(link: UberStoreLink | null | undefined, now: Date) {
  const signedIn = toDate(link?.loginDate);
  return !!link && (!signedIn || now.getTime() - signedIn.getTime() < VALID_MS);
}

/** The shop's link to the delivery marketplace. The home page completes a sign-in with the code that comes back. */
export class MarketplaceLink extends BoardPart {
  private readonly shell = inject(Shell);
  private readonly navCtrl = inject(NavController);

  /** The shop's sign-in at the marketplace was still valid when the board was last shown or the shop changed. */
  uberLoginPeriodCheck = false;

  uberLoginCheck() {
    this.uberLoginPeriodCheck = isSignedIn(this.shop.shopdata?.uber, new Date());
  }

  async uberAuthButtonClick() {
    const origin = globalThis.location?.origin ?? environment.appWebOrigin;
    const address = await leaveForSignIn(this.storage, origin);
    const { app, outside, native } = this.shell;
    if (!native) return location.assign(address);

    this.screen.held.open('marketplace', () =>
      app.links$.subscribe(link => {
        const query = link.startsWith(`${origin}/`) ? new URL(link).searchParams : undefined;
        const code = query?.get('code');
        if (!code && !link.startsWith(environment.marketplace.signOutAddress)) return;
        void outside.closeInApp();
        void this.navCtrl.navigateRoot('/home', { queryParams: code ? { code, state: query?.get('state') } : {} });
      }),
    );
    await outside.openInApp(address);
  }

  async clickUberUser() {
    const ask = () => this.messages.confirm({ header: 'Disconnect UberEats', ok: 'Confirm' });
    if (!(await this.screen.ask('marketplace', ask))) return;
    try {
      await unlinkStore(this.db, this.shop.shopkey);
    } catch (error) {
      return tellFailure(this.messages, 'The shop was not disconnected.', error);
    }
    await signOutAtMarketplace(this.shell);
    await this.navCtrl.navigateRoot('/home');
  }
}
