import { inject, Injectable } from '@angular/core';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, Held } from '#platform';
import { PrinterService } from '#printing';
import { categoriesOf, type Changes, type PosOptions, type Shop, shopPath, typedAmount } from '#records';
import { askOnce, Messages, tellFailure } from '#ui';
import { askPasscode, forManagement } from '#ui/passcode';

export const NO_AMOUNT = 'Please enter numbers only';

/** The shop and the device that the money is taken with: settings, printers and the cash drawer. */
@Injectable()
export class Till {
  readonly authdata = inject(AuthDataService);
  readonly printfunc = inject(PrinterService);
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);

  /** What the page waits for, asks and follows. Ends when it is left. */
  readonly held = new Held();
  readonly billshop = this.gv.billshop;
  readonly pickup = this.gv.pickup;
  readonly POSTYPE = this.gv.POSTYPE;
  /** The page's own copy: what is switched for this bill does not reach the next. */
  readonly POS_options: PosOptions = { ...this.shop.POS_options };
  readonly shopcategory = categoriesOf(this.shop);
  /** The drawer was opened for the amount that is being entered. */
  draweropened = false;

  get shop(): Shop {
    return (this.billshop ?? this.gv.shoptemp)?.data ?? {};
  }

  readonly tries = this.authdata.tries;

  /** The passwords of the bill's own shop. */
  get codes() {
    return this.billshop?.codes ?? this.authdata.codes;
  }

  get plateitemList() {
    return (this.shop.plateitem && this.shop.plateitemList) || [];
  }

  presentToast(message: string, duration = 2500) {
    this.messages.toast(message, { duration, color: 'dark' });
  }

  // Printers and the drawer

  get printer_setting() {
    return this.gv.printer_setting;
  }

  /** A receipt printer is set up. */
  get printStatus() {
    return this.printer_setting.some(printer => printer.receipt && printer.ip);
  }

  get deviceForKitchen() {
    return this.printer_setting.some(printer => printer.docket && printer.ip);
  }

  get offersDrawer() {
    return this.printStatus && !!this.shop.showcashdrawer;
  }

  opencashdrawer() {
    if (!this.printStatus) return;
    this.printfunc.opencashdrawer(this.printer_setting, this.gv.receiptPrintSelected);
    this.draweropened = true;
  }

  async openCashdrawerFeature() {
    const question = { header: 'Cashdrawer is locked', ...forManagement(this) };
    if (!this.shop.lockCashdrawer || (await askOnce(this.held, 'drawer', () => askPasscode(this.messages, question))))
      this.opencashdrawer();
  }

  // Settings that every till of the shop follows

  setCashDiscount() {
    return this.askRate('cashDiscount', 'Set Cash Discount', 'Discount rate');
  }

  setCardSurcharge() {
    return this.askRate('cardSurcharge', 'Set Card Fee', 'Card fee');
  }

  private async askRate(option: 'cashDiscount' | 'cardSurcharge', header: string, label: string) {
    const field = { label, placeholder: '% (number only)', value: this.POS_options[option] || '', attributes: { inputmode: 'decimal' } };
    const check = (text: string) => !text.trim() || typedAmount(text) !== undefined || NO_AMOUNT;
    const typed = await askOnce(this.held, 'rate', () => this.messages.prompt({ header, field, check, ok: 'Done' }));
    if (typed === undefined) return;
    const rate = typedAmount(typed) ?? 0;
    await this.saveOption(option, rate < 100 ? rate : 0);
  }

  async saveOption<Name extends 'cashDiscount' | 'cardSurcharge' | 'cashpad'>(name: Name, value: PosOptions[Name]) {
    const before = this.POS_options[name];
    this.POS_options[name] = value;
    if (!(await this.saveInShop({ [`POS_options.${name}`]: value } as Changes<Shop>, 'The setting was not saved.')))
      this.POS_options[name] = before;
  }

  async saveInShop(changes: Changes<Shop>, whatFailed: string) {
    try {
      await this.db.update(shopPath((this.billshop ?? this.gv.shoptemp)!.id), changes);
      return true;
    } catch (error) {
      tellFailure(this.messages, whatFailed, error);
      return false;
    }
  }
}
