/*
 * Finds or creates loyalty members by phone number, reads their balance, and books the points that
 * a payment earns. A till first gets a `loyaltyId` from the number, then passes it with the shop
 * and its group to read or add points. Both of these check that the shop belongs to the group, and
 * what is booked goes through `bookPoints` in one transaction.
 */
import {
  docIn,
  entriesOfPayment,
  isAustralianNumber,
  loyaltyMembersPath,
  type MemberBalance,
  memberBalancePath,
  pointsEarned,
  shopGroupPath,
} from '#records';
import { CloudError, denied } from '../../errors';
import { requireApprovedShop, requireTill } from '../access';
import type { Reader } from '../documents';
import type { CloudFunction } from '../function';
import { bookPoints, memberWith } from './points-books';

/** Dollars. */
const LARGEST_PAYMENT = 9999.99;

/**
 * Takes any `Reader`, so the same check runs on plain documents and inside a transaction. A group
 * without `shopKeys` admits no shop.
 */
async function groupOf(documents: Reader, groupId: string, shopKey: string) {
  const group = await documents.get(shopGroupPath(groupId));
  if (!group) throw new CloudError('NOT_FOUND', 'Shop group not found');
  if (!group.shopKeys?.includes(shopKey)) throw denied('Shop is not valid for reward');
  return group;
}

/** The member who has a mobile number. A number that is new becomes one. */
export const checkPointsNumber: CloudFunction = {
  async call(input, context): Promise<{ loyaltyId: string; isNew: boolean }> {
    const phoneNumber = input.text('phoneNumber', 20);
    if (!isAustralianNumber(phoneNumber)) throw new CloudError('INVALID_ARGUMENT', 'Please enter a valid phone number.');
    await requireApprovedShop(context);
    // Looking up and creating share one transaction, so that the answer of `isNew` fits what was
    // stored.
    return context.documents.transaction(async transaction => {
      const member = await memberWith(transaction, phoneNumber);
      // A new member's document is named by the number itself, which is why the number is returned
      // as its `loyaltyId`. Members found by `memberWith` keep the id they have.
      if (!member) transaction.set(docIn(loyaltyMembersPath, phoneNumber), { phoneNumber, userId: '', createdAt: context.now });
      return { loyaltyId: member?.id ?? phoneNumber, isNew: !member };
    });
  },
};

/** A member's balance in the group of the caller's shop. */
export const readPoints: CloudFunction = {
  async call(input, context): Promise<{ balance: MemberBalance | null }> {
    const [loyaltyId, groupId, shopKey] = [input.id('loyaltyId'), input.id('shopGroupId'), input.id('shopKey')];
    await requireTill(context, shopKey);
    await groupOf(context.documents, groupId, shopKey);
    return { balance: (await context.documents.get(memberBalancePath(loyaltyId, groupId))) ?? null };
  },
};

/** A payment earns once: asked again for the same member, nothing happens; for another, it is refused. */
export const addPoints: CloudFunction = {
  async call(input, context) {
    const [memberId, groupId, shopKey] = [input.id('loyaltyId'), input.id('shopGroupId'), input.id('shopKey')];
    const [source, pspReference, phoneNumber] = [input.text('source', 50), input.text('pspReference'), input.text('phoneNumber', 20)];
    // The till's text of two decimals is kept as it is.
    const given = input.values['totalPayable'];
    // "12.50" stays text, while "12.5" or a plain number goes through `input.number`. The pattern
    // allows four digits before the point, so both ways end at 9999.99.
    const totalPayable =
      typeof given === 'string' && /^\d{1,4}\.\d\d$/.test(given) ? given : input.number('totalPayable', 0, LARGEST_PAYMENT);
    await requireTill(context, shopKey);
    await requireApprovedShop(context);
    // Another group's shop must not use up what its members may earn.
    await groupOf(context.documents, groupId, shopKey);

    // Drawn outside the transaction, so the entry keeps one id even if the callback runs again.
    const id = context.documents.newId();
    await context.documents.transaction(async transaction => {
      // Read again here, so that the points follow the group as this transaction sees it.
      const group = await groupOf(transaction, groupId, shopKey);
      const member = await transaction.get(docIn(loyaltyMembersPath, memberId));
      // An unknown member has no number to match, so it gets the same answer as a wrong number.
      if (member?.phoneNumber !== phoneNumber) throw new CloudError('NOT_FOUND', 'No member has this number.');
      // One entry is enough: `cancelPoints` copies the earner's number into its own entries. A
      // payment that was refunded therefore does not earn again either.
      const [earlier] = await transaction.list(entriesOfPayment(groupId, shopKey, pspReference));
      if (earlier?.data.phoneNumber === phoneNumber) return;
      if (earlier) throw new CloudError('ALREADY_EXISTS', 'This payment has earned its points.');

      const earning = { totalPayable, points: pointsEarned(totalPayable, group), rewardRate: group.rewardRate ?? 0 };
      const about = { source, shopKey, pspReference, phoneNumber, timestamp: context.now, details: input.optionalText('details') ?? '' };
      bookPoints(transaction, { id, groupId, memberId }, { type: 'earn', ...earning, ...about });
    });
  },
};
