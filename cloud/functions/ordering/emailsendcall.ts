import { isEmailAddress, shopPath } from '#records';
import { denied, invalid } from '../../errors';
import type { Input } from '../../input';
import { BUILT_IN_MAIL_DOMAIN, invoiceSettings, settings } from '../../settings';
import { actsForPlatform, profileOf, requireSignIn, requireTill, worksForApprovedShop } from '../access';
import type { Allowance, CloudFunction, Context } from '../function';

/** A till sends invoices all day. */
const FROM_ONE_SENDER: Allowance = { times: 100, minutes: 60 };

/** A line break in a header would begin another header. */
const oneLine = (text: string) => text.replace(/\s+/g, ' ');

const lettersOf = (text = '') => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');

/** Staff write under their shop's name: nobody may write as the platform, and ask for passwords. */
async function senderOf(from: string, dest: string, context: Context) {
  if (await actsForPlatform(context)) return from;
  const shopkey = (await profileOf(context))?.shopkey;
  const { name, email } = (shopkey && (await context.documents.get(shopPath(shopkey)))) || {};
  const { sender } = invoiceSettings('');
  const own = [name, `noreply${name}`, ...(dest === email?.trim() ? ['servora report'] : [])].map(
    word => `${lettersOf(word)}${lettersOf(sender)}`,
  );
  return own.includes(lettersOf(from)) ? from : `"${oneLine(name ?? '').replace(/["<>\\]/g, '')}" <${sender}>`;
}

/** Sends what staff have written under the platform's name. A customer's invoice goes out with the payment, not through here. */
export const emailsendcall: CloudFunction = { call: (input, context) => sendStaffMail(input, context) };

export async function sendStaffMail(input: Input, context: Context, complete = async (content: string) => content) {
  const { sender, limits, mail } = context;
  requireSignIn(context);
  if (!(await worksForApprovedShop(context))) throw denied('Mails can be sent once the shop is approved.');
  const shopkey = (await profileOf(context))?.shopkey;
  if (shopkey) await requireTill(context, shopkey);

  const from = oneLine(input.text('from', 300)).replace(`@${BUILT_IN_MAIL_DOMAIN}>`, `@${settings.mailDomain}>`);
  const address = /<([^<>]+)>$/.exec(from)?.[1] ?? '';
  if (!isEmailAddress(address) || !address.endsWith(`@${settings.mailDomain}`)) throw denied("That is not one of the system's senders.");
  const dest = input.text('dest', 300).trim();
  if (!isEmailAddress(dest)) throw invalid('"dest" must be one e-mail address.');
  const message = {
    from: await senderOf(from, dest, context),
    dest,
    subject: oneLine(input.text('subject', 500)),
    content: await complete(input.text('content', 500_000)),
  };

  await limits.spend(`mail/${sender}`, FROM_ONE_SENDER);
  await mail.send(message);
  return 'Sended';
}
