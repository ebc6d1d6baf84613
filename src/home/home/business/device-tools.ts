/*
 * Opens the device registry from the business panel, importing its code on first need. The staff's
 * choice in the action sheet leads to a rename or to the list of devices. A failed check is only
 * logged, while failures of the chosen actions reach the caller.
 */
import { inject, Injector } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { isPlatformStaff } from '#records';
import type { Questions } from '../questions';

const loadDevices = () => import('#app/devices');

/** This device's place in the shop's registry. */
export class DeviceTools {
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly injector = inject(Injector);

  constructor(private readonly questions: Questions) {}

  /**
   * Platform staff pass whatever the shop has switched; anyone else needs its `deviceUUID`
   * feature.
   */
  get showsDevice() {
    return isPlatformStaff(this.gv.user) || !!this.authdata.shopdata?.testfeature?.deviceUUID;
  }

  /** Goes on when the page is left meanwhile. The registry itself listens for the shop's requests to register again. */
  async checkDevice() {
    try {
      await (await this.service()).checkDeviceInfo();
    } catch (error) {
      console.warn('The device was not registered.', error);
    }
  }

  async showDeviceActionSheet() {
    const choice = await this.questions.messages.sheet({ header: 'Device', buttons: ['Edit Device Name', 'Active Device List'] });
    if (choice === 'Edit Device Name') await this.changeDeviceName();
    if (choice === 'Active Device List') await this.openDeviceInfoModal();
  }

  async changeDeviceName() {
    await (await this.service()).changeDeviceName();
  }

  async openDeviceInfoModal() {
    const { deviceInfoModal } = await loadDevices();
    await this.questions.dialogs.open(this.questions.heldInView, deviceInfoModal, {});
  }

  /**
   * Two awaits come before the service can be resolved, and `inject()` no longer works after an
   * await, so the injector captured at construction is used.
   */
  private async service() {
    const { loadDeviceService } = await loadDevices();
    return this.injector.get(await loadDeviceService());
  }
}
