/*
 * Collects the settings for one or more vouchers, then stores them, prints them and closes the
 * dialog with them. Input handlers keep the value and the repeat count within their limits as they
 * change; generateVoucher validates again before it builds anything. Value and expiry are
 * required, and missing marks whichever is absent. The advanced settings are optional, and whether
 * their section was opened is remembered on the device.
 */
import { Component, DestroyRef, inject, type OnInit } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, DeviceStorage, Held, type StorageKey } from '#platform';
import { roundToCent, type Voucher, voucherPath } from '#records';
import { askOnce, Dialogs, Messages, modal, tellFailure, tellIfQueued } from '#ui';
import { UiModule } from '#ui/controls';
import { VoucherSlips } from '../voucher-slips';
import { endOfDay, foldTitle, generateRandomString, type ListedVoucher } from '../vouchers';

const expiryModal = modal(() => import('./expiry-picker.component').then(m => m.ExpiryPickerComponent), { cssClass: 'auto-height' });

const advancedKey: StorageKey<boolean> = { name: 'advancedOptionToggle' };
const CODE_LENGTH = 13;

/**
 * The choices are labels and values at once, since chooseValue takes the digits out of them, so
 * they must be whole numbers.
 */
const TYPES = {
  fixed: { choices: ['$10', '$15', '$20'], placeholder: 'Enter Amount', tooMuch: 'The maximum amount is $1000' },
  percent: { choices: ['5%', '10%', '15%'], placeholder: 'Enter Percentage', tooMuch: 'The maximum percentage is 100%' },
};

interface Entry {
  value?: string | number | null;
}

/** To two decimals; null for what is empty, 0 or less. */
const positive = (typed: Entry['value']) => Math.max(roundToCent(Number(typed) || 0), 0) || null;

/** Makes vouchers and prints them. */
@Component({
  selector: 'app-voucher-generate',
  imports: [UiModule],
  templateUrl: './voucher-generate.component.html',
  styleUrl: './voucher-generate.component.scss',
})
export class VoucherGenerateComponent implements OnInit {
  declare readonly closesWith: ListedVoucher[];
  readonly MAX_REPEAT_COUNT = 10;
  readonly limitAmount = 1000;
  readonly limitPercentage = 100;

  type: Voucher['type'] = 'fixed';
  /** Dollars or per cent, as typed. */
  value: Entry['value'] = null;
  wasTooMuch = false;
  expireDate?: Date;
  minUsageAmount: Entry['value'] = null;
  customText = '';
  repeatCount = 1;
  advancedOption = false;
  /**
   * Set by checkValidation, and cleared per field as soon as that field gets a new value.
   */
  missing = { value: false, expiry: false };

  protected readonly expiryChoices = [7, 14, 21];
  private isGenerating = false;
  private readonly held = new Held(inject(DestroyRef));
  private readonly gv = inject(GlobalVarService);
  private readonly authdata = inject(AuthDataService);
  private readonly db = inject(Database);
  private readonly storage = inject(DeviceStorage);
  private readonly slips = inject(VoucherSlips);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  get kind() {
    return TYPES[this.type];
  }

  get minimumSpend() {
    return positive(this.minUsageAmount);
  }

  get expiryText() {
    return this.expireDate?.toLocaleDateString('en-AU', { weekday: 'short', day: 'numeric', month: 'short', year: 'numeric' });
  }

  /** What is set there must not be out of sight. */
  get usesAdvancedOption() {
    return !!this.minimumSpend || !!this.customText || this.repeatCount > 1;
  }

  ngOnInit() {
    // The stored choice arrives later; ||= lets it open the section but not close one that was
    // opened in the meantime.
    void this.storage.get(advancedKey).then(isOpen => (this.advancedOption ||= !!isOpen));
  }

  close() {
    void this.dialogs.close(this);
  }

  // Value and expiry

  toggleType(type: Voucher['type']) {
    // Choosing the current type again must not wipe the value. A real change does, as 500 is fine
    // in dollars but too much in per cent.
    if (type === this.type) return;
    this.type = type;
    this.value = null;
    this.wasTooMuch = false;
  }

  /**
   * '$10' gives '10' and '15%' gives '15'; going through valueChanged applies the limit and clears
   * the missing mark.
   */
  chooseValue(choice: string) {
    this.valueChanged({ value: choice.replace(/\D/g, '') });
  }

  valueChanged(field: Entry) {
    const limit = this.type === 'fixed' ? this.limitAmount : this.limitPercentage;
    this.wasTooMuch = Number(field.value) > limit;
    // Writing the limit back into the passed object corrects the caller's field too: 1500 dollars
    // becomes 1000. Empty or non-numeric input is not above the limit and passes through for
    // checkValidation to catch.
    if (this.wasTooMuch) field.value = limit;
    this.value = field.value;
    this.missing.value = false;
  }

  setExpireDate(days: number) {
    this.expireDateChanged(endOfDay(new Date(), days));
  }

