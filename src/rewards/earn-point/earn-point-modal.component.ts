import { Component, inject, type OnDestroy } from '@angular/core';
import type { Shop, ShopGroup } from '#records';
import { Dialogs } from '#ui';
import { CustomerDevices } from '../customer-devices';
import { EarnPointComponent } from './earn-point.component';
import type { Earning } from './earning';

/** An earning at the till. */
@Component({
  selector: 'app-earn-point-modal',
  imports: [EarnPointComponent],
  template: '<app-earn-point [earning]="this" [deviceId]="deviceId" (cancel)="close()" (exit)="close()" (success)="close(true)" />',
})
export class EarnPointModalComponent implements Earning, OnDestroy {
  declare readonly opensWith: Earning;
  totalPaid: number | string = 0;
  pspReference = '';
  source = '';
  shopId = '';
  shopData: Shop = {};
  shopGroupId = '';
  shopGroupData: ShopGroup = {};

  private readonly devices = inject(CustomerDevices);
  private readonly dialogs = inject(Dialogs);
  protected readonly deviceId = this.devices.chosenId;
  private succeeded = false;

  close(succeeded = false) {
    this.succeeded ||= succeeded;
    void this.dialogs.close(this);
  }

  /** Also when the pay page is left and takes this along. After a success, the countdown puts the device to rest. */
  ngOnDestroy() {
    if (!this.succeeded) this.devices.changeCurrentStepOnDevices(this.shopId, this.deviceId, 'wait-screen');
  }
}
