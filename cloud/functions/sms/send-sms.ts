import { docIn, MINUTE_MS, type SmsMessage, smsOutboxPath, toDate } from '#records';
import { serverTime } from '../documents';
import type { Allowance, Job, Resources, Trigger } from '../function';
import { oneByOne } from '../one-by-one';
import { tellStaffDaily } from '../tell-staff';
import { findSubscriber } from './subscribers';

/** A party that hears of its turn later than this has been looked for in vain. */
export const NOTICES_LAST_MS = 15 * MINUTE_MS;

/** To waiting parties: two hundred of a busy Saturday get three each. Any of a shop's members can have thousands sent, to numbers of their choice. */
const UNNOTICED: Allowance = { times: 600, minutes: 24 * 60 };
const MANY =
  `More than ${UNNOTICED.times} text messages have gone to parties on your waitlist within a day, and your shop pays for them. If your door was not ` +
  'that busy, somebody is misusing the list.';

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
  const { from, to, body, shopkey, type } = message;
  const failure =
    (await reasonToHoldBack(message, resources)) ?? (await resources.sms.send({ from, to, body }, id).then(() => undefined, String));
  await resources.documents.update(docIn(smsOutboxPath, id), { sentDate: serverTime(), failure });
  if (type !== 'marketing' && !failure)
    await resources.limits.spend(`texts/${shopkey}`, UNNOTICED).catch(() => tellStaffDaily(shopkey, 'texts', MANY, resources));
}

/** The message may have waited a while. */
async function reasonToHoldBack({ type, to, shopkey, createdDate }: SmsMessage, { documents, now }: Resources) {
  if (type !== 'marketing')
    return now.getTime() - toDate(createdDate).getTime() > NOTICES_LAST_MS ? 'It would have come too late.' : undefined;
  return (await findSubscriber(documents, shopkey, to))?.data.subscribeStatus ? undefined : 'The recipient has opted out.';
}
