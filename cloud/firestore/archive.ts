import { randomUUID } from 'node:crypto';
import type { Disk } from '../disk';
import { valueAt, type FieldPath } from './field-path';
import { collectionOf, lastSegment } from './names';
import type { Row } from './query';
import { Clock, toTimestamp, type Micros } from './time';
import type { Fields, Value } from './wire';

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
const pageSize = 500;
const maxSharedValues = 1000;

const prepare = (disk: Disk) => ({
  get: disk.prepare(`SELECT fields, created, updated FROM documents WHERE ${inCollection} AND path = ?`),
  collections: disk.prepare('SELECT DISTINCT collection FROM documents WHERE root = ? AND collectionId = ?'),
  put: disk.prepare('INSERT OR REPLACE INTO documents VALUES (?, ?, ?, ?, ?, ?, ?)'),
  remove: disk.prepare(`DELETE FROM documents WHERE ${inCollection} AND path = ?`),
  stamp: disk.prepare('UPDATE dataSet SET lastCommit = ?'),
});

const keyOf = (root: string, collection: string, path: string) => [root, lastSegment(collection), collection, path];

/** Has SQLite pick a field out of the stored JSON, which is far quicker than reading whole documents. Only plain names go into the SQL. */
function columnOf(field: FieldPath): { sql: string; read(text: string): Value | undefined } {
  if (!/^[\w.]+$/.test(field.text)) return { sql: 'fields', read: text => valueAt(JSON.parse(text) as Fields, field) };
  // Most such fields hold one of a few values, which the documents can share.
  const known = new Map<string, Value>();
  return {
    sql: `fields -> '$.${field.segments.join('.mapValue.fields.')}'`,
    read(text) {
      const value = known.get(text) ?? (JSON.parse(text) as Value);
      if (known.size < maxSharedValues) known.set(text, value);
      return value;
    },
  };
}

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
    return line && new StoredDocument(path, JSON.parse(line.fields) as Fields, line.created, line.updated);
  }

  /** The values of some fields for each document of a collection. */
  *scan(root: string, collection: string, fields: FieldPath[]): Generator<[path: string, values: (Value | undefined)[]]> {
    const columns = fields.map(columnOf);
    const selected = ['path', ...columns.map(({ sql }) => sql)].join();
    const page = this.disk
      .prepare(`SELECT ${selected} FROM documents WHERE ${inCollection} AND path > ? ORDER BY path LIMIT ${pageSize}`)
      .raw();
    for (let after = ''; ;) {
      const lines = page.all(keyOf(root, collection, after)) as [string, ...(string | null)[]][];
      for (const [path, ...texts] of lines) yield [path, texts.map((text, at) => (text === null ? undefined : columns[at].read(text)))];
      if (lines.length < pageSize) return;
      after = lines[pageSize - 1][0];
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
