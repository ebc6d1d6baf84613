import { docIn, type SmsMessage, smsOutboxPath } from '#records';
import { serverTime } from '../documents';
import type { Job, Resources, Trigger } from '../function';
import { findSubscriber } from './subscribers';

export const sendSms: Trigger<SmsMessage> = {
  collection: smsOutboxPath,
  created: async ({ id, after }, resources) => after.sentDate || handToCarrier(id, after, resources),
};

/** For the messages of campaigns whose trigger was cut off by a restart. */
export const sendWaitingSms: Job = {
  schedule: { everyMinutes: 1 },
  async run(resources) {
    const waiting = await resources.documents.list({ collection: smsOutboxPath, where: [['sentDate', '==', null]], limit: 1000 });
    for (const { id, data } of waiting) await handToCarrier(id, data, resources);
  },
};

/** Marked afterwards, so that a crash loses none. The carrier knows a repetition by the id. */
async function handToCarrier(id: string, { from, to, body, shopkey, sentDate }: SmsMessage, { documents, sms }: Resources) {
  // A campaign's message may have waited a while.
  const hasOptedOut = sentDate === null && !(await findSubscriber(documents, shopkey, to))?.data.subscribeStatus;
  const failure = hasOptedOut ? 'The recipient has opted out.' : await sms.send({ from, to, body }, id).then(() => undefined, String);
  await documents.update(docIn(smsOutboxPath, id), { sentDate: serverTime(), failure });
}
