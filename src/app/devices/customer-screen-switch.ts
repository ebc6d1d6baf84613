import { inject, Injectable } from '@angular/core';
import { DeviceStorage } from '#platform';
import { deviceKeys } from '../device-keys';
import { GlobalVarService } from '../global-var.service';

/** Whether this device shows its payments on the screen that faces the customer: `gv.viewbillmode`, kept for each shop. */
@Injectable({ providedIn: 'root' })
export class CustomerScreenSwitch {
  private readonly gv = inject(GlobalVarService);
  private readonly storage = inject(DeviceStorage);

  async read(shopkey: string) {
    const modes = await this.storage.get(deviceKeys.viewbillmode);
    this.gv.viewbillmode = !!modes?.find(mode => mode.shopkey === shopkey)?.active;
  }

  async set(shopkey: string, active: boolean) {
    this.gv.viewbillmode = active;
    const ofOtherShops = (await this.storage.get(deviceKeys.viewbillmode))?.filter(mode => mode.shopkey !== shopkey) ?? [];
    this.storage.save(deviceKeys.viewbillmode, [...ofOtherShops, { shopkey, active }]);
  }
}
