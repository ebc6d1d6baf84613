import { setTimeout as sleep } from 'node:timers/promises';

/** "read" is a single read or the opening of a live query; `target` then is a document's or collection's path. */
export type Activity = 'read' | 'write' | 'function' | 'file' | 'mail';

/** Makes the cloud misbehave on purpose, to see what screens do then. */
export interface Switch {
  project: string;
  activity: Activity;
  /** A function's name, a mail's address, or a path with all that lies below it, where `*` is any one segment. Empty: everything. */
  target: string;
  delayMs?: number;
  /**
   * After the delay: refuse; or, for a function, do the work and "cut" the connection, do nothing and answer "empty",
   * or have the bank "decline" its refunds.
   */
  outcome?: 'refuse' | 'cut' | 'empty' | 'decline';
  /** How often it applies before it takes itself away; without a number, until it is removed. */
  times?: number;
}

export class Switches {
  private readonly active = new Map<number, Switch>();
  private readonly listeners = new Set<(added: Switch) => void>();
  private nextId = 1;

  add(entry: Switch): number {
    const added = { ...entry };
    const id = this.nextId++;
    this.active.set(id, added);
    for (const listener of this.listeners) listener(added);
    return id;
  }

  remove(id: number) {
    this.active.delete(id);
  }

  clear(project: string) {
    for (const { id } of this.list(project)) this.remove(id);
  }

  list(project: string) {
    return [...this.active].filter(([, entry]) => entry.project === project).map(([id, entry]) => ({ ...entry, id }));
  }

  /** A refusal of reads also ends the live queries that are already running. */
  onAdded(listener: (added: Switch) => void) {
    this.listeners.add(listener);
  }

  /** The switch that applies to any of the targets, counted as used once. */
  take(project: string, activity: Activity, ...targets: string[]): Switch | undefined {
    for (const [id, entry] of this.active) {
      if (entry.project !== project || entry.activity !== activity || !targets.some(target => covers(entry.target, target))) continue;
      if (entry.times !== undefined && --entry.times <= 0) this.active.delete(id);
      return entry;
    }
    return undefined;
  }

  /** Like `take`, but waits out the delay and tells only what is left to do. */
  async pass(project: string, activity: Activity, ...targets: string[]): Promise<Switch['outcome']> {
    const entry = this.take(project, activity, ...targets);
    if (entry?.delayMs) await sleep(entry.delayMs, undefined, { ref: false });
    return entry?.outcome;
  }
}

export function covers(pattern: string, path: string): boolean {
  const segments = path.split('/');
  return !pattern || pattern.split('/').every((segment, at) => segment === segments[at] || (segment === '*' && at < segments.length));
}
