/*
 * Puts into words where an order goes, once as a title and once for the head of the cart. Both
 * functions only read the page's state, and prefer a table's name to its number.
 */
import { orderTypeNames } from '#records';
import type { AddorderPage } from './addorder.page';

type Destination = Pick<AddorderPage, 'pickup' | 'tableno' | 'dineinno' | 'selectedtableName' | 'order' | 'modifying' | 'POSTYPE'>;

export function titleOf({ pickup, tableno, selectedtableName, order, modifying }: Destination): string {
  if (pickup === 'dinein' && tableno) return `${modifying ? 'Modify order' : 'Add menu to'} ${selectedtableName || `Table. ${tableno}`}`;
  if (!order) return `Add a ${orderTypeNames[pickup]} order`;
  const { detail, orderinfo } = order;
  return `Add menu to ${detail.tableName || (detail.tableno ? `Table. ${detail.tableno}` : (orderTypeNames[orderinfo.pickup] ?? 'Dine-in'))}`;
}

/** The head of the cart: "Window", "Table. 5", "Dine-in 12", "Takeaway". */
export function placeOf({ pickup, tableno, dineinno, selectedtableName, order, POSTYPE }: Destination): string {
  if (selectedtableName) return selectedtableName;
  const type = order?.orderinfo.pickup ?? pickup;
  const word = type === 'dinein' && tableno ? 'Table.' : orderTypeNames[type];
  // Only a prepay till puts dineinno before the table number. With neither, trim takes off the
  // space that is left after the word.
  return `${word} ${(POSTYPE === 'prepay' ? dineinno : null) ?? tableno ?? ''}`.trim();
}
