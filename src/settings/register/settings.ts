import { inject, Injectable } from '@angular/core';
import { type DeviceSettings, GlobalVarService } from '#app';
import { StoredSettings } from '#app/devices';
import { Database } from '#platform';
import { type AddorderOptions, hasTill, isPlatformStaff } from '#records';
import { tellFailure } from '#ui';
import { Questions } from './questions';
import { inMap, type OptionsOf, type ShopChanges } from './saving/changes';
import { WorkingCopy } from './saving/working-copy';

/** The settings on screen, who is looking at them, and the switches. Each switch is shown at once, and written with its save group. */
@Injectable()
export class Settings {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly questions = inject(Questions);
  private readonly deviceSettings = inject(StoredSettings);
  /** `copy.save` writes at once what was confirmed, `copy.change` after a quiet period what was switched. */
  copy = new WorkingCopy('', this.db, this.questions.messages);

  /** Another shop, or none, takes the place of the last one, whose changes are still written. */
  openShop(shopkey = '') {
    void this.copy.flush();
    this.copy = new WorkingCopy(shopkey, this.db, this.questions.messages);
  }

  get shopkey() {
    return this.copy.shopkey;
  }

  /** There is a shop to save to. No switch is shown before. */
  get didReady() {
    return !!this.shopkey;
  }

  /** The shop with the changes made here. It is only read. */
  get shopoptions() {
    return this.copy.settings();
  }

  get hasFullPos() {
    return hasTill(this.shopoptions);
  }

  get hasTablePos() {
    return this.shopoptions.POSTYPE === 'table';
  }

  get hasPrinters() {
    return this.shopoptions.printer_setting.length > 0;
  }

  get isAdmin() {
    return !!this.gv.user?.admin;
  }

  get isDeveloper() {
    return !!this.gv.user?.developer;
  }

  get isPlatformStaff() {
    return isPlatformStaff(this.gv.user);
  }

  /** For what belongs to this device. It is in force at once. */
  saveOnDevice(settings: Partial<DeviceSettings>) {
    return this.deviceSettings
      .apply(settings)
      .catch(error => tellFailure(this.questions.messages, 'This device did not keep the setting.', error));
  }

  changeOrdertype(changes: ShopChanges) {
    this.copy.change('orderTypes', changes);
  }

  togglePOSoptions(options: OptionsOf<'POS_options'>) {
    this.copy.change(
      'posOptions',
      inMap('POS_options', { ...options, ...(options.hideClearAfterPayment && { doneAndProcessdone: false }) }),
    );
  }

  toggleCartOption(options: OptionsOf<'cart_option'>) {
    this.copy.change('cartOptions', inMap('cart_option', options));
  }

  toggleShopOption(options: OptionsOf<'shop_options'>) {
    this.copy.change('shopOptions', inMap('shop_options', options));
  }

  toggleCustomerOption(options: OptionsOf<'customer_options'>) {
    this.copy.change('customerOptions', inMap('customer_options', options));
  }

  changePaytype(changes: ShopChanges) {
    this.copy.change('paymentTypes', changes);
  }

  togglepossettingOpt(changes: ShopChanges) {
    this.copy.change('posSwitches', changes);
  }

  /** Prices are hidden only together with one-touch adding. */
  toggleAddorderOpt(options: AddorderOptions) {
    const prices = options.onetouch === false && { hideprice_optionmenu: false };
    this.copy.change('addOrder', inMap('addorder_option', { ...options, ...prices }));
  }

  togglePlateitem(plateitem: boolean) {
    this.copy.change('plateItem', { plateitem });
  }

  /** Orders that go straight to the kitchen cannot also start as done. */
  toggleKDS(changes: ShopChanges) {
    this.copy.change('kitchenDisplay', { ...changes, ...((changes.KDS ?? this.shopoptions.KDS) && { 'POS_options.skipprocess': false }) });
  }

  toggleHSOptions(options: OptionsOf<'HS_options'>) {
    return this.copy.save(inMap('HS_options', options));
  }

  togglePickupBoard(changes: ShopChanges) {
    this.copy.change('pickupBoard', changes);
  }
}
