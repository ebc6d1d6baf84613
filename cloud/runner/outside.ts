import type { Outside } from '../functions/outside';
import type { Outbox } from '../outbox';
import type { Push } from '../push/push';
import { testBank } from './bank';

/** The stand-ins for the services outside. What they are handed shows on the control page. */
export const localOutside = (project: string, { outbox, push }: { outbox: Outbox; push: Push }): Outside => ({
  mail: { send: async mail => outbox.mails.add(project, mail) },
  push: {
    send: async (topic, message, options) => push.send(project, topic, message, options),
    topicsOf: async token => push.topics(project, token),
  },
  marketplace: { tell: async call => outbox.marketplace.add(project, call) },
  cards: testBank,
});
