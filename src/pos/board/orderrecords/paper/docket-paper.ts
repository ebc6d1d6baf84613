/*
 * Prints dockets for the kitchen and receipts for the customer, and mails tax invoices. A kitchen
 * print first makes sure that a new order is confirmed, then holds that order briefly against a
 * second tap. A receipt comes from the stored bill if the order was paid at the counter and from
 * the order itself otherwise, and both ways end in the same loop over the parts of the bill. The
 * invoice sheet leads to that same receipt or to the mail prompt.
 */
import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { mail } from 'ionicons/icons';
import { EmailService } from '#ordering/cart/email';
import type { Docket } from '#pos/orders';
import { type PrintedDocket, receiptBill, ReceiptPrinting } from '#pos/orders/receipt';
import { PrinterService } from '#printing';
import { OrderState, type PrinterSetting, roundToCent, type SubBill, sumOf, toDate } from '#records';
import { tellFailure } from '#ui';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';
import { CardCharges } from '../moves/card-charges';
import type { DocketPayment } from './docket-payment';

/** A second tap within this time is taken for a slip of the finger. */
const REPRINT_PAUSE_MS = 900;

/** What is printed or mailed of a docket. */
export class DocketPaper extends BoardPart {
  private readonly printfunc = inject(PrinterService);
  private readonly receipts = inject(ReceiptPrinting);
  private readonly navCtrl = inject(NavController);
  private readonly emailfunc = inject(EmailService);
  private readonly cardCharges = inject(CardCharges);

  constructor(
    private readonly day: BoardDay,
    private readonly payment: DocketPayment,
  ) {
    super();
  }

  printShortNo(shortno: number | string) {
    this.printfunc.printShortNo(this.shop.printer_setting, shortno, this.shop.shopname ?? '', 'Order Number', this.gv.receiptPrintSelected);
  }

  /**
   * The shared `printpage` is filled before the navigation starts, so that the content is there
   * when the preview opens.
   */
  previewPrinting(content: HTMLElement, shopkey: string) {
    this.gv.printpage = { content, element: this.screen.content, shopkey };
    return this.navCtrl.navigateForward('/printpreview');
  }

  /**
   * Without `printer` the choice is left to the printer service; a long press passes the one that
   * was picked.
   */
  async controlPrint(order: Docket, printer?: PrinterSetting) {
    // The kitchen cooks it from now on, also when nobody confirms it. Once it is taken, the cloud sees to the charge.
    if (order.detail.state === OrderState.new && !(await this.cardCharges.payconfirm(order)))
      return this.screen.presentToast('Please confirm this order first. Its card has not been charged yet.');
    // The key holds the order's own key, so the pause of one docket does not stop the print of
    // another.
    const pause = `reprint of ${order.orderkey}`;
    if (this.screen.held.has(pause)) return this.screen.presentToast('Please wait');
    this.printfunc.printforkitchen(this.shop.printer_setting, order, printer);
    this.day.mark(order, { disabledPrint: true });
    // The hold and the disabled button end together. After a print at 0 ms, a tap at 400 ms gets
    // "Please wait", and from 900 ms on the docket can be printed again.
    this.screen.held.after(pause, REPRINT_PAUSE_MS, () => this.day.mark(order, { disabledPrint: false }));
  }

  /**
   * Printers that this device cannot drive stay on the sheet but are disabled, so staff see that
   * they are set up.
   */
  async controlPrint_longpress(order: Docket) {
    const printers = this.shop.printer_setting;
    if (!printers.length) return this.screen.presentToast('Please set a printer first');
    const choices = printers.map(value => ({ text: value.name ?? '', icon: 'print', value, disabled: !this.printfunc.drives(value) }));
    const ask = () => this.messages.sheet({ header: 'Select a printer', buttons: ['Cancel', ...choices] });
    const printer = await this.screen.ask('printer', ask);
    // A picked printer comes back as its settings object. Cancel or a dismissed sheet gives no
    // object, and nothing is printed.
    if (typeof printer === 'object') await this.controlPrint(order, printer);
  }

  /** Of an order that was paid at the counter, the bill: it has the discounts and payments, and all that was paid together. */
  async printdocket(order: Docket) {
    const { paid, orderno, orderdate } = order.orderinfo;
    try {
      // "Mark as paid" leaves none.
      const bill = paid === 'paid' ? (await this.payment.billOf(order))?.data : undefined;
      // `tbldata` is spread last, so an `ordernoArr` of its own goes before that of the bill. A
      // bill without parts is treated like a missing one and falls through to the order's own
      // receipt.
      if (bill?.data?.length) return this.printParts({ ordernoArr: bill.ordernoArr, ...(bill.tbldata?.[0] ?? order) }, bill.data);
    } catch (error) {
      return tellFailure(this.messages, 'The bill could not be read.', error);
    }
    // The order stands in for a bill with one part. Its time is that of the order, not that of the
    // print.
    this.printParts({ ...order, ordernoArr: [orderno], timenow: toDate(orderdate) }, [receiptBill(order, this.shop.shopdata)]);
  }

  /**
   * Prints once for each part and passes the whole list along with the position. A bill split in
   * two gives two receipts, with `at` 0 and 1.
   */
  private printParts(docket: PrintedDocket, bills: SubBill[]) {
    const { shopname, shopdata, printer_setting: printers } = this.shop;
    for (const at of bills.keys()) this.receipts.print({ shop: { name: shopname, ...shopdata }, printers, docket, bills, at });
  }

  /**
   * Cancel matches neither way, so it ends here without mail or print.
   */
  async appPaidInvoice(order: Docket) {
    const way = await this.screen.ask('invoice', () =>
      this.messages.sheet({
        header: 'App-Paid Tax Invoice',
        buttons: [
          { text: 'Email', icon: mail },
          { text: 'Print', icon: 'print' },
          { text: 'Cancel', icon: 'close', role: 'cancel' },
        ],
      }),
    );
    if (way === 'Email') await this.getEmailAddr(order);
    if (way === 'Print') await this.printdocket(order);
  }

  async getEmailAddr(order: Docket) {
    const typed = await this.screen.ask('mail', () =>
      this.messages.prompt({
        header: 'Email Tax Invoice',
        message: 'Would you like to send a tax invoice to the customer?',
        field: { type: 'email', placeholder: 'name@example.com' },
        ok: 'Send',
      }),
    );
    // Just `undefined` means that staff backed out. Other input is trimmed and handed to the mail
    // service, also when it is no proper address.
    if (typed === undefined) return;
    // Built from the order, not from a counter bill, since this invoice is for money that was paid
    // online.
    const receipt = receiptBill(order, this.shop.shopdata);
    // The mail takes refunds off above the total, where paper has them below.
    const total = roundToCent(receipt.total - sumOf(receipt.paid, ({ refunded }) => refunded ?? 0));
    // For 19.25 charged and 2.00 refunded the total becomes 17.25, while the payment entry keeps
    // its 19.25. The entries are copied before their type is set to Card, which leaves the receipt
    // untouched.
    const bill = { ...receipt, total, paid: receipt.paid?.map(entry => ({ ...entry, type: 'Card' as const })) };
    await this.emailfunc.emailtaxinvoice(typed.trim(), this.shop.shopkey, { ...order, timenow: new Date() }, bill);
  }
}
