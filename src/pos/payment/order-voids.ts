import { Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, serverTime, type Writes } from '#platform';
import { KitchenPaper } from '#printing';
import { type Changes, type Order, orderPath, OrderState } from '#records';
import { voidFields } from '#records/bills';
import { cancelledFields } from '#records/confirm';

type Known = { orderkey: string; order?: Order };

/** Takes orders out of boards and reports. One that is still to be cooked or served is cancelled: neither kitchen nor guest would hear of it. */
@Injectable({ providedIn: 'root' })
export class OrderVoids {
  constructor(
    private readonly gv: GlobalVarService,
    private readonly db: Database,
    private readonly paper: KitchenPaper,
  ) {}

  /** As they are stored now. One that was deleted would fail the whole write; one that cannot be read is taken to be there. */
  async find(orderkeys: readonly string[]): Promise<Known[]> {
    const read = async (orderkey: string): Promise<Known[]> => {
      const order = await this.db.current(orderPath(orderkey));
      return order ? [{ orderkey, order }] : [];
    };
    return (await Promise.all(orderkeys.map(orderkey => read(orderkey).catch(() => [{ orderkey }])))).flat();
  }

  write(writes: Writes, orders: Known[], shopkey: string, changes: Changes<Order>) {
    const { uid = null, name = null } = this.gv.user ?? {};
    for (const { orderkey, order } of orders) {
      const ended = order && isOpen(order) && cancelledFields(order, { uid, name, time: serverTime() });
      writes.update(orderPath(orderkey), { ...changes, ...ended, ...voidFields(shopkey) });
    }
  }

  tellKitchen(orders: Known[]) {
    for (const { order } of orders) {
      if (order?.detail.state !== OrderState.preparing) continue;
      const lines = order.detail.item.map(line => ({ ...line, canceled: line.canceled || true }));
      this.paper.cancelled({ order: { ...order, detail: { ...order.detail, item: lines } }, lines, isWhole: true });
    }
  }
}

const isOpen = ({ detail }: Order) => detail.state > OrderState.done;
