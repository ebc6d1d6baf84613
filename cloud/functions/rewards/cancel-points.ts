import { entriesOfPayment, type LoyaltyHistoryEntry, shopGroupPath, sumOf, wholePoints } from '#records';
import { requireTill } from '../access';
import type { CloudFunction } from '../function';
import { bookPoints, memberWith } from './points-books';

/** Takes back the points of a refund, from whoever earned them with that payment at the caller's shop. Once for each `id`. */
export const cancelPoints: CloudFunction = {
  async call(input, context) {
    const [id, groupId, shopKey] = [input.id('id'), input.id('shopGroupId'), input.id('shopKey')];
    const [source, pspReference] = [input.text('source', 50), input.text('pspReference')];
    const totalPayable = input.number('totalPayable', 0, 2e6);
    await requireTill(context, shopKey);

    await context.documents.transaction(async transaction => {
      const entries = await transaction.list(entriesOfPayment(groupId, shopKey, pspReference));
      const group = await transaction.get(shopGroupPath(groupId));
      const phoneNumber = entries.find(({ data }) => data.type === 'earn')?.data.phoneNumber;
      if (!group || !phoneNumber || entries.some(entry => entry.id === id)) return;
      const member = await memberWith(transaction, phoneNumber);
      if (!member) return;

      const { rewardRate = 1 } = group;
      // Never for more dollars than the payment still has: the member's other points are not this shop's to take.
      const left = sumOf(entries, ({ data }) => Number(data.totalPayable) * (data.type === 'earn' ? 1 : -1));
      const pointsLeft = sumOf(entries, ({ data }) => data.points);
      // What is less than a dollar earns nothing. Several refunds round down each, and the rate may have changed since.
      const isAll = left - totalPayable < 1;
      const points = 0 - Math.max(isAll ? pointsLeft : Math.min(wholePoints(totalPayable, rewardRate), pointsLeft), 0);
      const entry: LoyaltyHistoryEntry = {
        type: 'cancel',
        totalPayable,
        points,
        rewardRate,
        source,
        shopKey,
        pspReference,
        phoneNumber,
        timestamp: context.now,
        details: input.optionalText('details') ?? '',
      };
      bookPoints(transaction, { id, groupId, memberId: member.id }, entry);
    });
  },
};
