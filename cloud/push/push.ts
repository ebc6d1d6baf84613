import type { Disk } from '../disk';
import type { PushMessage } from '../functions/outside';
import type { Outbox } from '../outbox';

interface Receiver {
  project: string;
  token: string;
  deliver(message: PushMessage): void;
}

/** Devices are known by their token, join topics, and get what is sent to those while they listen. */
export class Push {
  private readonly receivers = new Set<Receiver>();

  constructor(
    private readonly disk: Disk,
    private readonly outbox: Outbox,
  ) {
    disk.exec('CREATE TABLE IF NOT EXISTS subscription (project TEXT, token TEXT, topic TEXT, PRIMARY KEY (project, token, topic))');
  }

  subscribe(project: string, token: string, topic: string) {
    this.disk.prepare('INSERT OR IGNORE INTO subscription VALUES (?, ?, ?)').run([project, token, topic]);
  }

  unsubscribe(project: string, token: string, topic: string) {
    this.disk.prepare('DELETE FROM subscription WHERE project = ? AND token = ? AND topic = ?').run([project, token, topic]);
  }

  topics(project: string, token: string): string[] {
    const rows = this.disk.prepare('SELECT topic FROM subscription WHERE project = ? AND token = ?').all([project, token]);
    return (rows as { topic: string }[]).map(row => row.topic);
  }

  /** Gives back the way to stop listening. */
  listen(receiver: Receiver) {
    this.receivers.add(receiver);
    return () => void this.receivers.delete(receiver);
  }

  /** The devices that are listening now. */
  devices(project: string) {
    return [...this.receivers]
      .filter(each => each.project === project)
      .map(each => ({ ...each, topics: this.topics(project, each.token) }));
  }

  /** Reaches the devices of the topic, but not those that also hold the topic `unless`. */
  send(project: string, topic: string, message: PushMessage, { unless }: { unless?: string } = {}) {
    const reached = this.devices(project).filter(({ topics }) => topics.includes(topic) && !topics.some(held => held === unless));
    for (const device of reached) device.deliver(message);
    this.outbox.pushes.add(project, { ...message, topic, devices: reached.length });
  }
}
