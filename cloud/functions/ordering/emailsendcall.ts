import { type Shop, shopDate, toDate } from '#records';
import { type Invoice, invoiceMail } from '#records/invoice';
import { denied } from '../../errors';
import type { Input } from '../../input';
import { invoiceSettings } from '../../settings';
import { requireSignIn } from '../access';
import type { CloudFunction, Context } from '../function';
import type { Mail } from '../outside';
import { LONGEST_MAIL, requireMailingShop, sendStaffMail } from '../staff-mail';
import { webOriginOf } from '../web-origin';

/** Mails a tax invoice to whom the customer names, and a report to the shop itself. */
export const emailsendcall: CloudFunction = {
  async call(input, context) {
    requireSignIn(context);
    const shop = await requireMailingShop(input.values['shopkey'], context);
    return sendStaffMail(input.has('bill') ? invoiceOf(input, shop, context) : reportOf(input, shop), context);
  },
};

/** Until a bill is stored, only the till knows how it is split. So its words are the till's. */
function invoiceOf(input: Input, shop: Shop, context: Context): Mail {
  const { bill, order, suffix } = input.values as unknown as Invoice;
  const invoice = { shop, bill, order: { ...order, timenow: shopDate(shop, toDate(order.timenow) ?? context.now) }, suffix };
  return invoiceMail(invoice, input.text('dest', 300).trim(), invoiceSettings(webOriginOf(context)));
}

/** The elements and characters of which tills make reports. */
const REPORT_MARKUP = /<\/?(?:div|h2|h3|p|table|tr|td|br)(?: align="right")?(?: style="[\w\s:;#%,.-]*")?>|&#(?:34|38|39|60|61|62);/g;

function reportOf(input: Input, { name, email }: Shop): Mail {
  const [dest, subject, content] = [input.text('dest', 300).trim(), input.text('subject', 500), input.text('content', LONGEST_MAIL)];
  const isReport = ['Daily', 'Weekly', 'Monthly'].some(period => subject.startsWith(`${period} Report ${name ?? ''} `));
  const hasOtherMarkup = /[<&]/.test(content.replace(REPORT_MARKUP, ''));
  if (dest !== email?.trim() || !isReport || hasOtherMarkup) throw denied('Only reports are sent so, and only to the shop.');
  const { sender } = invoiceSettings('');
  return { from: `SERVORA REPORT <${sender}>`, dest, subject: subject.replace(/\s+/g, ' '), content };
}
