/** What the board and the docket history both say of an order. */
import { isSameTable, type Order } from '#records';

export const hasMoved = ({ detail: { tableno, tablenowas } }: Order) => !!tableno && !!tablenowas && !isSameTable(tableno, tablenowas);

/** "2 / 3" for the second of three orders that were paid together; empty for one that was paid alone. */
export function placeInBill({ orderinfo: { groupbill, ordernoArr, orderno }, detail }: Order) {
  const count = groupbill ?? detail.groupbill ?? 0;
  const billed = Array.isArray(ordernoArr) ? ordernoArr : [];
  return count > 1 ? `${billed.indexOf(orderno) + 1} / ${count}` : '';
}

/** Empty unless it was cleared from its table. */
export const clearedRemark = ({ orderinfo: { cleared }, detail }: Order) =>
  detail.tableno || !cleared ? '' : typeof cleared === 'string' ? `Cleared: ${cleared}` : 'Cleared';

/** Or "Paid cash to Hana" would read like a colleague's word. */
export const hasCustomersNote = ({ orderinfo: { customerorder, commentChanged } }: Order) => customerorder !== false && !commentChanged;
