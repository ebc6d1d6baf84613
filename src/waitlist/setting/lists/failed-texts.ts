import { type Database, type Held, keepWatching } from '#platform';
import { HOUR_MS, SMS_SENDER, smsOutboxPath, WAITS_NO_MORE } from '#records';
import type { Messages } from '#ui';

/** Tells staff of each text that the carrier does not take from now on. A party that was called in vain stands around the corner, and loses its turn. */
export function followFailedTexts(held: Held, db: Database, messages: Messages, shopkey: string) {
  let known: string[] | undefined;
  const query = {
    collection: smsOutboxPath,
    where: [
      ['shopkey', '==', shopkey],
      ['from', '==', SMS_SENDER],
      ['createdDate', '>=', new Date(Date.now() - HOUR_MS)],
    ],
    orderBy: ['createdDate'],
  } as const;
  held.open('texts', () =>
    keepWatching(db, query, {
      next: ({ docs, fromCache }) => {
        if (fromCache) return;
        const failed = docs.filter(({ data }) => data.failure && data.failure !== WAITS_NO_MORE);
        const numbers = failed.flatMap(({ id, data }) => (known && !known.includes(id) ? `${data.waitnum ?? ''} (${data.to})` : []));
        known = failed.map(({ id }) => id);
        if (!numbers.length) return;
        const message = `The SMS to number ${numbers.join(', ')} was not sent. Please look for them.`;
        void messages.alert({ header: 'SMS not sent', message });
      },
    }),
  );
}
