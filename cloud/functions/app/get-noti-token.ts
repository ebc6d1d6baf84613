import { deviceToken } from '../../push/service';
import { requireSignIn } from '../access';
import type { CloudFunction } from '../function';

/** The topics that a device holds, so that it can leave those of an earlier user or shop. */
export const getNotiToken: CloudFunction = {
  get(input, context) {
    requireSignIn(context);
    const topics = context.push.topics(context.project, deviceToken(input, 'fcmToken'));
    return { rel: { topics: Object.fromEntries(topics.map(topic => [topic, {}])) } };
  },
};
