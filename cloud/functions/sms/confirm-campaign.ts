import { isApproved, momentOf, nameOfShop, type Shop, shopPath, withZone } from '#records';
import {
  campaignPath,
  type ConfirmationOutcome,
  LONGEST_MESSAGE,
  MOST_GROUPS,
  optOutLine,
  type RecipientGroups,
  recipientsAndCost,
  type SmsCampaign,
} from '#records/campaign';
import { denied, invalid } from '../../errors';
import { Input, isObject } from '../../input';
import { isDeveloper, requireTill } from '../access';
import type { CloudFunction } from '../function';
import { webOriginOf } from '../web-origin';
import { headingBy, sentAt } from './send-campaign';

/** Sends a campaign or schedules it, once. Its opt-out line, count and cost are worked out here. */
export const confirmSmsCampaign: CloudFunction = {
  async call(input, context): Promise<ConfirmationOutcome> {
    const { documents, now } = context;
    const [shopkey, id, wasSaved] = [input.id('shopkey'), input.id('id'), input.flag('wasSaved')];
    await requireTill(context, shopkey);
    const shop = await documents.get(shopPath(shopkey));
    if (!shop || !isApproved(shop)) throw denied('Only an approved shop can send messages.');
    if (!shop.testfeature?.smsMarketing && !(await isDeveloper(context))) throw denied('This shop has no SMS marketing.');

    // No name of staff's choosing: a bank's would make a trap of the message.
    const from = nameOfShop(shop);
    const [heading, optOut] = [headingBy(context.sms, from), optOutLine(webOriginOf(context))];
    const mainMessage = input.text('mainMessage', LONGEST_MESSAGE - heading.length - optOut.length);
    if (!mainMessage.trim()) throw invalid('The message is empty.');
    const message = mainMessage + optOut;
    const recipients = recipientsAndCost(groupsOf(input), heading + message);
    if (!recipients.totalRecipient) throw invalid('There is no recipient.');
    const reservedDate = reservedDateOf(input, shop);
    const path = campaignPath(shopkey, id);
    const isConfirmed = (stored: SmsCampaign | undefined) => !!stored && stored.state !== 'saved';
    // Whoever has lost the answer uses up nothing by asking again.
    if (isConfirmed(await documents.get(path))) return 'already';
    await context.limits.spend('campaigns', shopkey);

    return documents.transaction(async transaction => {
      const stored = await transaction.get(path);
      if (isConfirmed(stored)) return 'already';
      if (!stored && wasSaved) return 'deleted';
      if (reservedDate && reservedDate < now) return 'past';

      const campaign = { from, message, ...recipients, show: true, createdDate: stored?.createdDate ?? now, confirmedDate: now };
      if (reservedDate) {
        transaction.set(path, { ...campaign, timeToSendType: 'sendLater', state: 'reserved', reservedDate, lastModifiedDate: now });
      } else {
        transaction.set(path, { ...campaign, timeToSendType: 'sendNow', ...sentAt(now) });
      }
      return 'accepted';
    });
  },
};

function groupsOf({ values: { groups } }: Input): RecipientGroups {
  if (!Array.isArray(groups) || groups.length > MOST_GROUPS || !groups.every(isObject)) throw invalid('The groups cannot be read.');
  return Object.fromEntries(
    groups.map(group => {
      const { contacts } = group;
      if (!Array.isArray(contacts)) throw invalid('A group has no contacts.');
      return [new Input(group).id('name'), { contacts: contacts.filter(contact => typeof contact === 'string') }];
    }),
  );
}

function reservedDateOf(input: Input, shop: Shop): Date | undefined {
  const sendAt = input.optionalText('sendAt');
  if (sendAt === undefined) return undefined;
  if (!/^\d{4}-\d\d-\d\dT\d\d:00$/.test(sendAt) || Number.isNaN(Date.parse(sendAt))) throw invalid('"sendAt" must be a date and an hour.');
  return momentOf(withZone(shop), sendAt);
}
