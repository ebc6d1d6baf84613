import { inject } from '@angular/core';
import { EmailService } from '#ordering/cart/email';
import { receiptHeading } from '#printing';
import { twoDigits } from '#records';
import { askOnce } from '#ui';
import { PayPart } from './pay-part';

/** A sub-bill on paper and by mail. */
export class Slips extends PayPart {
  private readonly emailfunc = inject(EmailService);

  printbill(label?: string | null, terminalReceipt?: string | null, index = this.sale.splitselected - 1) {
    const { gv, till } = this;
    const { docket, splitbill } = this.sale;
    const bill = splitbill[index];
    if (!gv.user?.shopkey || !bill) return;
    const { pickup, customerorder, name, shortno } = docket.orderinfo;
    const terminal = gv.eftPOS ? (gv.eftPOS === 'servora' ? gv.adsetting : gv.tyrosetting) : null;
    till.printfunc.printreceipt(
      till.printer_setting,
      bill,
      ...receiptHeading(till.shop, docket, this.suffixOf(index)),
      shortno,
      gv.user.name,
      gv.receiptPrintSelected,
      pickup === 'pickup' && customerorder == null ? name : null,
      bill.refundedFromTotal ? '[REFUNDED]' : label,
      terminal?.integratedReceipt,
      terminalReceipt,
    );
  }

  async getEmailAddr() {
    const { docket, bill, splitselected } = this.sale;
    const suffix = this.suffixOf(splitselected - 1);
    const typed = await askOnce(this.held, 'mail', () =>
      this.messages.prompt({
        header: 'Email Tax Invoice',
        message: "Please enter customer's email address to send a tax invoice.",
        field: { type: 'email', placeholder: 'name@example.com' },
        ok: 'Send',
      }),
    );
    const shopkey = this.gv.user?.shopkey;
    if (typed?.trim() && shopkey) await this.emailfunc.emailtaxinvoice(typed.trim(), shopkey, docket, bill, suffix);
  }

  /** " - 02" on the second part of a split bill. */
  private suffixOf(index: number) {
    return this.sale.splitbill.length > 1 ? ` - ${twoDigits(index + 1)}` : '';
  }
}
