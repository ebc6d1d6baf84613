import { randomInt } from 'node:crypto';
import { appCountersPath, docIn, type Subscriber, subscribersPath, type Written } from '#records';
import { type Reader, serverTime, type Transaction } from '../documents';

export const findSubscriber = async (reader: Reader, shopkey: string, contact: string) =>
  (await reader.list({ collection: subscribersPath(shopkey), where: [['contact', '==', contact]], limit: 1 })).at(0);

/** Reads and writes, so it comes after the transaction's other reads. */
export async function createSubscriber(transaction: Transaction, id: string, fields: Written<Omit<Subscriber, 'sbid' | 'createdDate'>>) {
  // One counter for all shops: the opt-out link names a subscriber by `sbid` alone.
  const subscribeNo = ((await transaction.get(appCountersPath))?.subscribeNo ?? 0) + randomInt(1, 11);
  transaction.merge(appCountersPath, { subscribeNo });
  transaction.create(docIn(subscribersPath(fields.shopkey), id), { ...fields, sbid: subscribeNo.toString(32), createdDate: serverTime() });
}
