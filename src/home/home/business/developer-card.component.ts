import { Component, type DoCheck, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { close, ellipseOutline } from 'ionicons/icons';
import { AuthDataService, GlobalVarService, ServerTimeService } from '#app';
import { Database } from '#platform';
import { fieldChange, type Shop, shopPath, type TestFeature } from '#records';
import { Messages, tellFailure, useIcons } from '#ui';
import { listPermissions } from '../../permissions';

useIcons({ close, ellipseOutline });

/** The shop's features that a developer can switch, in the order of their chips. */
const switchableFeatures: readonly TestFeature[] = [
  'gridSet',
  'duplicateReport',
  'calendar',
  'nosales',
  'waitlist',
  'rosterLatetime',
  'rosterEarning',
  'smsMarketing',
  'aiSupport',
  'tableTimer',
  'flexgroupcat',
  'addorderOrdertype',
  'tablePax',
  'giftcard',
  'deviceUUID',
  'expenseManage',
  'lastOrderClientTablet',
  'watermarkClientTablet',
  'uber',
  'mergeTable',
  'eGiftcard',
  'voucher',
  'rewards',
];

/** How a developer stands in the current shop, and the shop's feature switches. */
@Component({
  selector: 'app-developer-card',
  imports: [IonIcon],
  templateUrl: './developer-card.component.html',
  styleUrl: './developer-card.component.scss',
  host: { class: 'sv-card' },
})
export class DeveloperCardComponent implements DoCheck {
  readonly gv = inject(GlobalVarService);
  readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly servertime = inject(ServerTimeService);

  readonly features = switchableFeatures;
  readonly loyaltyFeatures = ['voucher', 'rewards'] as const;
  readonly historyRights = ['removedcansee', 'removedcandelete'] as const;
  times?: { shopTime: unknown; userTime: unknown };

  get permissions() {
    return listPermissions(this.gv.user?.shopPermission);
  }

  ngDoCheck() {
    this.times = this.getTimeBoth() || undefined;
  }

  isOn(feature: TestFeature) {
    return !!this.authdata.shopdata?.testfeature?.[feature];
  }

  flip(feature: TestFeature) {
    void this.toggleTestFeature(feature, !this.isOn(feature));
  }

  /** The live shop shows the new value before the server answers, and the old one again if it refuses. */
  async toggleTestFeature(name: string, value: boolean) {
    if (!switchableFeatures.includes(name as TestFeature)) return void this.messages.toast(`No value ${name}`, { duration: 2500 });
    const shopkey = this.gv.user?.shopkey;
    if (!shopkey) return;
    try {
      await this.db.update(shopPath(shopkey), fieldChange<Shop>(`testfeature.${name as TestFeature}`, value));
    } catch (error) {
      tellFailure(this.messages, `"${name}" could not be switched.`, error);
    }
  }

  getTimeBoth() {
    const shopZone = this.authdata.shopdata?.timeZoneId;
    const userZone = this.gv.user?.lastTimezone;
    if (!shopZone || !userZone) return false;
    try {
      return { shopTime: this.servertime.getTime(shopZone), userTime: this.servertime.getTime(userZone) };
    } catch {
      // A device that could not tell its zone has stored a word that names none.
      return false;
    }
  }
}
