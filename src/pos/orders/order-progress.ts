import { inject, Injectable } from '@angular/core';
import { deviceKeys } from '#app';
import { Database, DeviceStorage, isUnreachable, pause, type StorageKey, StoredList, Turns, type WriteOutcome } from '#platform';
import { lineKey, LineState, type Order, type OrderLine, orderPath, OrderState, randomKey } from '#records';
import { type Goal, lastLineFields, lineStateOf, type OrderFields } from '#records/confirm';
import { atPresentPositions, withLineIds } from '#records/line-changes/ids';
import { assumedBy } from './assumed';
import { deciding } from './deciding';

const TRY_AGAIN_MS = 3000;

/** Stays on the device until the server has answered it. The database's queue outlives a reload, but nobody hears its refusals then. */
interface Mark {
  id: string;
  orderkey: string;
  changes: OrderFields;
  goal?: Goal;
  /** What the screen knew of the order. */
  seen: {
    state: OrderState;
    lineShifts: number;
    lineIds: string[];
    /** The states of the lines. The access rules turn away a mark whose own lines have changed since. */
    states: LineState[];
  };
}

const OPEN_MARKS = deviceKeys.openLineMarks as StorageKey<Mark[]>;

/** An order as a screen showed it when somebody tapped. */
type SeenOrder = Pick<Order, 'detail' | 'lineShifts' | 'itemstate'> & { orderkey: string };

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
  private readonly db = inject(Database);
  private readonly open = new StoredList(inject(DeviceStorage), OPEN_MARKS);
  private readonly turns = new Turns();

  constructor() {
    void this.open.read().then(fromBeforeReload => fromBeforeReload.forEach(mark => void this.conclude(mark, true)));
  }

  /**
   * `changes` are single paths, such as "itemstate.item_3", by the positions in `seen`. When lines have moved since, the access
   * rules turn them away, and they are written for the same lines where those stand now. Fails when the database refuses that too,
   * or when they would reopen an order that has been cancelled or finished since.
   */
  async markLines(seen: SeenOrder, changes: OrderFields): Promise<WriteOutcome> {
    return (await this.finishLines(seen, changes)).outcome;
  }

  /** As `markLines`, and moves the order on to its `goal` if they were its last. */
  async finishLines(order: SeenOrder, changes: OrderFields, goal?: Goal): Promise<Progress> {
    const { orderkey, detail, lineShifts = 0 } = order;
    const seen = {
      state: detail.state,
      lineShifts,
      lineIds: withLineIds(detail.item).map(({ lineId }) => lineId),
      states: detail.item.map((_, position) => lineStateOf(order, position)),
    };
    const mark: Mark = { id: randomKey(), orderkey, changes, goal, seen };
    const written = this.db.batch(
      // Also with a connection: that it has just failed is noticed only later.
      writes => writes.update(orderPath(orderkey), { ...changes, ...assumedBy(changes, order), lineShifts }),
      () => this.turns.take(orderkey, () => this.markAnew(mark)),
    );
    void this.change(list => [...list, mark]);
    const concluded = this.conclude(mark);
    return { outcome: await written, concluded };
  }

  private markAnew({ orderkey, changes, seen }: Mark, onlyIf?: (order: Order) => boolean) {
    return this.db.transaction(async transaction => {
      const order = await transaction.get(orderPath(orderkey));
      if (!order) throw Object.assign(new Error('The order is gone.'), { code: 'not-found' });
      if (onlyIf && !onlyIf(order)) return;
      const { state, item } = order.detail;
      if ('detail.state' in changes && state <= OrderState.done && state !== seen.state) throw new Error('The order has ended meanwhile.');
      const lines = seen.lineIds.map(lineId => ({ lineId }) as OrderLine);
      const wanted = atPresentPositions(withoutOutdated(changes, seen, order), lines, item);
      if (Object.keys(wanted).length) transaction.update(orderPath(orderkey), wanted);
    });
  }

  private async conclude(mark: Mark, isFromBeforeReload = false): Promise<Conclusion | undefined> {
    const wasTurnedAway = (order: Order) =>
      order.detail.state > OrderState.done && ((order.lineShifts ?? 0) > mark.seen.lineShifts || hasNotArrived(mark, order));
    let conclusion: Conclusion | undefined;
    try {
      await this.db.delivered();
      conclusion = await this.turns.take(mark.orderkey, async () => {
        if (isFromBeforeReload) await this.markAnew(mark, wasTurnedAway);
        return mark.goal && this.decide(mark.orderkey, mark.goal);
      });
    } catch (error) {
      if (isUnreachable(error)) return pause(TRY_AGAIN_MS).then(() => this.conclude(mark, isFromBeforeReload));
      console.warn('The order stays in its state.', error);
    }
    await this.change(list => list.filter(({ id }) => id !== mark.id));
    return conclusion;
  }

  private async decide(orderkey: string, goal: Goal): Promise<Conclusion | undefined> {
    const work = deciding(
      [orderkey],
      order => order,
      order => lastLineFields(order, goal),
    );
    const [{ order, fields }] = await this.db.transaction(work);
    return order && { order, fields };
  }

  private async change(edit: (list: Mark[]) => Mark[]) {
    await this.open.change(edit).catch(error => console.warn('A tap that is refused after a reload would be lost.', error));
  }
}

/** For each line that the screen knew: its path in a change, the state that it had there, and the present one. */
function knownLines({ lineIds, states }: Mark['seen'], order: Order) {
  const presentIds = withLineIds(order.detail.item).map(({ lineId }) => lineId);
  return states.map((was, position) => ({
    path: `itemstate.${lineKey(position)}`,
    was,
    is: lineStateOf(order, presentIds.indexOf(lineIds[position])),
  }));
}

/**
 * What was served or cancelled while the device was away stays so. An order that has got something new to cook stays in the kitchen: one
 * that the hall takes back to "ready" would hide it.
 */
function withoutOutdated(changes: OrderFields, seen: Mark['seen'], order: Order): OrderFields {
  const ended = knownLines(seen, order).filter(({ was, is }) => was > LineState.served && is <= LineState.served);
  const isCooking = order.detail.state === OrderState.preparing && changes['detail.state'] === OrderState.ready;
  const outdated = [...ended.map(({ path }) => path), ...(isCooking ? ['detail.state'] : [])];
  return Object.fromEntries(Object.entries(changes).filter(([path]) => !outdated.includes(path))) as OrderFields;
}

const hasNotArrived = ({ changes, seen }: Mark, order: Order) =>
  knownLines(seen, order).some(({ path, was, is }) => path in changes && is === was);
