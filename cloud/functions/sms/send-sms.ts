import { docIn, type SmsMessage, smsOutboxPath } from '#records';
import { serverTime } from '../documents';
import type { Job, Resources, Trigger } from '../function';
import { findSubscriber } from './subscribers';

export const sendSms: Trigger<SmsMessage> = {
  collection: smsOutboxPath,
  created: async ({ id, after }, resources) => after.sentDate || handToCarrier(id, after, resources),
};

/** For the messages of campaigns whose trigger was cut off by a restart. Their recipients may have opted out since. */
export const sendWaitingSms: Job = {
  schedule: { everyMinutes: 1 },
  async run(resources) {
    const { documents } = resources;
    for (const { id, data } of await documents.list({ collection: smsOutboxPath, where: [['sentDate', '==', null]], limit: 1000 })) {
      if ((await findSubscriber(documents, data.shopkey, data.to))?.data.subscribeStatus) await handToCarrier(id, data, resources);
      else await documents.update(docIn(smsOutboxPath, id), { sentDate: serverTime(), failure: 'The recipient has opted out.' });
    }
  },
};

/** Marked afterwards, so that a crash loses none. The carrier knows a repetition by the id. */
async function handToCarrier(id: string, { from, to, body }: SmsMessage, { documents, sms }: Resources) {
  const failure = await sms.send({ from, to, body }, id).then(() => undefined, String);
  await documents.update(docIn(smsOutboxPath, id), { sentDate: serverTime(), failure });
}
