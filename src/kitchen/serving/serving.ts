/*
 * Writes served lines, undos and other hall changes to orders through OrderProgress. The caller
 * owns the history array, which is changed in place: `serve` adds an entry and later completes it
 * with what finishing the order changed, and `undo` uses those entries to decide what to restore.
 */
import { inject, Injectable } from '@angular/core';
import { Database } from '#platform';
import { docketOf, OrderProgress } from '#pos/orders';
import {
  fieldChange,
  type HallPrepareRow,
  type HallRow,
  lineKey,
  LineState,
  type Order,
  orderPath,
  type ServeHistoryEntry,
} from '#records';
import type { OrderFields } from '#records/confirm';
import { Messages, tellFailure } from '#ui';
import { forget, remember, undoFields } from './rules';

const SERVES_KEPT = 10;
const NOT_SERVED = 'The item was not marked as served.';

/** What the hall writes to orders. Nothing here fails: staff are told when the database refuses. */
@Injectable({ providedIn: 'root' })
export class Serving {
  private readonly db = inject(Database);
  private readonly progress = inject(OrderProgress);
  private readonly messages = inject(Messages);

  /** Serves a row's line, and finishes the order if that was its last. */
  async serve(row: HallRow, history: ServeHistoryEntry[], autoRemovePaidDocketWhenDone: boolean) {
    const { title, item, orderkey, itemindex } = row;
    // A priority row only sets a flag on the order. It gets no history entry, so `undo` cannot
    // take it back.
    if (row.priorityopt) {
      await this.change(row, { 'detail.donePriority': true }, NOT_SERVED);
      return;
    }

    const updatedata = fieldChange<Order>(`itemstate.${lineKey(itemindex)}`, LineState.served);
    const entry: ServeHistoryEntry = { title, item, orderkey, updatedata, time: new Date().toLocaleTimeString() };
    // Entered before the write and taken out again if that is refused. An older entry pushed out
    // by the limit does not return.
    remember(history, entry, SERVES_KEPT);
    try {
      const goal = { when: 'served', becomes: 'done', autoRemovePaidDocketWhenDone } as const;
      const { concluded } = await this.progress.finishLines(row, updatedata, goal);
      // Not awaited, so staff need not wait to learn whether the order is finished. Until then the
      // entry lacks the table that undoFields looks for.
      void concluded.then(conclusion => (entry.updatedata = { ...updatedata, ...conclusion?.fields }));
    } catch (error) {
      forget(history, entry);
      tellFailure(this.messages, NOT_SERVED, error);
    }
  }

  async undo(entry: ServeHistoryEntry, history: ServeHistoryEntry[]) {
    const { orderkey, item } = entry;
    try {
      // Read afresh, because the lines may have moved or the order may have been cancelled since
      // the serve.
      const stored = await this.db.current(orderPath(orderkey));
      const order = stored && docketOf(orderkey, stored);
      // Any serve of this order may be the one that gave up its table, not just the one being
      // undone.
      const serves = history.filter(serve => serve.orderkey === orderkey);
      const fields = order && undoFields(order, item, serves);
      if (fields) await this.progress.markLines(order, fields);
      else this.messages.toast('This item has been changed on another device. There is nothing to undo.');
      // Also reached when there was nothing to undo. After a failure the entry stays, so the undo
      // can be tried again.
      forget(history, entry);
    } catch (error) {
      tellFailure(this.messages, 'The item was not brought back.', error);
    }
  }

  /** False when it was refused. */
  async change(row: HallPrepareRow, fields: OrderFields, ifRefused: string) {
    try {
      await this.progress.markLines(row, fields);
      return true;
    } catch (error) {
      tellFailure(this.messages, ifRefused, error);
      return false;
    }
  }
}
