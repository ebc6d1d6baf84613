import * as sdk from 'firebase/firestore';
import { dataOf } from './live';

/** Fields to change, by name or dotted path: `{ 'detail.state': 2 }`. */
export type Changes = object;

/** Writes that are stored together or not at all. */
export class Writes {
  /** The documents written, for the message when the server refuses them. */
  readonly paths: string[] = [];

  constructor(
    protected readonly client: sdk.Firestore,
    private readonly target: Pick<sdk.WriteBatch, 'set' | 'update' | 'delete'> | sdk.Transaction,
  ) {}

  /** Replaces the document, or creates it. */
  set(path: string, data: object) {
    this.batch.set(this.written(path), data);
  }

  /** Changes the given fields, maps field by field, and creates the document if it is missing. */
  merge(path: string, data: object) {
    this.batch.set(this.written(path), data, { merge: true });
  }

  /** Changes the given fields; fails if the document is missing. */
  update(path: string, changes: Changes) {
    this.batch.update(this.written(path), changes);
  }

  delete(path: string) {
    this.batch.delete(this.written(path));
  }

  /** A transaction takes the same calls as a batch; only the SDK's overloads hide that. */
  private get batch() {
    return this.target as sdk.WriteBatch;
  }

  private written(path: string) {
    this.paths.push(path);
    return sdk.doc(this.client, path);
  }
}

/** Reads first, then writes; stored only if nothing that was read has changed meanwhile. */
export class Transaction extends Writes {
  constructor(
    client: sdk.Firestore,
    private readonly transaction: sdk.Transaction,
  ) {
    super(client, transaction);
  }

  async get<T>(path: string): Promise<T | undefined> {
    return dataOf<T | undefined>(await this.transaction.get(sdk.doc(this.client, path)));
  }
}
