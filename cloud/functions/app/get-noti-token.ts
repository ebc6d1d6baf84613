import { requireSignIn } from '../access';
import type { CloudFunction } from '../function';
import { deviceToken } from './topics';

/** The topics that a device holds, so that it can leave those of an earlier user or shop. */
export const getNotiToken: CloudFunction = {
  async get(input, context) {
    requireSignIn(context);
    const topics = await context.push.topicsOf(deviceToken(input, 'fcmToken'));
    return { rel: { topics: Object.fromEntries(topics.map(topic => [topic, {}])) } };
  },
};
