import * as sdk from 'firebase/firestore';
import type { Changes, DocPath, Merged, Written } from '#records';
import { dataOf } from './live';

/** Writes that are stored together or not at all. */
export class Writes {
  /** The documents written, for the message when the server refuses them. */
  readonly paths: string[] = [];

  constructor(
    protected readonly client: sdk.Firestore,
    private readonly target: Pick<sdk.WriteBatch, 'set' | 'update' | 'delete'> | sdk.Transaction,
  ) {}

  /** Replaces the document, or creates it. */
  set<T>(path: DocPath<T>, data: NoInfer<Written<T>>) {
    this.batch.set(this.written(path), data as object);
  }

  /** Changes the given fields, maps field by field, and creates the document if it is missing. */
  merge<T>(path: DocPath<T>, data: NoInfer<Merged<T>>) {
    this.batch.set(this.written(path), data as object, { merge: true });
  }

  /** Changes the given fields; fails if the document is missing. */
  update<T>(path: DocPath<T>, changes: NoInfer<Changes<T>>) {
    this.batch.update(this.written(path), changes as object);
  }

  delete(path: DocPath<unknown>) {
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

  async get<T>(path: DocPath<T>): Promise<T | undefined> {
    return dataOf<T | undefined>(await this.transaction.get(sdk.doc(this.client, path)));
  }
}
