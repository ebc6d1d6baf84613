import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { chevronDown, headset, key, phonePortraitOutline } from 'ionicons/icons';
import { LongPressDirective, PictureDirective, useIcons } from '#ui';
import type { HomePage } from '../home.page';
import { accessTo, toolRightsOf } from './access';
import { DeveloperCardComponent } from './developer-card.component';
import { ShopCardComponent } from './shop-card.component';
import { ToolButtonComponent } from './tool-button.component';
import { businessTools, developerHome, featureTools, orderManagement, salesTools } from './tools';

useIcons({ chevronDown, headset, key, phonePortraitOutline });

const posNames: Record<string, string> = { table: 'Table POS', prepay: 'Prepayment POS' };

/** The door to every tool of the current shop. */
@Component({
  selector: 'app-business-panel',
  imports: [DeveloperCardComponent, IonIcon, IonSpinner, LongPressDirective, PictureDirective, ShopCardComponent, ToolButtonComponent],
  templateUrl: './business-panel.component.html',
  styleUrl: './business-panel.component.scss',
})
export class BusinessPanelComponent {
  readonly page = input.required<HomePage>();
  readonly tools = { orderManagement, salesTools, businessTools, featureTools, developerHome };
  readonly accessTo = accessTo;

  get rights() {
    const { gv, shop, buttonLock } = this.page();
    return toolRightsOf(gv.user, shop, buttonLock);
  }

  get posName(): string | undefined {
    return posNames[this.page().shop?.POSTYPE || ''];
  }

  get hasSeveralShops() {
    return (this.page().gv.user?.shoplist?.length ?? 0) > 1;
  }
}
