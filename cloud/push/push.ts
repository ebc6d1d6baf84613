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
    disk.exec('CREATE INDEX IF NOT EXISTS holders ON subscription (project, topic, token)');
    disk.exec('CREATE TABLE IF NOT EXISTS joiner (project TEXT, uid TEXT, token TEXT, topic TEXT, UNIQUE (project, token, topic))');
    disk.exec('CREATE INDEX IF NOT EXISTS joined ON joiner (project, uid)');
  }

  /** `uid` is whoever is signed in on the device. */
  subscribe(project: string, token: string, topic: string, uid?: string) {
    if (uid) this.disk.prepare('INSERT OR REPLACE INTO joiner VALUES (?, ?, ?, ?)').run([project, uid, token, topic]);
    this.disk.prepare('INSERT OR IGNORE INTO subscription VALUES (?, ?, ?)').run([project, token, topic]);
  }

  unsubscribe(project: string, token: string, topic: string) {
    this.disk.prepare('DELETE FROM subscription WHERE project = ? AND token = ? AND topic = ?').run([project, token, topic]);
  }

  /** From one topic, or from all. */
  expel(project: string, uid: string, topic?: string) {
    for (const joined of this.joinedBy(project, uid))
      if (!topic || joined.topic === topic) this.unsubscribe(project, joined.token, joined.topic);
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
    const rows = this.disk.prepare('SELECT token FROM subscription WHERE project = ? AND topic = ?').all([project, topic]);
    const holders = new Set((rows as { token: string }[]).map(({ token }) => token));
    const isSpared = (token: string) => !!unless && this.topics(project, token).includes(unless);
    const reached = [...this.receivers].filter(each => each.project === project && holders.has(each.token) && !isSpared(each.token));
    for (const device of reached) device.deliver(message);
    this.outbox.pushes.add(project, { ...message, topic, devices: reached.length });
  }

  sendToOwnDevice(project: string, uid: string, token: string, message: PushMessage): boolean {
    if (!this.joinedBy(project, uid).some(joined => joined.token === token)) return false;
    const reached = [...this.receivers].filter(each => each.project === project && each.token === token);
    for (const device of reached) device.deliver(message);
    this.outbox.pushes.add(project, { ...message, topic: token, devices: reached.length });
    return true;
  }

  private joinedBy(project: string, uid: string) {
    const rows = this.disk.prepare('SELECT token, topic FROM joiner NATURAL JOIN subscription WHERE project = ? AND uid = ?');
    return rows.all([project, uid]) as { token: string; topic: string }[];
  }
}
