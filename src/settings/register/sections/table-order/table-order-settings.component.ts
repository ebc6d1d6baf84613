/*
 * Puts the table-order settings of the shop to the user as dialogs and saves what is answered. The
 * getters read the current settings for display; most other methods open a question through
 * `questions`, stop when it is dismissed, and hand the change to `settings.copy.save`. The three
 * mode questions share `chooseMode`, while the free-text ones fill their fields from what is
 * stored. The pay flags of single tables sit on the cells of the floor, so clearing them goes
 * through `Layout` instead.
 */
import { Component, inject } from '@angular/core';
import type { PosOptions } from '#records';
import { type AlertOptions, rich } from '#ui';
import { HubUiModule } from '../../frame/hub-ui';
import { changedIn, inMap, type OptionsOf } from '../../saving/changes';
import { Layout, tableList } from '../layout';
import { HubSection } from '../section';

/**
 * Keys of an object are text, so a stored `false` and a stored 0 both find "Off" once
 * `historyWord` has turned them into strings.
 */
const HISTORY_WORDS: Record<string, string> = { false: 'Off', 0: 'Off', 2: 'Display', 4: 'Display with Process' };

/**
 * Each name is used both to read the stored value and to write the new one, so it must be the
 * exact key in `POS_options`.
 */
type Mode = 'displayProcess' | 'tableOrderPayMode' | 'tableOrderCustomerInfo';

/** Null stands for the usual time. */
const typedHours = (text: string) => (Number.isFinite(Number(text)) && Number(text) > 0 ? Number(text) : null);

/** The rows of "Customer Order" that concern guests at a table. */
@Component({
  selector: 'app-table-order',
  imports: [HubUiModule],
  templateUrl: './table-order-settings.component.html',
})
export class TableOrderSettingsComponent extends HubSection {
  private readonly layout = inject(Layout);
  protected readonly quoted = (text: string) => `"${text}"`;

  protected get historyWord() {
    // A stored 2 gives "Display"; an unset value turns into the text "undefined", finds no entry
    // and shows "-".
    return HISTORY_WORDS[String(this.settings.shopoptions.POS_options.displayProcess)] ?? '-';
  }

  protected get tablesThatPayFirst() {
    return tableList(this.settings.shopoptions.gridSet.filter(cell => cell.apppayRequired));
  }

  displayProcessFunc() {
    const forAll = rich`Table customer can see what they ordered<br />(QR order & Customer Tablet)`;
    const message = this.settings.isDeveloper
      ? rich`${forAll}<br />* Display with process:<br />Customer order should be processed by 4 steps<br />(Confirm with time / preparing / ready / done)`
      : forAll;
    // "Off" is stored as `false` here, not as 0 like in the other modes; `chooseMode` compares
    // both as numbers.
    const choices: [string, PosOptions['displayProcess']][] = [
      ['Off', false],
      ['Display', 2],
    ];
    // Without the developer flag a stored 4 has no matching choice in the dialog.
    if (this.settings.isDeveloper) choices.push(['Display with process (dev)', 4]);
    return this.chooseMode('displayProcess', { header: 'Order History', message }, choices);
  }

  setTableOrderPayMode() {
    const question = { header: 'Table order pay mode', message: 'Table customer should be paid when table order' };
    return this.chooseMode('tableOrderPayMode', question, [
      ['Off', 0],
      ['Card pay', 1],
      ['Card / Cash pay', 2],
    ]);
  }

  setTableOrderCustomerInfo() {
    const question = { header: 'Table order Customer info', message: 'Table customer should be entered when table order' };
    return this.chooseMode('tableOrderCustomerInfo', question, [
      ['Off', 0],
      ['Phone number', 1],
    ]);
  }

  /** A stored value that is not on offer leaves every choice unticked, and "Save" then changes nothing. */
  private async chooseMode<Key extends Mode>(key: Key, question: AlertOptions, choices: [label: string, value: PosOptions[Key]][]) {
    // Unset, null and `false` all become 0, so "Off" is ticked for each of them.
    const stored = Number(this.settings.shopoptions.POS_options[key] ?? 0);
    // Each option carries a one-key record such as `{ tableOrderPayMode: 1 }`, so the answer can
    // go to `inMap` as it is.
    const options = choices.map(([label, value]) => ({ label, value: { [key]: value }, checked: Number(value) === stored }));
    const chosen = await this.questions.ask(messages => messages.choose({ ...question, options, ok: 'Save' }));
    if (chosen) await this.settings.copy.save(inMap('POS_options', chosen));
  }

