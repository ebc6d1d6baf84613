import { Component, inject } from '@angular/core';
import { AuthDataService } from '#app';
import { UiModule } from '#ui/controls';
import { RewardConfigComponent } from './reward-config.component';
import { RewardDeviceComponent } from './reward-device.component';
import { RewardHistoryComponent } from './reward-history.component';

/** Where a shop sets up reward points. A tab is made anew each time it is shown, and so reads its data again. */
@Component({
  selector: 'app-rewards-dashboard',
  imports: [UiModule, RewardConfigComponent, RewardHistoryComponent, RewardDeviceComponent],
  templateUrl: './rewards-dashboard.page.html',
  // With large type, the usual space beside it would cut the title on a phone.
  styles: 'ion-title { padding-inline: 52px; }',
})
export class RewardsDashboardPage {
  selectedTab: 'configuration' | 'history' | 'devices' = 'configuration';

  private readonly authdata = inject(AuthDataService);

  /** The session follows the shop, so a group that was just created counts at once. */
  get hasShopGroup() {
    return !!this.authdata.shopdata?.shopGroupId;
  }
}
