import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { EmailService } from '#ordering/cart/email';
import type { Held } from '#platform';
import { receiptHeading } from '#printing';
import { twoDigits } from '#records';
import { listsOf } from '#records/bills';
import { askOnce, Messages } from '#ui';
import type { Sale } from './sale';
import type { Till } from './till';

/** A sub-bill on paper and by mail. */
export class Slips {
  private readonly gv = inject(GlobalVarService);
  private readonly emailfunc = inject(EmailService);
  private readonly messages = inject(Messages);

  constructor(
    private readonly sale: Sale,
    private readonly till: Till,
    private readonly held: Held,
  ) {}

  get canPrint() {
    return this.till.printStatus;
  }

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

  printforkitchen() {
    this.till.printfunc.printforkitchen(this.till.printer_setting, this.sale.docket);
  }

  async getEmailAddr() {
    const { docket, bill, splitselected, preorderno = '' } = this.sale;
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
    if (!typed?.trim() || !shopkey) return;
    const orderinfo = { ...docket.orderinfo, orderno: docket.orderinfo.orderno || preorderno };
    const invoiced = { ...docket, orderinfo, ordernoArr: listsOf({ ...docket, orderinfo }).ordernoArr };
    if (!(await this.emailfunc.emailtaxinvoice(typed.trim(), shopkey, invoiced, bill, suffix))) this.emailfunc.tellInvoiceNotSent();
  }

  /** " - 02" on the second part of a split bill. */
  private suffixOf(index: number) {
    return this.sale.splitbill.length > 1 ? ` - ${twoDigits(index + 1)}` : '';
  }
}
