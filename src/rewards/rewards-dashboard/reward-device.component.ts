/*
 * Lists the shop's registered devices, registers or deletes them, and opens the reward screen on
 * this one. loadDevices must finish first, since it sets the device id, the shop id and the list
 * that registration relies on; the register button stays disabled until then. Adding and deleting
 * both reload the list afterwards, even when the write failed, so the table follows the database
 * and not local edits.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { agreesToLock } from '#app/tablet-entry';
import { Database, type Doc, Held } from '#platform';
import { type CustomerDevice, customerDevicesPath, docIn } from '#records';
import { Dialogs, Messages, modal, tellFailure, tellIfQueued } from '#ui';
import { UiModule } from '#ui/controls';
import { CustomerDevices } from '../customer-devices';

/**
 * The import sits inside a function, so the dialog's code is not loaded together with this module.
 */
const registerModal = modal(() => import('./register-device-modal.component').then(m => m.RegisterDeviceModalComponent), {
  cssClass: 'pop-up-modal',
});

/** The shop's devices on which customers can collect points. */
@Component({
  selector: 'app-reward-device',
  imports: [UiModule],
  template: `
    <ion-button class="register" color="danger" [disabled]="state !== 'loaded'" (click)="openRegisterDeviceModal()"
      >Register this device</ion-button
    >
    @if (state === 'failed') {
      <app-empty failed heading="The devices did not load" (retry)="loadDevices()" />
    } @else if (devices.length) {
      <div class="sv-card">
        <table>
          <tr class="sv-help">
            <th>Device Name</th>
            <th>Device ID</th>
            <th>Status</th>
            <th>Actions</th>
          </tr>
          @for (device of devices; track device.id) {
            @let isReady = device.data.currentStep === 'wait-screen';
            <tr>
              <td>
                <b>{{ device.data.deviceName }}</b>
              </td>
              <td>{{ device.data.deviceId }}</td>
              <td>
                <ion-badge [color]="isReady ? 'success' : 'warning'">{{ isReady ? 'READY' : 'Being Used' }}</ion-badge>
              </td>
              <td>
                <ion-button size="small" color="light" [disabled]="gv.user?.shopowner === 'staff'" (click)="deleteDevice(device.id)"
                  >Delete</ion-button
                >
                @if (device.data.deviceId === deviceId) {
                  <ion-button size="small" color="dark" (click)="openRewardScreen()">Reward Screen</ion-button>
                }
              </td>
            </tr>
          }
        </table>
      </div>
    } @else if (state === 'loaded') {
      <app-empty heading="No devices registered." />
    }
  `,
  styleUrl: './tab.scss',
})
export class RewardDeviceComponent implements OnInit {
  devices: Doc<CustomerDevice>[] = [];
  shopID = '';
  deviceId = '';
  state: 'loading' | 'loaded' | 'failed' = 'loading';

  protected readonly gv = inject(GlobalVarService);
  private readonly held = new Held(inject(DestroyRef));
  private readonly authdata = inject(AuthDataService);
  private readonly customerDevices = inject(CustomerDevices);
  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  private readonly nav = inject(NavController);

  ngOnInit() {
    void this.loadDevices();
  }

  async loadDevices() {
    try {
      // The template compares each row with this id to decide where the Reward Screen button goes.
      this.deviceId = await this.customerDevices.ownId();
      this.shopID = (await this.authdata.knownShop())?.id ?? '';
      // Without a shop the list is empty and the state still becomes 'loaded', so the empty
      // message shows and not the failure.
      this.devices = this.shopID ? await this.customerDevices.getAllCustomerDevices(this.shopID) : [];
      this.state = 'loaded';
    } catch (error) {
      console.warn('Error loading devices:', error);
      this.state = 'failed';
    }
  }

  /**
   * Works on the list as last loaded, so it needs loadDevices to have succeeded.
   */
  deviceIdCheck() {
    return this.devices.some(({ data }) => data.deviceId === this.deviceId);
  }

  async openRegisterDeviceModal() {
    const { data } = await this.dialogs.open(this.held, registerModal, {});
    // A dialog closed without a name gives undefined, which ends here without registering.
    if (data) await this.registerDevice(data);
  }

  async registerDevice(deviceName: string) {
    const { deviceId, shopID } = this;
    const shopGroupId = this.authdata.shopdata?.shopGroupId;
    // A duplicate or unsupported device raises an alert, while a missing id is only logged. Each
    // of these four checks ends the method before anything is written.
    if (this.deviceIdCheck()) return this.refuse(`Device ID ${deviceId} is already registered.`);
    if (!deviceId) return console.warn('Device ID is not set.');
    if (!shopGroupId) return console.warn('Shop Group ID is not set.');
    // An id of 'web' is accepted for users flagged as developer and refused for others.
    if (deviceId === 'web' && !this.gv.user?.developer) return this.refuse('Web device is not supported.');
    try {
      // The step 'wait-screen' is what the table shows as READY, so a new device starts out as
      // ready.
      const device: CustomerDevice = {
        currentStep: 'wait-screen',
        deviceName,
        data: {},
        deviceId,
        serviceType: 'loyalty',
        shopGroupId,
        shopID,
      };
      tellIfQueued(this.messages, (await this.db.add(customerDevicesPath, device)).outcome);
    } catch (error) {
      tellFailure(this.messages, 'The device was not registered.', error);
    }
    await this.loadDevices();
  }

  async deleteDevice(id: string) {
    try {
      tellIfQueued(this.messages, await this.db.delete(docIn(customerDevicesPath, id)));
    } catch (error) {
      tellFailure(this.messages, 'The device was not deleted.', error);
    }
    await this.loadDevices();
  }

  async openRewardScreen() {
    const { authdata, messages } = this;
    // Nothing is opened unless the user agrees. navigateRoot then replaces the navigation stack,
    // so the dashboard is not left beneath the reward screen to go back to.
    if (await agreesToLock(this.held, 'Reward Screen', { authdata, messages })) await this.nav.navigateRoot('/loyalty-screen');
  }

  /**
   * The alert is not awaited, so registerDevice returns at once and skips the reload.
   */
  private refuse(message: string) {
    void this.messages.alert({ header: 'Device Registration', message });
  }
}
