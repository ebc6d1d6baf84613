import type { Doc } from '#platform';
import { clearedRemark, type Docket, docketOf, hasCustomersNote, hasMoved, placeInBill } from '#pos/orders';
import { type BusinessDay, dayMoment, isVoided, type Order, OrderState, placeLabel, type Shop, sumOf, toDate } from '#records';

export type Selection = number | string | null | undefined;

/** Newest first: what came in on a day, and what was placed earlier for it. */
export function ofDay(orders: Doc<Order>[], { start, end }: BusinessDay, shop: Shop): Docket[] {
  const placedAt = (order: Order) => toDate(order.orderinfo.orderdate)!;
  const isOfDay = (order: Order) => [placedAt(order), dayMoment(order, shop)!].some(moment => moment >= start && moment < end);
  const found = new Map(orders.filter(({ data }) => isOfDay(data)).map(({ id, data }) => [id, docketOf(id, data)]));
  return [...found.values()].sort((a, b) => Number(placedAt(b)) - Number(placedAt(a)));
}

const isTable = (stored: Selection, table: Selection) => stored != null && String(stored) === String(table);

export const hasMovedOutOf = (docket: Docket, table: Selection) => hasMoved(docket) && isTable(docket.detail.tablenowas, table);

/** The refund of a bill stands on each of its dockets, and counts on the last. */
const ownRefund = ({ orderkey, orderinfo: { orderkeyArr, refundamount } }: Docket) =>
  !Array.isArray(orderkeyArr) || orderkeyArr.at(-1) === orderkey ? (refundamount ?? 0) : 0;

export const totalsOf = (dockets: Docket[]) => ({
  totalamount: sumOf(dockets, docket => (docket.detail.state > OrderState.cancelled ? docket.calcedtotal : 0)),
  totalrefund: sumOf(dockets, ownRefund),
});

export function headOf(docket: Docket, market: boolean) {
  const { tableno, shopkey } = docket.detail;
  return {
    place: placeLabel(docket, { table: 'Table.', noType: 'No Type', market }),
    bill: placeInBill(docket),
    hasCustomersNote: hasCustomersNote(docket),
    remarks: tableno ? [] : [clearedRemark(docket), isVoided(shopkey) && 'Void'].filter(Boolean),
  };
}
