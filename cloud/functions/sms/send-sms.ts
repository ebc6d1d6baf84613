import { docIn, MINUTE_MS, type SmsMessage, smsOutboxPath, toDate } from '#records';
import { serverTime } from '../documents';
import type { Job, Resources, Trigger } from '../function';
import { oneByOne } from '../one-by-one';
import { findSubscriber } from './subscribers';

/** A party that hears of its turn later than this has been looked for in vain. */
export const NOTICES_LAST_MS = 15 * MINUTE_MS;

export const sendSms: Trigger<SmsMessage> = {
  collection: smsOutboxPath,
  created: async ({ id, after }, resources) => after.sentDate || handToCarrier(id, after, resources),
};

/** For the messages whose trigger was cut off by a restart. */
export const sendWaitingSms: Job = {
  schedule: { everyMinutes: 1 },
  async run(resources) {
    const waiting = await resources.documents.list({ collection: smsOutboxPath, where: [['sentDate', '==', null]], limit: 1000 });
    await oneByOne(waiting, ({ id, data }) => handToCarrier(id, data, resources));
  },
};

/** Marked afterwards, so that a crash loses none. The carrier knows a repetition by the id. */
async function handToCarrier(id: string, message: SmsMessage, resources: Resources) {
  const { from, to, body } = message;
  const failure =
    (await reasonToHoldBack(message, resources)) ?? (await resources.sms.send({ from, to, body }, id).then(() => undefined, String));
  await resources.documents.update(docIn(smsOutboxPath, id), { sentDate: serverTime(), failure });
}

/** The message may have waited a while. */
async function reasonToHoldBack({ type, to, shopkey, createdDate }: SmsMessage, { documents, now }: Resources) {
  if (type !== 'marketing')
    return now.getTime() - toDate(createdDate).getTime() > NOTICES_LAST_MS ? 'It would have come too late.' : undefined;
  return (await findSubscriber(documents, shopkey, to))?.data.subscribeStatus ? undefined : 'The recipient has opted out.';
}
