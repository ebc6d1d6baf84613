/** What the board and the docket history both say of an order. */
import { isSameTable, type Order } from '#records';
import type { Docket } from './day';

export const hasMoved = ({ detail: { tableno, tablenowas } }: Order) => !!tableno && !!tablenowas && !isSameTable(tableno, tablenowas);

/** "2 / 3" for the second of three orders that were paid together; empty for one that was paid alone. */
export function placeInBill({ orderkey, orderinfo: { groupbill, orderkeyArr, ordernoArr, orderno }, detail }: Docket) {
  const count = groupbill ?? detail.groupbill ?? 0;
  const placeIn = (billed: unknown, own: string) => (Array.isArray(billed) ? billed.indexOf(own) + 1 : 0);
  // Two orders of one second have the same number.
  return count > 1 ? `${placeIn(orderkeyArr, orderkey) || placeIn(ordernoArr, orderno)} / ${count}` : '';
}

/** Empty unless it was cleared from its table. */
export const clearedRemark = ({ orderinfo: { cleared }, detail }: Order) =>
  detail.tableno || !cleared ? '' : typeof cleared === 'string' ? `Cleared: ${cleared}` : 'Cleared';

/** Or "Paid cash to Hana" would read like a colleague's word. */
export const hasCustomersNote = ({ orderinfo: { customerorder, commentChanged } }: Order) => customerorder !== false && !commentChanged;
