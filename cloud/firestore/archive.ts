import { randomUUID } from 'node:crypto';
import type { Disk } from '../disk';
import { valueAt, type FieldPath } from './field-path';
import { collectionOf, lastSegment } from './names';
import type { Row } from './query';
import { Clock, toTimestamp, type Micros } from './time';
import type { Fields } from './wire';

export class StoredDocument implements Row {
  constructor(
    readonly path: string,
    readonly fields: Fields,
    readonly created: Micros,
    readonly updated: Micros,
  ) {}

  valueAt(field: FieldPath) {
    return valueAt(this.fields, field);
  }

  toWire(root: string) {
    return {
      name: `${root}/${this.path}`,
      fields: this.fields,
      createTime: toTimestamp(this.created),
      updateTime: toTimestamp(this.updated),
    };
  }
}

export interface Change {
  path: string;
  before?: StoredDocument;
  after?: StoredDocument;
}

interface Line {
  path: string;
  fields: string;
  created: Micros;
  updated: Micros;
}

const schema = `
  CREATE TABLE IF NOT EXISTS documents (
    root TEXT, collectionId TEXT, collection TEXT, path TEXT, fields TEXT NOT NULL, created INTEGER NOT NULL, updated INTEGER NOT NULL,
    PRIMARY KEY (root, collectionId, collection, path));
  CREATE TABLE IF NOT EXISTS dataSet (id TEXT NOT NULL, lastCommit INTEGER NOT NULL)`;

const inCollection = 'root = ? AND collectionId = ? AND collection = ?';
const pageSize = 200;

const prepare = (disk: Disk) => ({
  get: disk.prepare(`SELECT path, fields, created, updated FROM documents WHERE ${inCollection} AND path = ?`),
  page: disk.prepare(
    `SELECT path, fields, created, updated FROM documents WHERE ${inCollection} AND path > ? ORDER BY path LIMIT ${pageSize}`,
  ),
  collections: disk.prepare('SELECT DISTINCT collection FROM documents WHERE root = ? AND collectionId = ?'),
  put: disk.prepare('INSERT OR REPLACE INTO documents VALUES (?, ?, ?, ?, ?, ?, ?)'),
  remove: disk.prepare(`DELETE FROM documents WHERE ${inCollection} AND path = ?`),
  stamp: disk.prepare('UPDATE dataSet SET lastCommit = ?'),
});

const keyOf = (root: string, collection: string, path: string) => [root, lastSegment(collection), collection, path];
const toDocument = ({ path, fields, created, updated }: Line) => new StoredDocument(path, JSON.parse(fields) as Fields, created, updated);

/** The documents of all projects on disk. They stay there, so that years of orders cost neither memory nor time at the start. */
export class Archive {
  /** Tells these data from any that were in their place before. */
  readonly id: string;
  readonly clock: Clock;
  private readonly statements: ReturnType<typeof prepare>;

  constructor(private readonly disk: Disk) {
    disk.exec(schema);
    disk.prepare('INSERT INTO dataSet SELECT ?, 0 WHERE NOT EXISTS (SELECT * FROM dataSet)').run([randomUUID()]);
    const { id, lastCommit } = disk.prepare('SELECT * FROM dataSet').get() as { id: string; lastCommit: Micros };
    this.id = id;
    this.clock = new Clock(lastCommit);
    this.statements = prepare(disk);
  }

  get(root: string, path: string): StoredDocument | undefined {
    // The driver would cut the text at a NUL and so find another document.
    if (path.includes('\0')) return undefined;
    const line = this.statements.get.get(keyOf(root, collectionOf(path), path)) as Line | undefined;
    return line && toDocument(line);
  }

  *scan(root: string, collection: string): Generator<StoredDocument> {
    for (let after = ''; ;) {
      const lines = this.statements.page.all(keyOf(root, collection, after)) as Line[];
      yield* lines.map(toDocument);
      if (lines.length < pageSize) return;
      after = lines[pageSize - 1].path;
    }
  }

  /** The paths of all collections of that name. */
  collections(root: string, collectionId: string): string[] {
    return (this.statements.collections.all([root, collectionId]) as { collection: string }[]).map(({ collection }) => collection);
  }

  /** Stores all changes or none, and returns only when they are safe. */
  save(root: string, changes: Change[], time: Micros) {
    const { put, remove, stamp } = this.statements;
    this.disk.transaction(() => {
      for (const { path, after } of changes) {
        const key = keyOf(root, collectionOf(path), path);
        if (after) put.run([...key, JSON.stringify(after.fields), after.created, after.updated]);
        else remove.run(key);
      }
      stamp.run([time]);
    })();
  }
}