  async clearIndividualPaymode() {
    // The change is a function over the cells that `changeLayout` passes in, not a list prepared
    // before the question, and the spread carries over the other fields of each cell.
    if (await this.questions.ask(messages => messages.confirm({ header: 'Clear Individual Paymode', ok: 'Clear' })))
      await this.layout.changeLayout(cells => cells.map(cell => ({ ...cell, apppayRequired: false })));
  }

  async setTableorderPaymentInform() {
    const placeholder = 'e.g. In cash payment, Please make your payment first right after placing order.';
    const value = this.settings.shopoptions.cart_option.paymentMsg;
    const values = await this.questions.askValues({
      header: 'Inform for table order payment',
      message: 'It will be displayed below the selection of payment method.',
      fields: { paymentMsg: { type: 'textarea', placeholder, value } },
      ok: 'Save',
    });
    if (values) await this.settings.copy.save(inMap('cart_option', values));
  }

  async setSkipPaymentButton_tablePay() {
    const value = this.settings.shopoptions.cart_option.tablePaySkipButton;
    const values = await this.questions.askValues({
      header: 'Set skip payment button name for table order',
      message: '(admin)',
      fields: { tablePaySkipButton: { placeholder: 'default. Pay Cash On Counter', value } },
      ok: 'Save',
    });
    if (values) await this.settings.copy.save(inMap('cart_option', values));
  }

  async setSkipPaymentButton_alert() {
    // The alert may never have been set, hence the optional reads that leave its three fields
    // without a value.
    const stored = this.settings.shopoptions.cart_option.tablePaySkipAlert;
    const values = await this.questions.askValues({
      header: 'Set skip payment alert for table order',
      message: '(admin)',
      fields: {
        title: { placeholder: 'Title', value: stored?.title },
        message: { type: 'textarea', placeholder: 'Message', value: stored?.message },
        confirm: { placeholder: 'Button', value: stored?.confirm },
      },
      ok: 'Save',
    });
    // The dotted key replaces the alert as one object, so all three texts are written together
    // with the fixed `type`, while the rest of `cart_option` is not part of the write.
    if (values) await this.settings.copy.save({ 'cart_option.tablePaySkipAlert': { type: 'tablePaySkipAlert', ...values } });
  }

  /**
   * Saves the options without a question and without `typedHours`, so the caller must pass the
   * values in the form in which they are stored.
   */
  setTableOrderExpire(options: OptionsOf<'POS_options'>) {
    return this.settings.copy.save(inMap('POS_options', options));
  }

  async expireTableOrderTime() {
    // Read before the question opens, because these values fill the fields and are also what the
    // answers are compared with.
    const { autoExpireTime, autoRestoreTime } = this.settings.shopoptions.POS_options;
    const values = await this.questions.askValues({
      header: 'Table Order Expiring',
      fields: {
        expire: { label: 'Expiring Time', placeholder: 'Expiring Time (default: 3h)', value: autoExpireTime },
        restore: { label: 'Resotring Time', placeholder: 'Resotring Time (default: 6h)', value: autoRestoreTime },
      },
      ok: 'Save',
    });
    if (!values) return;
    // Only hours that differ from the ones shown are kept. A field that was left alone is not
    // written, and so cannot undo a change that was saved elsewhere while the dialog was open.
    const typed = changedIn({ autoExpireTime: values.expire, autoRestoreTime: values.restore }, { autoExpireTime, autoRestoreTime });
    // Conversion comes after the comparison: "1.5" becomes 1.5, while "abc", "0" and an emptied
    // field become null.
    const hours = Object.fromEntries(Object.entries(typed).map(([name, text]) => [name, typedHours(text)]));
    await this.settings.copy.save(inMap('POS_options', hours));
  }
}
