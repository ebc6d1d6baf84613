/*
 * Draws one button for each loyalty feature and leads to its page. A button is enabled only if the
 * current shop's `testfeature` has that entry's `feature` set, so without shop data they are all
 * disabled.
 */
import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { chevronForward } from 'ionicons/icons';
import { AuthDataService } from '#app';
import { Dialogs, useIcons } from '#ui';

useIcons({ chevronForward });

const entries = [
  { feature: 'giftcard', icon: '/assets/icon/ico_gift.svg', title: 'Gift Card', word: 'On-Offline', route: '/gc-list' },
  { feature: 'voucher', icon: '/assets/icon/ico_voucher.svg', title: 'Voucher', word: 'Coupon', route: '/voucher' },
  { feature: 'rewards', icon: '/assets/icon/ico_reward.svg', title: 'Reward', word: 'Point', route: '/rewards' },
] as const;

/** The door to the shop's gift cards, vouchers and reward points. */
@Component({
  selector: 'app-loyalty',
  imports: [IonIcon],
  template: `
    <img class="welcome" src="/assets/img/loyalty_welcome_new.jpg" alt="Loyalty Program" />
    <nav>
      @for (entry of entries; track entry.feature) {
        <button [disabled]="!authdata.shopdata?.testfeature?.[entry.feature]" (click)="routingTo(entry.route)">
          <img [src]="entry.icon" alt="" />
          <span
            ><strong>{{ entry.title }}</strong> {{ entry.word }}</span
          >
          <ion-icon name="chevron-forward" color="medium" aria-hidden="true" />
        </button>
      }
    </nav>
  `,
  styleUrl: './loyalty.component.scss',
})
export class LoyaltyComponent {
  readonly authdata = inject(AuthDataService);
  private readonly dialogs = inject(Dialogs);
  private readonly nav = inject(NavController);
  /**
   * Templates see members of the class, not constants of the module.
   */
  readonly entries = entries;

  /**
   * The dialog is closed before the navigation starts, so that it does not stay above the new
   * page.
   */
  async routingTo(route: string) {
    await this.dialogs.close(this);
    await this.nav.navigateRoot(route);
  }
}
