/*
 * Keeps a list on the device of the line changes that were sent, until the database has delivered
 * them. `remember` adds an entry and drops it on delivery. What a reload leaves behind is compared
 * by `checkEarlier` with the order on the server, and a change missing there is announced through
 * `refusedLater`.
 */
import { inject, Injectable } from '@angular/core';
import { deviceKeys } from '#app';
import { Database, DeviceStorage, type StorageKey, StoredList } from '#platform';
import { type Order, orderPath } from '#records';

export interface SentChange {
  id: string;
  orderkey: string;
  /** Names the change to staff, should it be turned away. */
  subject?: string;
}

const QUEUED = deviceKeys.queuedLineChanges as StorageKey<SentChange[]>;

/**
 * An order that no longer exists counts as not having the change.
 */
export const isApplied = ({ id }: SentChange, order: Order | undefined) => !!order?.lineChanges?.ids.includes(id);

/** The database's queue outlives a reload, but nobody hears its refusals then. This finds them out, so that staff are told. */
@Injectable({ providedIn: 'root' })
export class QueuedChanges {
  private readonly db = inject(Database);
  private readonly sent = new StoredList(inject(DeviceStorage), QUEUED);

  async remember({ id, orderkey, subject }: SentChange) {
    await this.change(list => [...list, { id, orderkey, subject }]);
    // Not awaited, so the caller need not wait for the server. If delivery fails, the entry stays
    // for `checkEarlier`.
    this.db.delivered().then(
      () => this.forget(id),
      () => undefined,
    );
  }

  async checkEarlier() {
    for (const change of await this.sent.read()) {
      // Must come before the look at the order, or a change still in the queue would pass for a
      // refused one.
      await this.db.delivered();
      const path = orderPath(change.orderkey);
      if (!isApplied(change, await this.db.get(path, { serverOnly: true }))) {
        const error = new Error('A change of its lines did not reach the order.');
        this.db.refusedLater.next({ paths: [path], subject: change.subject, error });
      }
      await this.forget(change.id);
    }
  }

  private forget(id: string) {
    return this.change(list => list.filter(change => change.id !== id));
  }

  private async change(edit: (list: SentChange[]) => SentChange[]) {
    await this.sent.change(edit).catch(error => console.warn('A refusal after a reload would not be told.', error));
  }
}
