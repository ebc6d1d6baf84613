import {
  hasLocks,
  isApproved,
  isEmailAddress,
  isOwnerOrManager,
  namesPayee,
  orderPath,
  type Shop,
  shopDate,
  shopPath,
  toDate,
} from '#records';
import { type Invoice, invoiceHtml, invoiceMail } from '#records/invoice';
import { withoutLinks } from '#records/markup';
import { denied, invalid } from '../../errors';
import { type Input, isId } from '../../input';
import { invoiceSettings } from '../../settings';
import { actsForPlatform, requireSignIn, requireTill, standingAt } from '../access';
import type { Allowance, CloudFunction, Context } from '../function';
import type { Mail } from '../outside';
import { webOriginOf } from '../web-origin';

/** A till sends invoices all day. */
const FROM_ONE_SENDER: Allowance = { times: 100, minutes: 60 };
const LONGEST_MAIL = 500_000;
const MOST_ORDERS = 30;

/** All that a report is made of. */
const MARKUP = /<\/?(?:div|h2|h3|p|table|tr|td|br)(?: align="right")?(?: style="[\w\s:;#%,.-]*")?>|&#(?:34|38|39|60|61|62);/g;

/**
 * Mails a tax invoice to whom the customer names, and a report to the shop itself. Staff never write the mail: in the shop's name or the
 * platform's, they could ask anybody for passwords or money.
 */
export const emailsendcall: CloudFunction = {
  async call(input, context) {
    requireSignIn(context);
    const shop = await mailingShop(input.values['shopkey'], context);
    return sendStaffMail(input.has('bill') ? await invoiceOf(input, shop, context) : reportOf(input, shop), context);
  },
};

export async function mailingShop(shopkey: unknown, context: Context): Promise<Shop> {
  if (!isId(shopkey)) throw denied('This is for members of the shop.');
  await requireTill(context, shopkey);
  const shop = await context.documents.get(shopPath(shopkey));
  if (!shop || !(isApproved(shop) || (await actsForPlatform(context)))) throw denied('Mails can be sent once the shop is approved.');
  return shop;
}

export async function sendStaffMail(message: Mail, { sender, limits, mail }: Context) {
  if (!isEmailAddress(message.dest) || message.dest.length > 300) throw invalid('"dest" must be one e-mail address.');
  if (message.content.length > LONGEST_MAIL) throw invalid('That mail is too long.');
  await limits.spend(`mail/${sender}`, FROM_ONE_SENDER);
  await mail.send(message);
  return 'Sended';
}

/** Where a shop has locks, only who leads it asks its guests to pay to somebody's account. */
export const mayNamePayee = async (shopkey: string, shop: Shop, context: Context) =>
  !hasLocks(shop) || isOwnerOrManager((await standingAt(context, shopkey)).role) || actsForPlatform(context);

/** Room for a dish and its note, not for a letter. */
const LONGEST_TEXT = 300;
const plain = <T>(sent: T): T =>
  JSON.parse(JSON.stringify(sent), (_, value: unknown) =>
    typeof value === 'string' ? withoutLinks(value).slice(0, LONGEST_TEXT) : value,
  ) as T;

/** The till alone knows how a bill is split, until it is stored. */
async function invoiceOf(input: Input, shop: Shop, context: Context): Promise<Mail> {
  const { bill, order, suffix } = plain(input.values) as Omit<Invoice, 'shop'>;
  const invoice = { bill, order: { ...order, timenow: shopDate(shop, toDate(order.timenow) ?? context.now) }, suffix };
  const payees = payeesIn(invoice);
  const shopkey = input.id('shopkey');
  if (payees.length && !(await mayNamePayee(shopkey, shop, context))) {
    const ids = (input.object('order').optionalText('orderkey', 10_000) ?? '').split(',').filter(isId).slice(0, MOST_ORDERS);
    const orders = await Promise.all(ids.map(id => context.documents.get(orderPath(id))));
    const item = plain(orders.flatMap(stored => (stored?.detail?.shopkey === shopkey && stored.detail.item) || []));
    const known = payeesIn({ ...invoice, bill: { item, subtotal: 0, total: 0 }, order: { orderinfo: {}, detail: {} } });
    if (!payees.every(text => known.includes(text))) throw denied('That is on none of the orders.');
  }
  return invoiceMail({ shop, ...invoice }, input.text('dest', 300).trim(), invoiceSettings(webOriginOf(context)));
}

/** The texts on it, apart from the shop's own, that may name one. */
const payeesIn = (invoice: Omit<Invoice, 'shop'>) =>
  invoiceHtml({ shop: {}, ...invoice }, { ...invoiceSettings(''), contact: '' })
    .split(/<[^>]*>/)
    .filter(namesPayee);

function reportOf(input: Input, { name, email }: Shop): Mail {
  const [dest, subject, content] = [input.text('dest', 300).trim(), input.text('subject', 500), input.text('content', LONGEST_MAIL)];
  const [period] = subject.split(`Report ${name ?? ''} `);
  if (dest !== email?.trim() || !['Daily ', 'Weekly ', 'Monthly '].includes(period) || /[<&]/.test(content.replace(MARKUP, '')))
    throw denied('Only reports are sent so, and only to the shop.');
  const { sender } = invoiceSettings('');
  return { from: `SERVORA REPORT <${sender}>`, dest, subject: withoutLinks(subject).replace(/\s+/g, ' '), content: withoutLinks(content) };
}
