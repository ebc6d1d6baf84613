import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { CloudFunctions } from '#platform';
import type { Docket } from '#pos/orders';
import { PrinterService } from '#printing';
import type { OrderInfo } from '#records';
import { Messages } from '#ui';

const numberOf = ({ shortno, orderno }: OrderInfo) => (shortno ? `No.${shortno}` : `#${orderno}`);

/** Has a customer's announced card charged, so that staff hear of a refusal at once. Without an answer the cloud sees to it. */
@Injectable({ providedIn: 'root' })
export class CardCharges {
  private readonly gv = inject(GlobalVarService);
  private readonly functions = inject(CloudFunctions);
  private readonly messages = inject(Messages);
  private readonly printfunc = inject(PrinterService);
  private readonly underWay = new Set<string>();

  /** Does nothing unless the order's payment is still asked for. */
  async payconfirm({ orderkey, orderinfo }: Docket) {
    if (orderinfo.paid !== 'payrequested' || this.underWay.has(orderkey)) return;
    this.underWay.add(orderkey);
    try {
      if (!(await this.functions.get('/payconfirm', { ok: orderkey }, { relay: true }))) this.tellFailure(orderinfo);
    } catch (error) {
      console.warn('The payment was not confirmed.', error);
    }
    this.underWay.delete(orderkey);
  }

  /** On the screen too: the order looked paid, and not every till has a printer. */
  private tellFailure(orderinfo: OrderInfo) {
    void this.messages.alert({ header: 'Collect money required', message: `PAY FAILED - ${numberOf(orderinfo)}` });
    const customer = [orderinfo.name, orderinfo.contact].filter(Boolean).join(', ');
    this.printfunc.printMessageOnReceipt(
      this.gv.printer_setting,
      `"Collect money required"\n\nPAY FAILED - ${numberOf(orderinfo)}\n\n\n${customer}`,
      "* Customer's debit card rejects payment becasue of insufficient or other reason.\n",
      this.gv.receiptPrintSelected,
    );
  }
}
