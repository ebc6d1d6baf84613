import { isEmailAddress } from '#records';
import { denied, invalid } from '../../errors';
import type { Input } from '../../input';
import { BUILT_IN_MAIL_DOMAIN, settings } from '../../settings';
import { requireSignIn, worksForApprovedShop } from '../access';
import type { Allowance, CloudFunction, Context } from '../function';

/** A till sends invoices all day. */
const FROM_ONE_SENDER: Allowance = { times: 100, minutes: 60 };
/** Accounts are free, and one shop may take on hundreds. */
const FROM_ONE_ADDRESS: Allowance = { times: 1000, minutes: 24 * 60 };

/** A line break in a header would begin another header. */
const oneLine = (text: string) => text.replace(/\s+/g, ' ');

/** Sends what staff have written under the platform's name. A customer's invoice goes out with the payment, not through here. */
export const emailsendcall: CloudFunction = { call: sendStaffMail };

export async function sendStaffMail(input: Input, context: Context) {
  const { sender, address: network, limits, mail } = context;
  requireSignIn(context);
  if (!(await worksForApprovedShop(context))) throw denied('Mails can be sent once the shop is approved.');

  const from = oneLine(input.text('from', 300)).replace(`@${BUILT_IN_MAIL_DOMAIN}>`, `@${settings.mailDomain}>`);
  const address = /<([^<>]+)>$/.exec(from)?.[1] ?? '';
  if (!isEmailAddress(address) || !address.endsWith(`@${settings.mailDomain}`)) throw denied("That is not one of the system's senders.");
  const dest = input.text('dest', 300).trim();
  if (!isEmailAddress(dest)) throw invalid('"dest" must be one e-mail address.');
  const message = { from, dest, subject: oneLine(input.text('subject', 500)), content: input.text('content', 500_000) };

  await limits.spend(`mail/${sender}`, FROM_ONE_SENDER);
  await limits.spend(`mail from ${network}`, FROM_ONE_ADDRESS);
  await mail.send(message);
  return 'Sended';
}
