import type { Disk } from '../disk';
import type { SmsCarrier } from '../functions/outside';
import type { Outbox } from '../outbox';

/** Stands in for the SMS carrier. Like the real one it outlives the cloud: what it has taken is on disk. */
export class Carrier {
  constructor(
    private readonly disk: Disk,
    private readonly outbox: Outbox,
  ) {
    disk.exec('CREATE TABLE IF NOT EXISTS text_message (project TEXT, reference TEXT, recipient TEXT, PRIMARY KEY (project, reference))');
  }

  of(project: string): SmsCarrier {
    return {
      showsSender: true,
      send: async (message, reference) => {
        const { changes } = this.disk
          .prepare('INSERT OR IGNORE INTO text_message VALUES (?, ?, ?)')
          .run([project, reference, String(message.to)]);
        if (changes) this.outbox.sms.add(project, message);
      },
    };
  }
}
