import { Component } from '@angular/core';
import { HubParts } from '../../frame/parts';
import { HubSection } from '../section';
import { lockState } from './customer-tablet';

@Component({
  selector: 'app-customer-tablet',
  imports: [HubParts],
  templateUrl: './customer-tablet.component.html',
  styleUrl: './customer-tablet.component.scss',
})
export class CustomerTabletComponent extends HubSection {
  protected get locks() {
    return lockState(this.page.shopoptions.gridSet);
  }
}
