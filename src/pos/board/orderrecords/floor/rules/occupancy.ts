import type { Docket } from '#pos/orders';
import { isPaid, OrderState, type PosOptions, tableNumber, toDate } from '#records';

/** What the day's orders make of a cell. */
export interface Occupancy {
  /** 0 while nothing counts here; else "exist" on a table and true on an order-type cell. */
  state: 0 | 'exist' | true;
  count: number;
  neworder: number;
  ongoing: number;
  ready: number;
  /** Ms since 1970; tables only. */
  firstOrderTime: number | null;
  /** The shop's mark for a cell that still owes. */
  payrequire: NonNullable<PosOptions['showUnpaid']>;
  /** One of its orders has not reached the server yet. */
  pending: boolean;
}

export const vacant: Occupancy = {
  state: 0,
  count: 0,
  neworder: 0,
  ongoing: 0,
  ready: 0,
  firstOrderTime: null,
  payrequire: false,
  pending: false,
};

const counters: Partial<Record<OrderState, 'neworder' | 'ongoing' | 'ready'>> = { 1: 'neworder', 2: 'ongoing', 3: 'ready' };

/** Nobody has paid for it, or its card was refused. */
const isOwed = ({ orderinfo: { paid } }: Docket) => !paid || paid === 'pay-failed';

const stateOf = ({ detail }: Docket) => detail.state ?? OrderState.new;

const isOpen = (docket: Docket) => stateOf(docket) > 0 || (stateOf(docket) === OrderState.done && isOwed(docket));

/** By the text of a cell's `tblno`. A table counts all its orders; an order type the open ones without a table; "all" every open one. */
export function occupancyOf(dockets: readonly Docket[], showUnpaid: PosOptions['showUnpaid']): Map<string, Occupancy> {
  const cells = new Map<string, Occupancy>();
  const countOn = (key: string, docket: Docket, state: Occupancy['state']) => {
    const cell = cells.get(key) ?? { ...vacant, state };
    const counter = counters[stateOf(docket)];
    cell.count++;
    if (counter) cell[counter]++;
    if (key !== 'all' && showUnpaid && !isPaid(docket)) cell.payrequire = showUnpaid;
    if (key !== 'all' && docket.pending) cell.pending = true;
    cells.set(key, cell);
    return cell;
  };

  for (const docket of dockets) {
    const table = tableNumber(docket.detail.tableno);
    if (table) {
      const cell = countOn(String(table), docket, 'exist');
      const time = toDate(docket.orderinfo.orderdate)?.getTime();
      if (time) cell.firstOrderTime = Math.min(time, cell.firstOrderTime ?? time);
    }
    if (!isOpen(docket)) continue;
    if (!table && ['dinein', 'pickup', 'delivery'].includes(docket.orderinfo.pickup)) countOn(docket.orderinfo.pickup, docket, true);
    countOn('all', docket, true);
  }
  return cells;
}
