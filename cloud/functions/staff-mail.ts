// Mails that a shop's staff set off. The cloud writes them: in the shop's name or the platform's, staff could ask anybody for passwords or
// money.
import { isApproved, isEmailAddress, type Shop, shopPath } from '#records';
import { denied, invalid } from '../errors';
import { isId } from '../input';
import { actsForPlatform, requireTill } from './access';
import type { Context } from './function';
import type { Mail } from './outside';

export const LONGEST_MAIL = 500_000;

/** The shop, if the caller may have mails sent for it. */
export async function requireMailingShop(shopkey: unknown, context: Context): Promise<Shop> {
  if (!isId(shopkey)) throw denied('This is for members of the shop.');
  await requireTill(context, shopkey);
  const shop = await context.documents.get(shopPath(shopkey));
  if (!shop || !(isApproved(shop) || (await actsForPlatform(context)))) throw denied('Mails can be sent once the shop is approved.');
  return shop;
}

export async function sendStaffMail(message: Mail, { mail }: Context) {
  if (!isEmailAddress(message.dest) || message.dest.length > 300) throw invalid('"dest" must be one e-mail address.');
  if (message.content.length > LONGEST_MAIL) throw invalid('That mail is too long.');
  await mail.send(message);
  return 'Sended';
}