  async showDatePicker() {
    const { data } = await this.dialogs.open(this.held, expiryModal, {});
    if (data) this.setExpireDateFromPicker(data);
  }

  setExpireDateFromPicker(day: Date) {
    // The picker gives midnight at the start of the day, so the end of the day is compared;
    // otherwise today would count as past.
    if (this.checkExpireDate(endOfDay(day))) this.expireDateChanged(endOfDay(day));
  }

  // Advanced

  toggleAdvancedOption() {
    // While an advanced setting is in use the toggle does nothing, and nothing is stored.
    if (this.usesAdvancedOption) return;
    this.advancedOption = !this.advancedOption;
    this.storage.save(advancedKey, this.advancedOption);
  }

  customTextChanged(field: Entry) {
    const typed = String(field.value ?? '');
    this.customText = foldTitle(typed);
    // The blank between two words is, for a moment, the last thing typed.
    field.value = this.customText && typed.endsWith(' ') ? `${this.customText} ` : this.customText;
  }

  adjustRepeatCount(way: 'minus' | 'plus') {
    this.setRepeatCount(this.repeatCount + (way === 'plus' ? 1 : -1));
  }

  async directAdjustRepeatCount() {
    const typed = await askOnce(this.held, 'count', () =>
      this.messages.prompt({
        header: 'Adjustment Repeat Count',
        message: 'Please enter the desired repeat count',
        field: { type: 'number', label: 'Repeat Count', value: this.repeatCount },
      }),
    );
    // A result of undefined leaves the count as it is. '3.7' becomes 3; empty or non-numeric input
    // becomes 1.
    if (typed !== undefined) this.setRepeatCount(Math.floor(Number(typed)) || 1);
  }

  // Confirm

  checkValidation() {
    this.missing = { value: !positive(this.value), expiry: !this.expireDate };
    return !this.missing.value && !this.missing.expiry;
  }

  async generateVoucher() {
    const { expireDate } = this;
    // The expiry is checked anew because a date that was valid when chosen may have passed while
    // the form stood open. isGenerating keeps a second click from making a second set.
    if (this.isGenerating || !this.checkValidation() || !expireDate || !this.checkExpireDate(expireDate)) return;
    this.isGenerating = true;
    try {
      // The function runs once per voucher, so each gets its own id and code while the settings
      // are the same.
      const vouchers = Array.from({ length: this.repeatCount }, () => this.newVoucher(expireDate));
      await this.messages.while(this.storeAndPrint(vouchers), 'Voucher Printing...');
      await this.dialogs.close(this, vouchers);
    } catch (error) {
      tellFailure(this.messages, 'No voucher was made.', error);
    } finally {
      this.isGenerating = false;
    }
  }

  private async storeAndPrint(vouchers: ListedVoucher[]) {
    // The id goes into the path and is left out of the stored fields.
    const outcome = await this.db.batch(writes => vouchers.forEach(({ id, ...voucher }) => writes.set(voucherPath(id), voucher)));
    tellIfQueued(this.messages, outcome);
    // Printing waits for the write, so a write that throws leaves no slip printed.
    await this.slips.print(vouchers);
  }

  private newVoucher(expireDate: Date): ListedVoucher {
    const { uid = '', name, contact, email, shopkey } = this.gv.user ?? {};
    // Either amount or percentage is filled, depending on the type, and the other is null.
    return {
      id: this.db.newId(),
      type: this.type,
      amount: this.type === 'fixed' ? positive(this.value) : null,
      percentage: this.type === 'percent' ? positive(this.value) : null,
      issuedDate: new Date(),
      minUsageAmount: this.minimumSpend,
      code: generateRandomString(CODE_LENGTH),
      shopkey: shopkey ?? '',
      expireDate,
      used: false,
      // People choose their names, also a colleague's.
      generatedBy: { uid, name: [name, contact || email].filter(Boolean).join(', ') },
      shopname: this.authdata.shopdata?.name ?? '',
      printCount: 1,
      customText: this.customText || null,
    };
  }

  private checkExpireDate(end: Date) {
    const isPast = end < new Date();
    if (isPast) void this.messages.alert({ header: 'Invalid Expiry Date', message: 'Expiration date must be from today onwards.' });
    return !isPast;
  }

  private expireDateChanged(end: Date) {
    this.expireDate = end;
    this.missing.expiry = false;
  }

  /**
   * The alert comes before the clamping: 12 shows it and becomes 10, while 0 becomes 1 without a
   * word.
   */
  private setRepeatCount(count: number) {
    if (count > this.MAX_REPEAT_COUNT) this.showMaxRepeatAlert();
    this.repeatCount = Math.min(Math.max(count, 1), this.MAX_REPEAT_COUNT);
  }

  private showMaxRepeatAlert() {
    void this.messages.alert({ header: 'Max Repeat Alert', message: `The maximum repeat count is ${this.MAX_REPEAT_COUNT}.` });
  }
}
