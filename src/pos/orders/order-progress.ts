import { Injectable } from '@angular/core';
import { Database, DeviceStorage, isUnreachable, pause, type StorageKey, Turns, type WriteOutcome } from '#platform';
import { type Order, orderPath, randomKey } from '#records';
import { type Goal, lastLineFields, type OrderFields } from '#records/confirm';
import { atPresentPositions } from '#records/line-changes';

const TRY_AGAIN_MS = 3000;

interface OpenQuestion {
  id: string;
  orderkey: string;
  goal: Goal;
}

const UNCONCLUDED: StorageKey<OpenQuestion[]> = { name: 'unconcludedOrders' };

/** An order as a screen showed it when somebody tapped. */
type SeenOrder = Pick<Order, 'detail' | 'lineShifts'> & { orderkey: string };

export interface Conclusion {
  /** As it was stored after the lines were written, without `fields`. */
  order: Order;
  /** What this device wrote to move it on; nothing when a line is still open, or another device did it. */
  fields?: OrderFields;
}

export interface Progress {
  outcome: WriteOutcome;
  /** Settles once the server has the lines, which without a connection is when it is back. Never fails. */
  concluded: Promise<Conclusion | undefined>;
}

/**
 * Finishes lines for kitchen and hall. Whether they were the order's last is asked of the stored order afterwards: of two devices
 * that finish the last two at once, each still sees one open. And a device that was away knows nothing of what was added or cancelled.
 */
@Injectable({ providedIn: 'root' })
export class OrderProgress {
  private questions: Promise<OpenQuestion[]>;
  private readonly turns = new Turns();

  constructor(
    private readonly db: Database,
    private readonly storage: DeviceStorage,
  ) {
    this.questions = storage.get(UNCONCLUDED).then(list => list ?? []);
    void this.questions.then(fromBeforeReload => fromBeforeReload.forEach(question => void this.conclude(question)));
  }

  /**
   * `changes` are single paths, such as "itemstate.item_3", by the positions in `seen`. When lines have moved since, the access
   * rules turn them away, and they are written for the same lines where those stand now. Fails when the database refuses that too.
   */
  markLines(seen: SeenOrder, changes: OrderFields): Promise<WriteOutcome> {
    const path = orderPath(seen.orderkey);
    const markAnew = () =>
      this.db.transaction(async transaction => {
        const { detail, lineShifts = 0 } = (await transaction.get(path)) ?? seen;
        transaction.update(path, { ...atPresentPositions(changes, seen.detail.item, detail.item), lineShifts });
      });
    return this.db.batch(
      writes => writes.update(path, { ...changes, lineShifts: seen.lineShifts ?? 0 }),
      () => this.turns.take(seen.orderkey, markAnew),
    );
  }

  /** As `markLines`, and moves the order on if they were its last. */
  async finishLines(seen: SeenOrder, changes: OrderFields, goal: Goal): Promise<Progress> {
    const question = { id: randomKey(), orderkey: seen.orderkey, goal };
    const written = this.markLines(seen, changes);
    void this.rewrite(list => [...list, question]);
    const concluded = this.conclude(question);
    return { outcome: await written, concluded };
  }

  private async conclude(question: OpenQuestion): Promise<Conclusion | undefined> {
    let conclusion: Conclusion | undefined;
    try {
      await this.db.delivered();
      conclusion = await this.turns.take(question.orderkey, () => this.decide(question));
    } catch (error) {
      if (isUnreachable(error)) return pause(TRY_AGAIN_MS).then(() => this.conclude(question));
      console.warn('The order stays in its state.', error);
    }
    await this.rewrite(list => list.filter(({ id }) => id !== question.id));
    return conclusion;
  }

  private decide({ orderkey, goal }: OpenQuestion) {
    return this.db.transaction(async transaction => {
      const order = await transaction.get(orderPath(orderkey));
      const fields = order && lastLineFields(order, goal);
      if (fields) transaction.update(orderPath(orderkey), fields);
      return order && { order, fields };
    });
  }

  private async rewrite(edit: (list: OpenQuestion[]) => OpenQuestion[]) {
    this.questions = this.questions.then(edit);
    this.storage.save(UNCONCLUDED, await this.questions);
  }
}
