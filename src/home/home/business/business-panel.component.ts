/*
 * Gives the panel's template the tool lists, the rights of the current user and the helpers behind
 * its buttons. The lock, shop switch, device tools and entries are handed in by the parent, so
 * their state is shared with it. Rights are worked out from user, shop and lock at each read and
 * not kept, so unlocking or switching shops needs no refresh here.
 */
import { Component, inject, Input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { chevronDown, headset, key, phonePortraitOutline } from 'ionicons/icons';
import { accessTo, AuthDataService, GlobalVarService, toolRightsOf } from '#app';
import { LongPressDirective, PictureDirective, useIcons } from '#ui';
import { DeveloperCardComponent } from './developer-card.component';
import type { DeviceTools } from './device-tools';
import type { Entries } from './entries';
import { ShopCardComponent } from './shop-card.component';
import type { ShopSwitch } from './shop-switch';
import type { StaffLock } from './staff-lock';
import { ToolButtonComponent } from './tool-button.component';
import { businessTools, developerHome, featureTools, orderManagement, salesTools } from './tools';

useIcons({ chevronDown, headset, key, phonePortraitOutline });

/**
 * A till type not listed here, the basic one for instance, has no name.
 */
const posNames: Record<string, string> = { table: 'Table POS', prepay: 'Prepayment POS' };

/** The door to every tool of the current shop. */
@Component({
  selector: 'app-business-panel',
  imports: [DeveloperCardComponent, IonIcon, IonSpinner, LongPressDirective, PictureDirective, ShopCardComponent, ToolButtonComponent],
  templateUrl: './business-panel.component.html',
  styleUrl: './business-panel.component.scss',
})
export class BusinessPanelComponent {
  @Input({ required: true }) lock!: StaffLock;
  @Input({ required: true }) shops!: ShopSwitch;
  @Input({ required: true }) devices!: DeviceTools;
  @Input({ required: true }) entries!: Entries;
  readonly gv = inject(GlobalVarService);
  readonly authdata = inject(AuthDataService);
  /**
   * Templates reach only members of the class, so the imported lists, and `accessTo` below, are
   * repeated as fields.
   */
  readonly tools = { orderManagement, salesTools, businessTools, featureTools, developerHome };
  readonly accessTo = accessTo;

  get rights() {
    // One result answers for all tools, as `accessTo` takes the tool separately.
    return toolRightsOf(this.gv.user, this.authdata.shopdata, this.lock.buttonLock);
  }

  get posName(): string | undefined {
    // A shop that has not been read yet finds no entry either, and the name is `undefined`.
    return posNames[this.authdata.shopdata?.POSTYPE || ''];
  }

  get hasSeveralShops() {
    // A missing list counts as none, and a single shop leaves nothing to choose.
    return (this.gv.user?.shoplist?.length ?? 0) > 1;
  }
}
