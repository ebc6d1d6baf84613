import { Component, type DoCheck, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { close, ellipseOutline } from 'ionicons/icons';
import type { TestFeature } from '#records';
import { useIcons } from '#ui';
import { listPermissions } from '../../permissions';
import type { HomePage } from '../home.page';
import { switchableFeatures } from './developer';

useIcons({ close, ellipseOutline });

/** How a developer stands in the current shop, and the shop's feature switches. */
@Component({
  selector: 'app-developer-card',
  imports: [IonIcon],
  templateUrl: './developer-card.component.html',
  styleUrl: './developer-card.component.scss',
  host: { class: 'sv-card' },
})
export class DeveloperCardComponent implements DoCheck {
  readonly page = input.required<HomePage>();
  readonly features = switchableFeatures;
  readonly loyaltyFeatures = ['voucher', 'rewards'] as const;
  readonly historyRights = ['removedcansee', 'removedcandelete'] as const;
  times?: { shopTime: unknown; userTime: unknown };

  get permissions() {
    return listPermissions(this.page().gv.user?.shopPermission);
  }

  ngDoCheck() {
    this.times = this.page().getTimeBoth() || undefined;
  }

  isOn(feature: TestFeature) {
    return !!this.page().shop?.testfeature?.[feature];
  }

  flip(feature: TestFeature) {
    void this.page().toggleTestFeature(feature, !this.isOn(feature));
  }
}
