import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { caretDown, caretUp, checkmark, closeOutline, refreshOutline, remove, tabletLandscapeOutline } from 'ionicons/icons';
import { Database, Held } from '#platform';
import { type DeviceRefresh, devicesPath } from '#records';
import { Dialogs, Messages, tellFailure, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { GlobalVarService } from '../../global-var.service';
import { DeviceService } from '../device.service';
import { Pulse, PULSE_MS } from '../pulse';
import { addressOf } from '../registry';
import { StoredSettings } from '../stored-settings';
import { type Chip, copyText, type DeviceCard, deviceCards, stampText } from './device-card';
import { askForMode, askToSwitchOff } from './mode-questions';

useIcons({ caretDown, caretUp, checkmark, closeOutline, refreshOutline, remove, tabletLandscapeOutline });

/** "Active Devices": the shop's phones and tablets with their settings. */
@Component({
  selector: 'app-device-info',
  imports: [UiModule],
  templateUrl: './device-info.component.html',
  styleUrl: './device-info.component.scss',
})
export class DeviceInfoComponent implements OnInit {
  readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly deviceService = inject(DeviceService);
  private readonly settings = inject(StoredSettings);
  private readonly pulse = inject(Pulse);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);
  private readonly held = new Held(inject(DestroyRef));

  cards: DeviceCard[] = [];
  state: 'loading' | 'failed' | 'ready' = 'loading';
  /** The ids of the cards whose detail row is open. */
  readonly opened = new Set<string>();

  private readonly shopkey = this.gv.user?.shopkey ?? '';

  ngOnInit() {
    this.load();
  }

  load() {
    this.state = 'loading';
    this.held.open('devices', () =>
      this.db.watch(
        { collection: devicesPath(this.shopkey) },
        {
          next: ({ docs, fromCache }) => {
            this.cards = deviceCards(docs, { admin: this.gv.user?.admin, device: this.gv.device });
            if (!fromCache || this.cards.length) this.state = 'ready';
            else if (this.db.offline) this.state = 'failed';
          },
          error: error => {
            console.warn('The devices cannot be listed.', error);
            this.state = 'failed';
          },
        },
      ),
    );
  }

  close() {
    return this.dialogs.close(this);
  }

  toggleDetail({ id }: DeviceCard) {
    if (!this.opened.delete(id)) this.opened.add(id);
  }

  /** Empties the list; the devices that are running fill it again. */
  async refreshButton() {
    if (!(await this.messages.confirm({ header: 'Refresh Active Devices', message: 'Would you like to renew the existing devices?' })))
      return;
    const loading = this.messages.loading('load data...', { duration: PULSE_MS });
    try {
      if (await this.deviceService.deleteDeviceDoc(this.shopkey)) await this.pulse.send(this.shopkey);
      else loading.dismiss();
    } catch (error) {
      loading.dismiss();
      tellFailure(this.messages, 'The list could not be renewed.', error);
    }
  }

  async setAutoconfirm({ device, mode }: DeviceCard) {
    if (!this.gv.user?.admin) return;
    const action = await (mode ? askToSwitchOff(this.messages) : askForMode(this.messages));
    if (action) await this.actionPropagation({ uuid: addressOf(device), action });
  }

  async loadSetting({ device: { storageData, prevStorageData } }: DeviceCard) {
    const previous = prevStorageData ? [{ text: `previous data: ${stampText(prevStorageData)}`, value: prevStorageData }] : [];
    const copy = await this.messages.sheet({
      header: 'Select Setting',
      buttons: [...previous, { text: stampText(storageData), value: storageData }, { text: 'Cancel', role: 'cancel', value: undefined }],
    });
    if (!copy) return;
    try {
      await this.settings.adopt(copy);
      this.messages.toast('Settings applied to this device.');
    } catch (error) {
      tellFailure(this.messages, 'Not all settings could be stored on this device.', error);
    }
  }

  async showValue({ device }: DeviceCard, { key, opens }: Chip) {
    if (!opens || !this.gv.user?.admin) return;
    const value = JSON.stringify(device.storageData?.[key] ?? null);
    await this.messages.prompt({ header: 'Storage Value', cssClass: 'wide', field: { type: 'textarea', value }, cancel: false });
  }

  async showCopy({ device }: DeviceCard) {
    if (!this.gv.user?.admin || !this.gv.user.developer) return;
    const value = copyText(device.storageData);
    await this.messages.prompt({ header: 'DATA', cssClass: 'textarea_size3 wider', field: { type: 'textarea', value } });
  }

  private async actionPropagation(change: Omit<DeviceRefresh, 'refresh'>) {
    await this.pulse.send(this.shopkey, change).catch(error => tellFailure(this.messages, 'The change could not be sent.', error));
  }
}
