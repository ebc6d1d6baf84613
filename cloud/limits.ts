import type { Statement } from 'libsql';
import type { Disk } from './disk';
import { CloudError } from './errors';
import type { Allowance } from './functions/function';

/** Uses of all keys together. */
const MOST_IN_MEMORY = 100_000;
/** Keys that are set aside at once. */
const BATCH = 250;

/** `ends` are the moments at which the uses stop counting. Throws when the allowance has no room for `uses` more. */
export function withMore(ends: number[], { times, minutes, thenHourly = 0 }: Allowance, now: number, uses = 1): number[] {
  const counting = ends.filter(end => end > now);
  const sum = counting.length + uses;
  const end = now + (sum > times ? Math.min(minutes, 60) : minutes) * 60_000;
  const missing = sum - times - thenHourly;
  if (missing > 0) {
    const freed = counting.toSorted((one, other) => one - other)[missing - 1] ?? end;
    throw new CloudError('RESOURCE_EXHAUSTED', `Too many attempts. Try again in ${Math.ceil((freed - now) / 1000)} seconds.`);
  }
  return [...counting, ...Array<number>(uses).fill(end)];
}

/** Counts what must not happen too often: guesses, text messages, mails. */
export class Limits {
  /** For each key, the moments at which its uses stop counting. Those used last stand last. */
  private readonly uses = new Map<string, number[]>();
  private counted = 0;
  private readonly store: Statement;
  private readonly find: Statement;
  private readonly drop: Statement;
  private readonly dropExpired: Statement;

  constructor(private readonly disk: Disk) {
    disk.exec(`
      PRAGMA synchronous = OFF;
      CREATE TABLE IF NOT EXISTS uses (key TEXT PRIMARY KEY, ends TEXT NOT NULL, expires INTEGER NOT NULL) WITHOUT ROWID;
      CREATE INDEX IF NOT EXISTS expiring ON uses (expires)`);
    this.store = disk.prepare('INSERT INTO uses VALUES (?, ?, ?)');
    this.find = disk.prepare('SELECT ends FROM uses WHERE key = ?');
    this.drop = disk.prepare('DELETE FROM uses WHERE key = ?');
    this.dropExpired = disk.prepare(`DELETE FROM uses WHERE key IN (SELECT key FROM uses WHERE expires <= ? LIMIT ${2 * BATCH})`);
  }

  /** Counts the uses, or refuses them all when the allowance has no room for them. */
  spend(key: string, allowance: Allowance, { now = Date.now(), uses = 1 } = {}) {
    const ends = this.take(key);
    try {
      this.keep(key, withMore(ends, allowance, now, uses));
    } catch (error) {
      this.keep(key, ends);
      throw error;
    }
    if (this.counted > MOST_IN_MEMORY) this.setAside();
  }

  giveBack(key: string) {
    this.keep(key, this.take(key).slice(0, -1));
  }

  private keep(key: string, ends: number[]) {
    if (!ends.length) return;
    this.uses.set(key, ends);
    this.counted += ends.length;
  }

  private take(key: string): number[] {
    const ends = this.uses.get(key);
    if (!ends) return this.takeFromDisk(key);
    this.uses.delete(key);
    this.counted -= ends.length;
    return ends;
  }

  private takeFromDisk(key: string): number[] {
    const row = this.find.get([key]) as { ends: string } | undefined;
    if (!row) return [];
    this.drop.run([key]);
    return JSON.parse(row.ends) as number[];
  }

  /** A flood of new keys must neither lift a block, fill the memory nor lock others out: the longest unused wait on the disk. */
  private setAside() {
    let left = BATCH;
    this.disk.transaction(() => {
      for (const [key, ends] of this.uses) {
        if (!left--) break;
        this.store.run([key, JSON.stringify(ends), Math.max(...ends)]);
        this.take(key);
      }
      this.dropExpired.run([Date.now()]);
    })();
  }
}
