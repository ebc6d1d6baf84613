import { inject, Injectable, InjectionToken } from '@angular/core';
import { GlobalVarService } from '#app';
import { CloudFunctions, pause, within } from '#platform';
import type { Docket } from '#pos/orders';
import { PrinterService } from '#printing';
import type { OrderInfo } from '#records';
import { Messages } from '#ui';

const PATIENCE_MS = 20_000;

/** The pause before each request for one order's charge. */
export const chargePausesMs = new InjectionToken<number[]>('chargePausesMs', { providedIn: 'root', factory: () => [0, 1000, 3000, 8000] });

const numberOf = ({ shortno, orderno }: OrderInfo) => (shortno ? `No.${shortno}` : `#${orderno}`);

/** Has the card charged that a customer gave with an order. It goes on when the board is left: staff must hear how it ended. */
@Injectable({ providedIn: 'root' })
export class CardCharges {
  private readonly gv = inject(GlobalVarService);
  private readonly functions = inject(CloudFunctions);
  private readonly printfunc = inject(PrinterService);
  private readonly messages = inject(Messages);
  private readonly pausesMs = inject(chargePausesMs);
  private readonly underWay = new Set<string>();

  /** Does nothing unless the order's payment is still asked for. */
  async payconfirm({ orderkey, orderinfo }: Docket) {
    if (orderinfo.paid !== 'payrequested' || this.underWay.has(orderkey)) return;
    this.underWay.add(orderkey);
    let isPaid: boolean | undefined;
    do isPaid = await this.ask(orderkey);
    while (isPaid === undefined && (await this.offerAnotherTry(orderinfo)));
    this.underWay.delete(orderkey);
    if (isPaid === false) this.printFailure(orderinfo);
  }

  /** Undefined without an answer. Asking again is safe: the function charges an order once. */
  private async ask(orderkey: string) {
    for (const ms of this.pausesMs) {
      await pause(ms);
      try {
        return !!(await within(PATIENCE_MS, this.functions.get('/payconfirm', { ok: orderkey }, { relay: true })));
      } catch (error) {
        console.warn('The payment was not confirmed.', error);
      }
    }
    return undefined;
  }

  private offerAnotherTry(orderinfo: OrderInfo) {
    return this.messages.confirm({
      header: `Payment of ${numberOf(orderinfo)} not confirmed`,
      message: "The customer's card may not have been charged. Check the connection and try again; it is never charged twice.",
      cssClass: 'red',
      backdropDismiss: false,
      cancel: 'Close',
      ok: 'Try again',
    });
  }

  private printFailure(orderinfo: OrderInfo) {
    const customer = [orderinfo.name, orderinfo.contact].filter(Boolean).join(', ');
    this.printfunc.printMessageOnReceipt(
      this.gv.printer_setting,
      `"Collect money required"\n\nPAY FAILED - ${numberOf(orderinfo)}\n\n\n${customer}`,
      "* Customer's debit card rejects payment becasue of insufficient or other reason.\n",
      this.gv.receiptPrintSelected,
    );
  }
}
