import { randomInt } from 'node:crypto';
import { appCountersPath, collectionPath, docIn, type Subscriber, subscribersPath, type Written } from '#records';
import { SBID_PLACEHOLDER } from '#records/campaign';
import { type Documents, type Reader, serverTime, type Transaction } from '../documents';

export const findSubscriber = async (reader: Reader, shopkey: string, contact: string) =>
  (await reader.list({ collection: subscribersPath(shopkey), where: [['contact', '==', contact]], limit: 1 })).at(0);

export const withSbid = (documents: Documents, sbid: string) =>
  documents.listGroup({ collection: collectionPath<Subscriber>('subscriber'), where: [['sbid', '==', sbid]] });

/**
 * An opt-out link names a subscriber of any shop by this alone, so nobody may count it up. It is no longer than its placeholder until there are
 * hundreds of thousands: a message that is paid as one SMS would become two.
 */
export async function newSbid(documents: Documents): Promise<string> {
  const { subscribeNo = 0 } = (await documents.get(appCountersPath)) ?? {};
  const sbid = documents.newId().slice(0, Math.max(SBID_PLACEHOLDER.length, subscribeNo.toString(32).length));
  // With a digit, the link spells no rude word to a customer.
  const isFit = /\d/.test(sbid) && !(await withSbid(documents, sbid)).length;
  return isFit ? sbid : newSbid(documents);
}

/** Reads and writes, so it comes after the transaction's other reads. */
export async function createSubscriber(transaction: Transaction, id: string, fields: Written<Omit<Subscriber, 'createdDate'>>) {
  const subscribeNo = ((await transaction.get(appCountersPath))?.subscribeNo ?? 0) + randomInt(1, 11);
  transaction.merge(appCountersPath, { subscribeNo });
  transaction.create(docIn(subscribersPath(fields.shopkey), id), { ...fields, createdDate: serverTime() });
}
