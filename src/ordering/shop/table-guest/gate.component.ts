import { Component, inject, Input, type OnInit } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { deviceKeys } from '#app';
import { CloudFunctions, DeviceStorage, environment } from '#platform';
import { PictureDirective } from '#ui';
import type { ShopState } from '../shop/shop-state';
import { isMobileNumber, storedNumber } from './mobile-number';

/** Stands in front of the menu until a table's guest has given a mobile number. */
@Component({
  selector: 'app-guest-gate',
  imports: [FormsModule, IonButton, IonCheckbox, IonIcon, IonInput, PictureDirective],
  templateUrl: './gate.component.html',
  styleUrl: './gate.component.scss',
})
export class GuestGateComponent implements OnInit {
  @Input({ required: true }) shop!: ShopState;

  guestCustomerInfo = '';
  isContactOkay = false;
  marketingConsent = true;

  protected readonly policyAddress = environment.policyAddress;

  private readonly functions = inject(CloudFunctions);
  private readonly storage = inject(DeviceStorage);

  ngOnInit() {
    void this.offerLastNumber();
  }

  contactverify_global() {
    this.isContactOkay = isMobileNumber(this.guestCustomerInfo);
  }

  getTableOrderCustomerInfo() {
    if (!this.isContactOkay) return this.shop.presentToast('Please enter your phone number correctly.');
    this.shop.customerInfoConfirmed = true;
    this.guestCustomerInfo = storedNumber(this.guestCustomerInfo);
    this.storage.save(deviceKeys.guestCustomerInfo, this.guestCustomerInfo);
    if (this.marketingConsent) void this.addMarketingSubscriber();
  }

  private async addMarketingSubscriber() {
    await this.functions
      .call('addMarketingSubscriber', { shopkey: this.shop.key, contact: this.guestCustomerInfo })
      .catch(error => console.warn('The guest was not signed up for offers.', error));
  }

  private async offerLastNumber() {
    const last = await this.storage.get(deviceKeys.guestCustomerInfo);
    this.guestCustomerInfo ||= last ?? '';
    this.contactverify_global();
  }
}
