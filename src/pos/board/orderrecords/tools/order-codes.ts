import { inject } from '@angular/core';
import { AppAddress } from '#app';
import { TableCodes } from '#pos/orders';
import { PrinterService } from '#printing';
import { randomDigits, shopAddress, tableCodePath, tableNumber } from '#records';
import { isTable, layoutOf } from '#records/layout';
import { tellFailure } from '#ui';
import { BoardPart } from '../board-part';

export type TableOrNone = number | string | null | undefined;

/** The codes that a shop can ask of guests who order at a table. */
export class OrderCodes extends BoardPart {
  private readonly tableCodes = inject(TableCodes);
  private readonly appAddress = inject(AppAddress);
  private readonly printfunc = inject(PrinterService);

  getRandompwd() {
    return randomDigits(4);
  }

  async setOrderCode() {
    if (this.shop.setTableorderPassword) return this.settableorderpwd();
    const wanted = await this.screen.ask('order code', () =>
      this.messages.confirm({
        header: 'Set Order Code',
        message:
          "Would you like to set an ORDER CODE for customer table orders? If it's activated, customers placing orders at the table will need to enter an ORDER CODE.",
        ok: 'Set Order Code',
      }),
    );
    // Another device may have turned them on while the question was open.
    if (wanted && !this.shop.setTableorderPassword) await this.settableorderpwd();
  }

  async settableorderpwd() {
    const tables = layoutOf(this.shop.shopdata ?? {}).filter(isTable);
    await this.tableCodes
      .setRequired(this.shop.shopkey, !this.shop.setTableorderPassword, tables)
      .catch(error => tellFailure(this.messages, 'The order codes were not changed.', error));
  }

  /** The new code; nothing when it was refused. */
  async updatepwd(tableno: TableOrNone) {
    const table = tableNumber(tableno);
    if (!table) return undefined;
    try {
      return (await this.tableCodes.renew(this.shop.shopkey, table)).pwd;
    } catch (error) {
      tellFailure(this.messages, 'The order code was not renewed.', error);
      return undefined;
    }
  }

  async genQRPassword(table: TableOrNone) {
    const code = await this.updatepwd(table);
    if (code) this.screen.presentToast(`Updated the QR Password: ${code}`, 4000);
  }

  async printQRPassword(tableno: TableOrNone) {
    const { shopkey, shopname = '', printer_setting } = this.shop;
    const table = tableNumber(tableno);
    try {
      const code = table && (await this.db.get(tableCodePath(shopkey, table)))?.pwd;
      if (!code) return void this.messages.alert({ message: 'Password not found.' });
      const link = `${await this.appAddress.originForCodes()}${shopAddress(shopkey, shopname, table)}?ordercode=${code}`;
      this.printfunc.printQRPWD(printer_setting, table, code, shopname, this.gv.receiptPrintSelected, link);
    } catch (error) {
      tellFailure(this.messages, 'The order code could not be read.', error);
    }
  }
}
