/*
 * Decides whether the customer sees the earning flow or the waiting screen. The signed-in shop
 * leads to its group and to this device's document, which are both watched, and each change in
 * either works out `earnings` anew. That list holds one earning or none, and the template draws
 * from it. Cancelling is only written to the device; the screen follows once the watched data
 * change.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { AuthDataService } from '#app';
import { GuestScreen } from '#app/guest-screen';
import { Database, type Doc, Held, keepWatchingDoc } from '#platform';
import { type CustomerDevice, type EarningPayment, type Shop, type ShopGroup, shopGroupPath } from '#records';
import { CornerMenuComponent } from '#screens/frame';
import { Dialogs, type Inputs } from '#ui';
import { CustomerDevices } from '../customer-devices';
import { EarnPointComponent } from '../earn-point/earn-point.component';
import { type Earning, isAtRest, isAtTill } from '../earn-point/earning';
import { WaitScreenComponent } from './wait-screen.component';

/** Where a customer collects points: a page of its own, or a modal of the second screen. */
@Component({
  selector: 'app-loyalty-screen',
  imports: [CornerMenuComponent, EarnPointComponent, WaitScreenComponent],
  template: `
    <!-- Another payment gets a flow of its own, without the last customer's number. -->
    @for (earning of earnings; track earning.pspReference) {
      <app-earn-point [earning]="earning" [deviceId]="deviceId" [customerTablet]="true" (exit)="handleExit()" (cancel)="handleCancel()" />
    } @empty {
      @if (shopData && shopGroupData) {
        <app-wait-screen [shopData]="shopData" />
      }
      @if (!payment) {
        <app-corner-menu (home)="goHome()" (refresh)="ngOnInit()" />
      }
    }
  `,
  styles: `
    :host {
      --sv-l: clamp(1.125rem, 2.6vmin, 2rem);
      --sv-xl: clamp(1.375rem, 3.4vmin, 2.5rem);
      --sv-2xl: clamp(1.75rem, 4.4vmin, 3.5rem);
      --sv-3xl: clamp(3rem, 7vmin, 5rem);
      --sv-s: clamp(0.875rem, 2vmin, 1.5rem);
      font-size: clamp(1rem, 2.2vmin, 1.5rem);
      background: var(--sv-ground);
    }
  `,
})
export class LoyaltyScreenPage implements OnInit {
  declare readonly opensWith: Inputs<LoyaltyScreenPage, 'payment'>;
  /** What the second screen shows as paid, when it opens this one. The till's own word, in the device's document, comes first. */
  payment?: EarningPayment;

  shopId = '';
  shopData?: Shop;
  shopGroupId = '';
  shopGroupData?: ShopGroup;
  deviceId = '';

  private device?: CustomerDevice;
  private readonly held = new Held(inject(DestroyRef));
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly dialogs = inject(Dialogs);
  private readonly devices = inject(CustomerDevices);
  private readonly screen = inject(GuestScreen);

  /** The one that needs the customer, if any. */
  earnings: Earning[] = [];

  /** Also what the refresh button does. */
  ngOnInit() {
    // Only as a page of its own does it hold the screen. As a modal with a payment, it leaves that
    // to whoever opened it.
    if (!this.payment) this.held.open('screen', () => this.screen.hold('rewards'));
    void this.start();
  }

  goHome() {
    void this.screen.leaveWithCode(this.held);
  }

  handleExit() {
    // Clears nothing here: `earnings` changes only when the device or the group reports again.
    this.devices.changeCurrentStepOnDevices(this.shopId, this.deviceId, 'cancelled-by-client');
  }

  /** Leaving the summary ends the earning as leaving the keypad does. */
  handleCancel() {
    this.handleExit();
  }

  private async start() {
    // Has to come before the shop, since following the device needs this id.
    this.deviceId = await this.held.latest('id', this.devices.ownId());
    this.held.open('shop', () => this.authdata.shop$.subscribe(shop => this.takeShop(shop)));
  }

  private takeShop(shop: Doc<Shop> | null | undefined) {
    // A device that has been signed out would stay blank, without a button.
    if (shop === null) return void this.dialogs.leave(this, '/home');
    // An undefined shop gives two empty ids, which equal the starting values, so at first nothing
    // happens until a shop arrives.
    const [shopId, shopGroupId] = [shop?.id ?? '', shop?.data.shopGroupId ?? ''];
    this.shopData = shop?.data;
    // `shopData` is already renewed above, so a changed name or logo reaches the waiting screen
    // without starting the watches again.
    if (shopId === this.shopId && shopGroupId === this.shopGroupId) return;
    // Both watches of the former shop or group end before the fields are cleared, so that they
    // cannot fill them again with old data.
    this.held.release('group', 'device');
    Object.assign(this, { shopId, shopGroupId, shopGroupData: undefined, device: undefined, earnings: [] });
    // A shop without a group has nothing to earn in: no watch starts and `earnings` stays empty.
    if (!shopGroupId) return;

    // Group and device may arrive in either order. Each stores its part and calls `refresh`, which
    // yields nothing until both are there.
    const takeGroup = (group?: ShopGroup) => {
      this.shopGroupData = group;
      this.refresh();
    };
    const takeDevice = (device: CustomerDevice) => {
      this.device = device;
      this.refresh();
    };
    this.held.open('group', () => keepWatchingDoc(this.db, shopGroupPath(shopGroupId), { next: takeGroup }));
    this.held.open('device', () => this.devices.follow(shopId, this.deviceId, takeDevice));
  }

  private refresh() {
    const { device, shopId, shopData, shopGroupId, shopGroupData } = this;
    // All three values come from one source and are never mixed. If the device names payment A and
    // the modal was opened with B, A is used; B counts only while the device names none.
    const { totalPaid, pspReference, source } = (device?.data?.pspReference ? device.data : this.payment) ?? {};
    const isCustomersTurn = device && !isAtRest(device.currentStep) && !isAtTill(device.currentStep);
    this.earnings =
      isCustomersTurn && totalPaid && pspReference && source && shopData && shopGroupData
        ? [{ totalPaid, pspReference, source, shopId, shopData, shopGroupId, shopGroupData }]
        : [];
  }
}
