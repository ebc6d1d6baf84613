import { type Disk, withoutWaiting } from '../disk';
import type { Change } from './archive';
import type { Micros } from './time';

interface Commit {
  root: string;
  changes: Change[];
  time: Micros;
}

/** The commits whose triggers have not ended yet. They lie beside the documents, so that a restart can run these triggers again. */
export class Unfinished {
  private readonly insert;
  private readonly remove;

  constructor(
    private readonly disk: Disk,
    private readonly hasTrigger: (change: Change) => boolean,
  ) {
    disk.exec('CREATE TABLE IF NOT EXISTS unfinished (time INTEGER PRIMARY KEY, root TEXT, changes TEXT, starts INTEGER NOT NULL)');
    this.insert = disk.prepare('INSERT INTO unfinished VALUES (?, ?, ?, 0)');
    this.remove = disk.prepare('DELETE FROM unfinished WHERE time = ?');
  }

  /** Called in the transaction that stores the changes. The new states are not kept twice: a restart reads the documents. */
  add({ root, changes, time }: Commit) {
    const awaited = changes.filter(this.hasTrigger).map(({ path, before }) => ({ path, before }));
    if (awaited.length) this.insert.run([time, root, JSON.stringify(awaited)]);
  }

  /** If the power fails just then, the triggers run twice. */
  end(time: Micros) {
    withoutWaiting(this.disk, () => this.remove.run([time]));
  }

  /** What earlier runs have left. After three starts it is given up: its trigger may be what ends the process. */
  takeUp(): Commit[] {
    this.disk.exec('UPDATE unfinished SET starts = starts + 1; DELETE FROM unfinished WHERE starts > 3');
    const left = this.disk.prepare('SELECT root, changes, time FROM unfinished ORDER BY time').all() as (Commit & { changes: string })[];
    return left.map(commit => ({ ...commit, changes: JSON.parse(commit.changes) as Change[] }));
  }
}
