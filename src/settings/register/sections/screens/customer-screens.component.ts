import { Component, inject, Input } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { GlobalVarService } from '#app';
import { HubUiModule } from '../../frame/hub-ui';
import { HubSection } from '../section';
import type { CustomerScreens } from './customer-screens';

/** The screens that face customers. */
@Component({
  selector: 'app-customer-screens',
  imports: [HubUiModule],
  templateUrl: './customer-screens.component.html',
  styleUrl: './customer-screens.component.scss',
})
export class CustomerScreensComponent extends HubSection {
  @Input({ required: true }) customerScreens!: CustomerScreens;
  protected readonly gv = inject(GlobalVarService);
  protected readonly nav = inject(NavController);
}
