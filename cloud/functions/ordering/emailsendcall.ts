import { namesPayee, orderPath, type Shop, shopDate, toDate, withoutPayee } from '#records';
import { type Invoice, invoiceHtml, invoiceMail } from '#records/invoice';
import { withoutLinks } from '#records/markup';
import { denied } from '../../errors';
import { type Input, isId } from '../../input';
import { invoiceSettings } from '../../settings';
import { requireSignIn } from '../access';
import type { CloudFunction, Context } from '../function';
import type { Mail } from '../outside';
import { hasPayeesLeft, LONGEST_MAIL, requireMailingShop, sendStaffMail } from '../staff-mail';
import { webOriginOf } from '../web-origin';

type Bill = Omit<Invoice, 'shop'>;

const MOST_ORDERS = 30;
/** Room for a dish and its note, not for a letter. */
const LONGEST_TEXT = 300;

/** Mails a tax invoice to whom the customer names, and a report to the shop itself. */
export const emailsendcall: CloudFunction = {
  async call(input, context) {
    requireSignIn(context);
    const shop = await requireMailingShop(input.values['shopkey'], context);
    return sendStaffMail(input.has('bill') ? await invoiceOf(input, shop, context) : reportOf(input, shop), context);
  },
};

/** Until a bill is stored, only the till knows how it is split. So its words are the till's, and are looked through. */
async function invoiceOf(input: Input, shop: Shop, context: Context): Promise<Mail> {
  const { bill, order, suffix } = withHarmlessTexts(input.values) as Bill;
  const invoice = { bill, order: { ...order, timenow: shopDate(shop, toDate(order.timenow) ?? context.now) }, suffix };
  const mail = invoiceMail({ shop, ...invoice }, input.text('dest', 300).trim(), invoiceSettings(webOriginOf(context)));
  const payees = payeesIn(invoice, shop);
  const shown = payees.length ? await payeesToShow(payees, input, shop, context) : [];
  // All others are blotted out. A waiter may have typed a member's number beside a discount, and his guest still wants the invoice.
  const content = payees
    .filter(text => !shown.includes(text))
    .reduce((html, text) => html.replaceAll(`>${text}<`, () => `>${withoutPayee(text)}<`), mail.content);
  return { ...mail, content };
}

/** Those that were keyed in with the shop's orders, such as a caterer's account; none once it has mailed as many as a day allows. */
async function payeesToShow(payees: string[], input: Input, shop: Shop, context: Context): Promise<string[]> {
  const known = (await payeesOnOrders(input, shop, context)).filter(text => payees.includes(text));
  return known.length && (await hasPayeesLeft(input.id('shopkey'), context)) ? known : [];
}

const withHarmlessTexts = <T>(sent: T): T =>
  JSON.parse(JSON.stringify(sent), (_, value: unknown) =>
    typeof value === 'string' ? withoutLinks(value).slice(0, LONGEST_TEXT) : value,
  ) as T;

/**
 * The texts of the finished invoice, but for the shop's own, that name one: a number may be spread over several fields of the bill.
 * Those of orders follow a "#".
 */
const payeesIn = (bill: Bill, shop: Shop) =>
  invoiceHtml({ shop: {}, ...bill }, { ...invoiceSettings(''), contact: '' })
    .split(/<[^>]*>/)
    .filter(text => namesPayee(text.replaceAll('#', 'No'), shop));

/** The same texts, as an invoice for the stored orders would have them. */
async function payeesOnOrders(input: Input, shop: Shop, { documents }: Context) {
  const shopkey = input.id('shopkey');
  const ids = (input.object('order').optionalText('orderkey', 10_000) ?? '').split(',').filter(isId).slice(0, MOST_ORDERS);
  const orders = await Promise.all(ids.map(id => documents.get(orderPath(id))));
  const item = withHarmlessTexts(orders.flatMap(order => (order?.detail?.shopkey === shopkey && order.detail.item) || []));
  return payeesIn({ bill: { item, subtotal: 0, total: 0 }, order: { orderinfo: {}, detail: {} } }, shop);
}

/** The elements and characters of which tills make reports. */
const REPORT_MARKUP = /<\/?(?:div|h2|h3|p|table|tr|td|br)(?: align="right")?(?: style="[\w\s:;#%,.-]*")?>|&#(?:34|38|39|60|61|62);/g;

function reportOf(input: Input, { name, email }: Shop): Mail {
  const [dest, subject, content] = [input.text('dest', 300).trim(), input.text('subject', 500), input.text('content', LONGEST_MAIL)];
  const isReport = ['Daily', 'Weekly', 'Monthly'].some(period => subject.startsWith(`${period} Report ${name ?? ''} `));
  const hasOtherMarkup = /[<&]/.test(content.replace(REPORT_MARKUP, ''));
  if (dest !== email?.trim() || !isReport || hasOtherMarkup) throw denied('Only reports are sent so, and only to the shop.');
  const { sender } = invoiceSettings('');
  return { from: `SERVORA REPORT <${sender}>`, dest, subject: withoutLinks(subject).replace(/\s+/g, ' '), content: withoutLinks(content) };
}
