/** Where a move puts an order. Each rule gives nothing for an order that is no longer where staff saw it. */
import { increment } from '#platform';
import {
  type BillDocket,
  isSameTable,
  type Order,
  OrderState,
  type OrderType,
  orderTypeOf,
  type TableCell,
  tableNickname,
  tableNumber,
} from '#records';
import type { Move } from '../moves/move-rules';

export interface Seat {
  tableno: number | null;
  tableName: string | null;
  pickup: OrderType;
}

export const takeaway: Seat = { tableno: null, tableName: null, pickup: 'pickup' };

/** Only a table with a name of its own has an order type of its own. */
export function seatAt(tableno: number, cell: TableCell | undefined): Seat {
  const name = tableNickname(cell?.name);
  return { tableno, tableName: name ?? '', pickup: orderTypeOf((name && cell?.ordertype) || 'dinein') };
}

/** An order that was paid in the app neither becomes a delivery nor stops being one: the platform's fees for them differ. */
export const keepsOrderType = ({ orderinfo: { paid, pickup } }: Pick<Order, 'orderinfo'>, type: OrderType) =>
  paid === 'app-paid' && [pickup, type].includes('delivery');

export const standsAt = ({ detail }: Pick<Order, 'detail'>, table: number | null) => tableNumber(detail.tableno) === table;

/** For a merged table with these `codes`. A docket that guests of both tables have ordered together is one party's. */
export function isOrderedFor({ detail }: Pick<Order, 'detail'>, table: number | null, codes: string[]) {
  const { state, tablenowas, tableMoveCount, item } = detail;
  if (state === OrderState.cancelled || tableMoveCount) return false;
  const scanned = item.flatMap(({ qrkey }) => qrkey ?? []);
  return isSameTable(tablenowas, table) || (scanned.length > 0 && scanned.every(code => codes.includes(code)));
}

export const toSeat =
  ({ tableno, tableName, pickup }: Seat, from: number | null, partyMoved = false): Move =>
  order =>
    standsAt(order, from) && order.detail.state !== OrderState.cancelled
      ? {
          'detail.tableno': tableno,
          'detail.tablenowas': from,
          'detail.tableName': tableName,
          'detail.partyMoved': partyMoved,
          'orderinfo.cleared': '',
          ...(!keepsOrderType(order, pickup) && { 'orderinfo.pickup': pickup }),
          ...(tableno !== null && { 'detail.tableMoveCount': increment(1) }),
        }
      : undefined;

/** As if it had been moved there from the other table, whose code its guests have scanned: so their phones stay with it. */
export const stayingAt =
  (table: number, other: number): Move =>
  order =>
    standsAt(order, table) ? { 'detail.tablenowas': other, 'detail.tableMoveCount': increment(1) } : undefined;

/** With what has been ordered since by the table's `codes`. */
export const backTo =
  ({ tableno, tableName }: Seat, from: number | null, codes: string[]): Move =>
  order =>
    standsAt(order, from) && (tableNumber(order.detail.tablenowas) === tableno || isOrderedFor(order, tableno, codes))
      ? { 'detail.tableno': tableno, 'detail.tablenowas': null, 'detail.tableName': tableName }
      : undefined;

export const billDocketAt = (docket: BillDocket, { tableno, tableName, pickup }: Seat, from: number | null): BillDocket => ({
  ...docket,
  orderinfo: { ...docket.orderinfo, cleared: '', ...(!keepsOrderType(docket, pickup) && { pickup }) },
  detail: { ...docket.detail, tableno, tableName, ...(tableno === null && { tablewas: from }) },
});
