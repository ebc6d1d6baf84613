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
  private readonly underWay = new Map<string, Promise<boolean>>();

  /** Does nothing unless the order's payment is still asked for. False while nobody knows whether the card can be charged. */
  async payconfirm({ orderkey, orderinfo }: Docket): Promise<boolean> {
    if (orderinfo.paid !== 'payrequested') return true;
    const charging = this.underWay.get(orderkey) ?? this.charge(orderkey, orderinfo);
    this.underWay.set(orderkey, charging);
    return charging.finally(() => this.underWay.delete(orderkey));
  }

  private async charge(orderkey: string, orderinfo: OrderInfo) {
    try {
      if (!(await this.functions.get('/payconfirm', { ok: orderkey }, { relay: true }))) this.tellFailure(orderinfo);
      return true;
    } catch (error) {
      console.warn('The payment was not confirmed.', error);
      return false;
    }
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
