import { inject, Injectable } from '@angular/core';
import { CloudFunctions, Database, environment, Shell } from '#platform';
import { type Shop, shopPath, type SubBill } from '#records';
import type { InvoicedOrder } from '#records/invoice';
import { Messages } from '#ui';

const SENT = 'Email has sent!';

/** Fetched with the first invoice, which needs a connection anyway. */
const invoices = () => import('#records/invoice');

/** Sends tax invoices and other mails. Each send gives whether the mail went out, and never fails. */
@Injectable({ providedIn: 'root' })
export class EmailService {
  private readonly db = inject(Database);
  private readonly functions = inject(CloudFunctions);
  private readonly messages = inject(Messages);
  private readonly shell = inject(Shell);
  /** The shop of the latest invoice. */
  private shop: Shop = {};

  async emailtaxinvoice(dest: string, shopkey: string, order: InvoicedOrder, bill: SubBill, suffix?: string): Promise<boolean> {
    // A script that was asked for without a network is not to be had until the app is loaded again.
    if (!(await this.shell.network.status()).connected) return false;
    const shop = await this.db.get(shopPath(shopkey)).catch(error => console.warn('The invoice’s shop was not read.', error));
    if (!shop || !shop.name) return false;
    this.shop = shop;

    const writer = await invoices().catch(error => console.warn('The invoice was not written.', error));
    const sent = !!writer && (await this.send(writer.invoiceMail({ shop, order, bill, suffix }, dest, environment.invoice)));
    if (sent) this.messages.toast(SENT, { duration: 3000 });
    return sent;
  }

  /** For staff, who have the customer in front of them. */
  tellInvoiceNotSent() {
    this.messages.toast('The tax invoice was not sent. Check the address and the connection.', { color: 'danger', duration: 5000 });
  }

  async emailsend(from: string, dest: string, subject: string, content: string, success?: string | null, failure?: string | null) {
    const sent = await this.send({ from, dest, subject, content });
    if (sent) this.messages.toast(success || SENT, { color: 'dark', duration: 3300 });
    else this.messages.toast(failure || 'Warn] Email delivery failed.', { color: 'danger', duration: 3300 });
    return sent;
  }

  async setmail_taxinvoice(order: InvoicedOrder, bill: SubBill, suffix?: string) {
    return (await invoices()).invoiceHtml({ shop: this.shop, order, bill, suffix }, environment.invoice);
  }

  private async send(mail: { from: string; dest: string; subject: string; content: string }) {
    const reply = await this.functions.call<unknown>('emailsendcall', mail).catch((error: unknown) => error);
    if (reply !== 'Sended') console.warn('The mail was not sent.', reply);
    return reply === 'Sended';
  }
}
