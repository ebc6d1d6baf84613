import type { Mail, MarketplaceCall, PushMessage, TextMessage } from './functions/outside';

export type Sent<T> = T & { id: number; project: string; time: Date };

/** The latest things of one kind that left for the outside world, oldest first. */
export class Tray<T extends object> {
  private entries: Sent<T>[] = [];
  private nextId = 1;

  constructor(private readonly capacity = 500) {}

  add(project: string, entry: T) {
    this.entries.push({ ...entry, id: this.nextId++, project, time: new Date() });
    if (this.entries.length > this.capacity) this.entries.shift();
  }

  list(project: string): Sent<T>[] {
    return this.entries.filter(entry => entry.project === project);
  }

  clear(project: string) {
    this.entries = this.entries.filter(entry => entry.project !== project);
  }
}

/** Nothing leaves this machine: what a hosted cloud would send is kept here, for the control page and for tests. */
export class Outbox {
  readonly mails = new Tray<Mail>(100);
  readonly sms = new Tray<TextMessage>(2000);
  /** `devices` counts the open shells that got the message. */
  readonly pushes = new Tray<PushMessage & { topic: string; devices: number }>();
  readonly marketplace = new Tray<MarketplaceCall>();
}
