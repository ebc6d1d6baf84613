import { Component, Input } from '@angular/core';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import { lockState } from './customer-tablet';
import type { CustomerTablet } from './customer-tablet';
import type { Banners } from './banners';

@Component({
  selector: 'app-customer-tablet',
  imports: [HubUiModule],
  templateUrl: './customer-tablet.component.html',
  styleUrl: './customer-tablet.component.scss',
})
export class CustomerTabletComponent extends HubSection {
  @Input({ required: true }) tablet!: CustomerTablet;
  @Input({ required: true }) banners!: Banners;

  protected get locks() {
    return lockState(this.settings.shopoptions.gridSet);
  }
}
