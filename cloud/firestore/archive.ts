import type { Disk } from '../disk';
import { valueAt, type FieldPath } from './field-path';
import { idIndex, indexesOf, keysOf, type LocalIndex } from './local-index';
import { collectionOf, lastSegment } from './names';
import { Opening } from './opening';
import type { KeyRange, Plan } from './plan';
import type { Row } from './query';
import { toTimestamp, type Micros } from './time';
import type { Unfinished } from './unfinished';
import { texts, textOf } from './texts';
import type { Fields } from './wire';

export class StoredDocument implements Row {
  constructor(
    readonly path: string,
    readonly fields: Fields,
    readonly created: Micros,
    readonly updated: Micros,
    /** The characters that were read from the disk for it. */
    readonly size = 0,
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

/** A document as an index leads to it. */
export interface Entry {
  key: string;
  document: StoredDocument;
}

/** A page of entries ends with the document that brings it to this many characters. */
export const pageCharacters = 2 ** 20;
/** Larger documents are read one by one, so that a page can end before them. */
const smallDocumentBytes = 2 ** 15;

type EntryLine = [index: number, key: string, id: string];

interface Line {
  fields: string;
  created: Micros;
  updated: Micros;
}

const schema = `
  CREATE TABLE IF NOT EXISTS documents (
    root TEXT, collectionId TEXT, collection TEXT, path TEXT, fields TEXT NOT NULL, created INTEGER NOT NULL, updated INTEGER NOT NULL,
    PRIMARY KEY (root, collectionId, collection, path));
  CREATE TABLE IF NOT EXISTS indexes (number INTEGER PRIMARY KEY);
  CREATE TABLE IF NOT EXISTS entries (number INTEGER, key TEXT, id TEXT, PRIMARY KEY (number, key, id)) WITHOUT ROWID`;

const inCollection = 'root = ? AND collectionId = ? AND collection = ?';
const ifSmall = (column: string) => `iif(octet_length(fields) <= ${smallDocumentBytes}, ${column}, NULL)`;

/** `rest` is what remains of the range behind the entry that was read last. */
const pageOf = (rest: string, direction: string) => `
  SELECT key, id, ${['fields', 'created', 'updated'].map(ifSmall).join()} FROM entries CROSS JOIN documents
  WHERE ${inCollection} AND path = collection || '/' || id AND number = ? AND ${rest}
  ORDER BY key ${direction}, id ${direction} LIMIT ?`;

/** Steps from one to the next. For a `SELECT DISTINCT`, SQLite goes through all documents, and a script adds a million in an hour. */
const nextCollection = 'SELECT min(collection) FROM documents WHERE root = ?1 AND collectionId = ?2 AND collection < ?4 AND collection';
const collectionsBetween = `
  WITH RECURSIVE found (name) AS (${nextCollection} > ?3 UNION ALL SELECT (${nextCollection} > name) FROM found WHERE name IS NOT NULL)
  SELECT name AS collection FROM found WHERE name IS NOT NULL`;

const prepare = (disk: Disk) => ({
  get: disk.prepare(`SELECT fields, created, updated FROM documents WHERE ${inCollection} AND path = ?`),
  collections: disk.prepare(collectionsBetween),
  put: disk.prepare('INSERT OR REPLACE INTO documents VALUES (?, ?, ?, ?, ?, ?, ?)'),
  remove: disk.prepare(`DELETE FROM documents WHERE ${inCollection} AND path = ?`),
  addEntries: disk.prepare('INSERT OR IGNORE INTO entries SELECT value ->> 0, value ->> 1, value ->> 2 FROM json_each(?)'),
  // One at a time: given a list, SQLite goes through the whole index.
  removeEntry: disk.prepare('DELETE FROM entries WHERE number = ? AND key = ? AND id = ?'),
  count: disk.prepare('SELECT count(*) AS count FROM (SELECT 1 FROM entries WHERE number = ? AND key >= ? AND key < ? LIMIT ?)'),
  forwards: disk.prepare(pageOf('(key, id) > (?, ?) AND key < ?', 'ASC')).raw(),
  backwards: disk.prepare(pageOf('(key, id) < (?, ?) AND key >= ?', 'DESC')).raw(),
});

const keyOf = (root: string, collection: string, path: string) => [root, lastSegment(collection), collection, path];

/** The entries that `document` has and `other`, an earlier or later state of it, has not. */
function entriesOf(indexes: LocalIndex[], root: string, document?: StoredDocument, other?: StoredDocument): EntryLine[] {
  if (!document) return [];
  const { path, fields } = document;
  return indexesOf(indexes, path).flatMap(index => {
    const shared = other && keysOf(index, root, path, other.fields);
    const own = [...keysOf(index, root, path, fields)].filter(key => !shared?.has(key));
    return own.map((key): EntryLine => [index.number, key, lastSegment(path)]);
  });
}

/** The documents of all projects on disk. They stay there, so that years of orders cost neither memory nor time at the start. */
export class Archive {
  readonly opening: Opening;
  private readonly statements: ReturnType<typeof prepare>;

  constructor(
    private readonly disk: Disk,
    readonly indexes = [idIndex],
    private readonly unfinished?: Unfinished,
  ) {
    disk.exec(schema);
    this.opening = new Opening(disk);
    this.statements = prepare(disk);
    disk.transaction(() => this.adoptIndexes())();
  }

  get clock() {
    return this.opening.clock;
  }

  get(root: string, path: string): StoredDocument | undefined {
    // The driver would cut the text at a NUL and so find another document.
    if (path.includes('\0')) return undefined;
    const line = this.statements.get.get(keyOf(root, collectionOf(path), path)) as Line | undefined;
    return line && this.documentOf(path, line);
  }

  private documentOf(path: string, { fields: text, created, updated }: Line) {
    const fields = JSON.parse(text) as Fields;
    texts.set(fields, text);
    return new StoredDocument(path, fields, created, Math.max(updated, this.opening.time), text.length);
  }

  /** The entries of one range of a plan, `most` at a time. Each page is read only when it is asked for. */
  *pages(root: string, { index, collection, backwards }: Plan, { from, to }: KeyRange, most: number): Generator<Entry[]> {
    const statement = backwards ? this.statements.backwards : this.statements.forwards;
    const [start, end] = backwards ? [to, from] : [from, to];
    for (let last = [start, '']; ;) {
      const values = [root, lastSegment(collection), collection, index.number, ...last, end, most];
      const lines = statement.all(values) as [key: string, id: string, fields: string | null, created: Micros, updated: Micros][];
      const page: Entry[] = [];
      let size = 0;
      for (const [key, id, fields, created, updated] of lines) {
        const path = `${collection}/${id}`;
        const document = fields === null ? this.get(root, path)! : this.documentOf(path, { fields, created, updated });
        page.push({ key, document });
        last = [key, id];
        if ((size += document.size) >= pageCharacters) break;
      }
      yield page;
      if (lines.length < most && page.length === lines.length) return;
    }
  }

  /** How many entries a plan leads to, counted no further than `most`. */
  count({ index, ranges }: Plan, most: number): number {
    const within = ({ from, to }: KeyRange, left: number) =>
      (this.statements.count.get([index.number, from, to, left]) as { count: number }).count;
    return ranges.reduce((sum, range) => sum + within(range, most - sum), 0);
  }

  /** The paths of all collections of that name below a document; below the empty path lie all. */
  collections(root: string, collectionId: string, parent: string): string[] {
    const range = parent ? [`${parent}/`, `${parent}0`] : ['', '\u{10ffff}'];
    return (this.statements.collections.all([root, collectionId, ...range]) as { collection: string }[]).map(
      ({ collection }) => collection,
    );
  }

  /** Stores all changes or none, and returns only when they are safe. */
  save(root: string, changes: Change[], time: Micros) {
    const { put, remove, addEntries, removeEntry } = this.statements;
    this.disk.transaction(() => {
      for (const { path, after } of changes) {
        const key = keyOf(root, collectionOf(path), path);
        if (after) put.run([...key, textOf(after.fields), after.created, after.updated]);
        else remove.run(key);
      }
      for (const { before, after } of changes) for (const entry of entriesOf(this.indexes, root, before, after)) removeEntry.run(entry);
      addEntries.run([JSON.stringify(changes.flatMap(({ before, after }) => entriesOf(this.indexes, root, after, before)))]);
      this.opening.noteCommit(time);
      this.unfinished?.add({ root, changes, time });
    })();
  }

  /** Drops the indexes that are no longer wanted, and makes the new ones from the stored documents. */
  private adoptIndexes() {
    const { disk, indexes } = this;
    const kept = (disk.prepare('SELECT number FROM indexes').all() as { number: number }[]).map(({ number }) => number);
    for (const number of kept.filter(number => !indexes.some(index => index.number === number))) {
      for (const table of ['indexes', 'entries']) disk.prepare(`DELETE FROM ${table} WHERE number = ?`).run([number]);
    }
    const added = indexes.filter(({ number }) => !kept.includes(number));
    if (!added.length) return;
    if (disk.prepare('SELECT 1 FROM documents LIMIT 1').get()) console.log(`Making ${added.length} new indexes of the stored documents…`);
    const page = disk.prepare('SELECT rowid, root, path, fields FROM documents WHERE rowid > ? ORDER BY rowid LIMIT 500').raw();
    type Lines = [rowid: number, root: string, path: string, fields: string][];
    for (let lines = page.all([0]) as Lines; lines.length; lines = page.all([lines.at(-1)![0]]) as Lines) {
      const entries = lines.flatMap(([, root, path, fields]) =>
        entriesOf(added, root, new StoredDocument(path, JSON.parse(fields) as Fields, 0, 0)),
      );
      this.statements.addEntries.run([JSON.stringify(entries)]);
    }
    for (const { number } of added) disk.prepare('INSERT INTO indexes VALUES (?)').run([number]);
  }
}
