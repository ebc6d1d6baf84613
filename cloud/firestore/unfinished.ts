import { type Disk, withoutWaiting } from '../disk';
import type { Change } from './archive';
import { textOf } from './texts';
import type { Micros } from './time';

interface Commit {
  root: string;
  changes: Change[];
  time: Micros;
}

type Line = Omit<Commit, 'changes'> & { changes: string };

function jsonOf({ path, before }: Change) {
  if (!before) return JSON.stringify({ path });
  const { fields, ...others } = before;
  return `{"path":${JSON.stringify(path)},"before":{"fields":${textOf(fields)},${JSON.stringify(others).slice(1)}}`;
}

const changesIn = (text: string) => JSON.parse(text) as Change[];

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
    const awaited = changes.filter(this.hasTrigger).map(jsonOf);
    if (awaited.length) this.insert.run([time, root, `[${awaited.join()}]`]);
  }

  /** If the power fails just then, the triggers run twice. */
  end(time: Micros) {
    withoutWaiting(this.disk, () => this.remove.run([time]));
  }

  /**
   * What earlier runs have left, one commit at a time. Each is marked before it is handed out: one that is marked already was in work
   * when the last start came to its end, and may do the same to this one. It is set aside and told.
   */
  *left(): Generator<Commit> {
    const { last } = this.disk.prepare('SELECT max(time) AS last FROM unfinished').get() as { last: Micros | null };
    const setAside = this.disk.prepare('SELECT root, changes FROM unfinished WHERE starts > 0').all() as Line[];
    for (const { root, changes } of setAside) {
      const paths = changesIn(changes).map(({ path }) => path);
      console.error(
        `A start ended while it repeated the triggers of ${paths.slice(0, 5).join(', ')} (${paths.length} in ${root}). They are left out.`,
      );
    }
    const next = this.disk.prepare('SELECT root, changes, time FROM unfinished WHERE starts = 0 AND time <= ? ORDER BY time LIMIT 1');
    const mark = this.disk.prepare('UPDATE unfinished SET starts = 1 WHERE time = ?');
    for (let line; (line = next.get([last ?? 0]) as Line | undefined);) {
      mark.run([line.time]);
      yield { ...line, changes: changesIn(line.changes) };
    }
  }
}
