import { inject, Injectable } from '@angular/core';
import { CloudFunctions, errorCode } from '#platform';
import { type BillDocket, type SubBill, toDate } from '#records';
import { Messages } from '#ui';

const SENT = 'Email has sent!';

/** Its `timenow` is the date of issue. */
type InvoicedOrder = Pick<BillDocket, 'orderkey' | 'ordernoArr' | 'timenow' | 'orderinfo' | 'detail'>;

/** Has the cloud send tax invoices and reports. Each send tells and gives whether the mail went out, and never fails. */
@Injectable({ providedIn: 'root' })
export class EmailService {
  private readonly functions = inject(CloudFunctions);
  private readonly messages = inject(Messages);

  async emailtaxinvoice(dest: string, shopkey: string, order: InvoicedOrder, bill: SubBill, suffix?: string): Promise<boolean> {
    const { orderkey, ordernoArr, timenow, orderinfo, detail } = order;
    const { dineinno, tableName, tableno } = detail;
    const about = { orderkey, ordernoArr, timenow: toDate(timenow)?.getTime(), orderinfo: { orderno: orderinfo.orderno } };
    const refusal = await this.send({ dest, shopkey, order: { ...about, detail: { dineinno, tableName, tableno } }, bill, suffix });
    if (refusal === undefined) this.messages.toast(SENT, { duration: 3000 });
    else this.messages.toast(`The tax invoice was not sent. ${refusal}`, { color: 'danger', duration: 5000 });
    return refusal === undefined;
  }

  /** A report, to the shop's own address. */
  async emailsend(shopkey: string, dest: string, subject: string, content: string, success?: string | null, failure?: string | null) {
    const sent = (await this.send({ shopkey, dest, subject, content })) === undefined;
    if (sent) this.messages.toast(success || SENT, { color: 'dark', duration: 3300 });
    else this.messages.toast(failure || 'Warn] Email delivery failed.', { color: 'danger', duration: 3300 });
    return sent;
  }

  /** Gives why the mail was not sent. */
  private async send(mail: object): Promise<string | undefined> {
    const reply = await this.functions.call<unknown>('emailsendcall', mail).catch((error: unknown) => error);
    if (reply === 'Sended') return undefined;
    console.warn('The mail was not sent.', reply);
    const isReason = ['functions/permission-denied', 'functions/resource-exhausted'].includes(errorCode(reply) ?? '');
    return isReason ? (reply as Error).message : 'Check the address and the connection.';
  }
}
