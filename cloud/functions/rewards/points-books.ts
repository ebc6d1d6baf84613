import { docIn, groupHistoryPath, type LoyaltyHistoryEntry, loyaltyMembersPath, memberBalancePath, memberHistoryPath } from '#records';
import { increment, type Reader, type Writer } from '../documents';

/** By a search, because only newer members have their number as their id. */
export const memberWith = async (documents: Reader, phoneNumber: string) =>
  (await documents.list({ collection: loyaltyMembersPath, where: [['phoneNumber', '==', phoneNumber]], limit: 1 })).at(0);

/** The entry goes into both histories under one id, and the balance moves with it. */
export function bookPoints(
  transaction: Writer,
  { id, groupId, memberId }: Record<'id' | 'groupId' | 'memberId', string>,
  entry: LoyaltyHistoryEntry,
) {
  transaction.create(docIn(groupHistoryPath(groupId), id), entry);
  transaction.set(docIn(memberHistoryPath(memberId, groupId), id), entry);
  transaction.merge(memberBalancePath(memberId, groupId), { earnCount: increment(1), totalUsablePoints: increment(entry.points) });
}
