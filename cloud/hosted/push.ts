/*
 * Sends push messages through Firebase and keeps a record of who was last signed in on each
 * device. A device's sign-in goes through the returned `topicsOf`, which asks the service for the
 * token's topics and writes that record; `expel` later reads it to find the tokens to take off a
 * topic. Sending to a topic goes by a condition, sending to one device by its token, once the
 * device is known to hold the topic named by the uid.
 */
import { createHash } from 'node:crypto';
import type { BaseMessage, Messaging } from 'firebase-admin/messaging';
import { collectionPath, docIn } from '#records';
import { channelOf } from '#records/push-channels';
import { invalid } from '../errors';
import type { Documents } from '../functions/documents';
import type { Pusher, PushMessage } from '../functions/outside';
import { askService } from '../functions/service-request';

const DEVICE_INFO = 'https://iid.googleapis.com/iid/info';
/** As many as the service takes off a topic at once. */
const MOST_DEVICES = 1000;

/** Who was last signed in on each device. The push service cannot be asked for a topic's devices. */
const devicesPath = collectionPath<{ uid: string; token: string }>('server', 'push', 'signedInDevices');

interface Parts {
  messaging: Pick<Messaging, 'send' | 'unsubscribeFromTopic'>;
  accessToken: () => Promise<string>;
  documents: Documents;
  /** Whoever has called the function. */
  uid?: string;
}

/** A quote in a topic would change whom the condition reaches. */
function heldBy(topic: string) {
  if (!/^[\w.~%-]+$/.test(topic)) throw invalid('That is not the name of a topic.');
  return `'${topic}' in topics`;
}

const payloadOf = ({ title, body, sound, data }: PushMessage): BaseMessage => ({
  notification: { title, body },
  data,
  android: { priority: 'high', notification: { sound, channelId: channelOf(sound) } },
  apns: { payload: { aps: { sound } } },
});

export function hostedPush({ messaging, accessToken, documents, uid: caller }: Parts): Pusher {
  // Just asks, and records nobody. The method of the same name below adds the record, so
  // `sendToOwnDevice` uses this one: its check must not make the caller the device's last user.
  async function topicsOf(token: string) {
    const headers = { Authorization: `Bearer ${await accessToken()}`, access_token_auth: 'true' };
    const info = await askService('The push service', `${DEVICE_INFO}/${encodeURIComponent(token)}?details=true`, { headers });
    // The topics are the keys of `rel.topics`. Where either level is absent, the list is empty.
    return Object.keys((info as { rel?: { topics?: object } }).rel?.topics ?? {});
  }

  return {
    async send(topic, message, { unless } = {}) {
      // Even a single topic goes as a condition, so both names pass the check in `heldBy`. "cafe"
      // unless "rej_co" gives `'cafe' in topics && !('rej_co' in topics)`.
      await messaging.send({ ...payloadOf(message), condition: unless ? `${heldBy(topic)} && !(${heldBy(unless)})` : heldBy(topic) });
    },
    // A device asks this at each sign-in.
    async topicsOf(token) {
      const topics = await topicsOf(token);
      // The hash gives each token one fixed id of 64 hex digits, so a later sign-in on the same
      // device overwrites the earlier uid. The token is stored beside it because `expel` needs it
      // and a hash cannot be turned back. Without a caller there is nobody to record.
      if (caller) await documents.set(docIn(devicesPath, createHash('sha256').update(token).digest('hex')), { uid: caller, token });
      return topics;
    },
    async expel(uid, topic) {
      const devices = await documents.list({ collection: devicesPath, where: [['uid', '==', uid]], limit: MOST_DEVICES });
      const tokens = devices.map(({ data }) => data.token);
      // The library refuses an empty list, and somebody without devices is no error here.
      if (tokens.length) await messaging.unsubscribeFromTopic(tokens, topic);
    },
    async sendToOwnDevice(uid, token, message) {
      if (!(await topicsOf(token)).includes(uid)) return false;
      await messaging.send({ ...payloadOf(message), token });
      return true;
    },
  };
}
