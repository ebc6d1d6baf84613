/*
 * Asks staff to confirm a payment and pick a device, then closes with the text that belongs to the
 * tapped button. Opening it loads the shop's devices and brings back the device chosen before. The
 * choice itself is not part of the result: it is kept in `CustomerDevices.chosenId`, where the
 * opener can read it after closing.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { GlobalVarService } from '#app';
import type { CustomerDevice } from '#records';
import { Dialogs, type Inputs, Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';
import { CustomerDevices } from '../customer-devices';

/**
 * The template writes the same word as the value of its first option, so the two must change
 * together.
 */
const UNSELECTED = 'UNSELECTED';

/** Before an earning: staff confirm the amount and choose the customer's device. */
@Component({
  selector: 'app-pop-up-modal',
  imports: [UiModule, IonSelect, IonSelectOption],
  template: `
    <ion-header
      ><ion-toolbar
        ><ion-title>{{ title }}</ion-title></ion-toolbar
      ></ion-header
    >
    <ion-content>
      <p class="sv-money">{{ content }}</p>
      <ion-list inset>
        <ion-item lines="none">
          <ion-select
            label="Device"
            interface="popover"
            placeholder="Please select a device"
            [value]="selectedDevice"
            (ionChange)="select($event.detail.value)"
          >
            <ion-select-option value="UNSELECTED">Please select a device</ion-select-option>
            @for (device of devices; track $index) {
              <!-- Ionic shows an option's text as markup, unless it stands in an element: a device's name could run as whoever is at the till. -->
              <ion-select-option [value]="device.deviceId">
                <span>{{ device.deviceName }}</span>
              </ion-select-option>
            }
          </ion-select>
        </ion-item>
      </ion-list>
    </ion-content>
    <div class="sv-bar">
      <ion-button color="light" (click)="close(leftButtonResObject)">{{ leftButtonText }}</ion-button>
      <ion-button color="danger" [disabled]="!isChosen" (click)="close(rightButtonResObject)">
        {{ isChosen ? rightButtonText : devices?.length === 0 ? 'No devices found' : 'Select a device' }}
      </ion-button>
    </div>
  `,
  styles: `
    p {
      margin: var(--sv-24) var(--sv-16) 0;
      font-size: var(--sv-xl);
      font-weight: 750;
      text-align: center;
    }
    ion-select::part(text) {
      white-space: normal;
    }
  `,
})
export class PopUpModalComponent implements OnInit {
  declare readonly opensWith: Inputs<
    PopUpModalComponent,
    'title' | 'content' | 'leftButtonText' | 'rightButtonText' | 'leftButtonResObject' | 'rightButtonResObject'
  >;
  /**
   * One of the two result texts that the opener passed in.
   */
  declare readonly closesWith: string;
  title = '';
  content = '';
  leftButtonText = '';
  rightButtonText = '';
  leftButtonResObject = '';
  rightButtonResObject = '';

  /** Undefined until they are read. */
  devices?: CustomerDevice[];
  /**
   * Holds a device's id or the marker above, never null, so that the select always has an option
   * to show.
   */
  selectedDevice = UNSELECTED;

  private readonly customerDevices = inject(CustomerDevices);
  private readonly gv = inject(GlobalVarService);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);

  get isChosen() {
    // The right button depends on this. While it is false, the button's label tells an empty list
    // ("No devices found") from one that is not read yet or has no choice made ("Select a
    // device").
    return this.selectedDevice !== UNSELECTED;
  }

  ngOnInit() {
    // On a failure `devices` stays undefined and the marker stays selected, so only the left
    // button can be used.
    this.loadDevices().catch(error => tellFailure(this.messages, 'The devices did not load.', error));
  }

  select(deviceId: string) {
    // Set before the next line, because `isChosen` reads it. Going back to the placeholder stores
    // null and so forgets the earlier device.
    this.selectedDevice = deviceId;
    this.customerDevices.chosenId = this.isChosen ? deviceId : null;
  }

  close(result: string) {
    void this.dialogs.close(this, result);
  }

  private async loadDevices() {
    this.devices = (await this.customerDevices.getAllCustomerDevices(this.gv.user?.shopkey ?? '')).map(({ data }) => data);
    // Going through `select` keeps the field and the service in step. With an empty list the
    // marker is taken whatever was remembered, and the remembered id is cleared.
    this.select((this.devices.length && this.customerDevices.chosenId) || UNSELECTED);
  }
}
