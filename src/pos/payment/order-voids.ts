import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, serverTime, type Writes } from '#platform';
import { KitchenPaper } from '#printing';
import { type Changes, HOUR_MS, isInKitchen, isPaid, type Order, orderPath, OrderState, toDate } from '#records';
import { type BillContent, listsOf, numbersText, voidFields } from '#records/bills';
import { cancelledFields, lineStateOf, needsCooking } from '#records/confirm';
import { withLineIds } from '#records/line-changes/ids';
import { inTurn } from './bill-writes';

const COOKED_AFTER_MS = HOUR_MS;

type Known = { orderkey: string; order?: Order };

/** Takes orders out of boards and reports. One that is still to be cooked or served is cancelled: neither kitchen nor guest would hear of it. */
@Injectable({ providedIn: 'root' })
export class OrderVoids {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly paper = inject(KitchenPaper);

  /**
   * Those of a bill's orders that can go with it, as they are stored now. What another bill has paid stays sold. One that was deleted would
   * fail the whole write; one that cannot be read is taken to be there.
   */
  async find(orderkeys: readonly string[], billKey: string): Promise<Known[]> {
    const read = async (orderkey: string): Promise<Known[]> => {
      const order = await this.db.current(orderPath(orderkey));
      const isOthers = !!order && isPaid(order) && (order.orderinfo.billKey ?? billKey) !== billKey;
      return order && !isOthers ? [{ orderkey, order }] : [];
    };
    return (await Promise.all(orderkeys.map(orderkey => read(orderkey).catch(() => [{ orderkey }])))).flat();
  }

  /** The access rules turn it away when another till has been paid for one of them, or has changed it, since it was found. */
  write(writes: Writes, orders: Known[], shopkey: string, changes: Changes<Order>) {
    const { uid = null, name = null } = this.gv.user ?? {};
    for (const { orderkey, order } of orders) {
      const ended = order && isOpen(order) && cancelledFields(order, { uid, name, time: serverTime() });
      writes.update(orderPath(orderkey), { ...changes, ...ended, ...(order && inTurn(order)), ...voidFields(shopkey) });
    }
  }

  tellKitchen(orders: Known[]) {
    for (const { orderkey, order } of orders) {
      if (!order || !mayBeCooking(order)) continue;
      const lines = withLineIds(order.detail.item).map(line => ({ ...line, canceled: line.canceled || true }));
      this.paper.cancelled({ order: { ...order, orderkey, detail: { ...order.detail, item: lines } }, lines, isWhole: true }, order);
    }
  }
}

/** What staff are told of when it was refused. An old bill may lack its docket. */
export const removalOf = ({ tbldata }: Partial<BillContent>) =>
  tbldata?.[0] ? `the removal of ${numbersText(listsOf(tbldata[0]).ordernoArr)}` : 'the removal of a bill';

/** It is still to be cooked or served. */
export const isOpen = ({ detail }: Order) => detail.state > OrderState.done;

/** An order may begin as ready or done, and go by paper alone. Then nobody notes when its dishes are. */
function mayBeCooking(order: Order) {
  const { state, takeorderdate, item } = order.detail;
  if (state === OrderState.preparing) return true;
  const isUnnoted = isInKitchen(order) && !takeorderdate && item.some((_, at) => needsCooking(lineStateOf(order, at)));
  return isUnnoted && Date.now() - Number(toDate(order.orderinfo.orderdate)) < COOKED_AFTER_MS;
}
