import { docIn, type SmsMessage, smsOutboxPath } from '#records';
import { serverTime } from '../documents';
import type { Trigger } from '../function';

/** Sends each document of the outbox. It is marked first: a trigger may run twice, and every message costs money. */
export const sendSms: Trigger<SmsMessage> = {
  collection: smsOutboxPath,
  async created({ id }, { documents, sms }) {
    const path = docIn(smsOutboxPath, id);
    const message = await documents.transaction(async transaction => {
      const stored = await transaction.get(path);
      if (!stored || stored.sentDate) return undefined;
      transaction.update(path, { sentDate: serverTime() });
      return stored;
    });
    if (!message) return;
    const { from, to, body } = message;
    await sms.send({ from, to, body }).catch(error => documents.update(path, { failure: String(error) }));
  },
};
