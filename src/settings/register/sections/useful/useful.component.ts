import { Component, Input } from '@angular/core';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import type { ShopLinks } from './links';

@Component({
  selector: 'app-useful',
  imports: [HubUiModule],
  templateUrl: './useful.component.html',
})
export class UsefulComponent extends HubSection {
  @Input({ required: true }) links!: ShopLinks;
}
