import { inject } from '@angular/core';
import { EmailService } from '#ordering/cart/email';
import { partSuffix, ReceiptPrinting } from '#pos/orders/receipt';
import { askOnce } from '#ui';
import { PayPart } from './pay-part';

/** A sub-bill on paper and by mail. */
export class Slips extends PayPart {
  private readonly emailfunc = inject(EmailService);
  private readonly receipts = inject(ReceiptPrinting);

  printbill(label?: string | null, terminalReceipt?: string | null, at = this.sale.splitselected - 1) {
    const { shop, printer_setting: printers } = this.till;
    const { docket, splitbill: bills } = this.sale;
    if (this.gv.user?.shopkey && bills[at]) this.receipts.print({ shop, printers, docket, bills, at, label, terminalReceipt });
  }

  async getEmailAddr() {
    const { docket, bill, splitbill, splitselected } = this.sale;
    const suffix = partSuffix(splitbill, splitselected - 1);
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
}
