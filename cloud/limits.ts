import type { Statement } from 'libsql';
import { countText } from '#records';
import type { Disk } from './disk';
import { CloudError } from './errors';
import { type Allowance, ALLOWANCES, type Counted, type Limits as LimitsOfFunctions } from './functions/allowances';
import { Lines } from './lines';

/** Uses of all keys together. */
const MOST_IN_MEMORY = 100_000;
/** Keys that are set aside at once. */
const BATCH = 250;
const HOUR_MS = 3_600_000;
/** Callers may name any number of shops. */
const MOST_LINES_AN_HOUR = 200;

/** `ends` are the moments at which the uses stop counting. Throws when the allowance has no room for `uses` more, or is used up. */
function withMore(ends: number[], { times, minutes }: Allowance, now: number, uses: number): number[] {
  const counting = ends.filter(end => end > now);
  const end = now + minutes * 60_000;
  const missing = counting.length + Math.max(uses, 1) - times;
  if (missing > 0) {
    const freed = counting.toSorted((one, other) => one - other)[missing - 1] ?? end;
    throw new CloudError(
      'RESOURCE_EXHAUSTED',
      `Too many attempts. Please try again in ${countText(Math.ceil((freed - now) / 60_000), 'minute')}.`,
    );
  }
  return [...counting, ...Array<number>(uses).fill(end)];
}

/** Puts what `change` gives in the place of the moments that are kept under the key, unless it throws. */
type ChangeUses<Done> = (key: string, change: (ends: number[]) => number[]) => Done;

/** Counts for one project, wherever the uses are kept. */
export class Limits<Done extends void | Promise<void> = void> implements LimitsOfFunctions {
  private readonly guesses = new Lines();
  private readonly logged = new Set<string>();
  private hour = 0;

  constructor(
    private readonly change: ChangeUses<Done>,
    private readonly clock: () => number = Date.now,
  ) {}

  spend(what: Counted, shopkey = '', whose = '', uses = 1): Done {
    const allowance: Allowance = ALLOWANCES[what];
    return this.change([what, allowance.atEachShop ? shopkey : '', whose].join('/'), ends => {
      const now = this.clock();
      try {
        return withMore(ends, allowance, now, uses);
      } catch (error) {
        // Staff have been told already, so nobody is refused anything.
        if (what !== 'notices to staff') this.log(`${what}${shopkey && ` at ${shopkey}`}`, whose, now);
        throw error;
      }
    });
  }

  guess: LimitsOfFunctions['guess'] = (what, shopkey, whose, judge, isRight = Boolean) =>
    this.guesses.join(`${what}/${whose}`, async () => {
      await this.spend(what, shopkey, whose, 0);
      const found = await judge();
      if (!isRight(found)) await this.spend(what, shopkey, whose);
      return found;
    });

  /** The first refusal in an hour: by these lines an operator sees whether an allowance is too small. */
  private log(kind: string, whose: string, now: number) {
    const hour = Math.floor(now / HOUR_MS);
    if (hour !== this.hour) this.logged.clear();
    this.hour = hour;
    if (this.logged.has(kind) || this.logged.size >= MOST_LINES_AN_HOUR) return;
    this.logged.add(kind);
    console.warn(`Refused as too many: ${kind}${whose && `, by ${whose}`}.`);
  }
}

/** Keeps what was used in the memory and on the disk. */
export class Uses {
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

  change: ChangeUses<void> = (key, change) => {
    const ends = this.take(key);
    try {
      this.keep(key, change(ends));
    } catch (error) {
      this.keep(key, ends);
      throw error;
    }
    if (this.counted > MOST_IN_MEMORY) this.setAside();
  };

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
