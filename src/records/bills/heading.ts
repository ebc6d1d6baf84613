import type { Bill, BillDocket } from '../bill';
import { orderTypeNames } from '../order-type';

/** "#301~(+2)" for a bill of three orders. */
export const ordernoText = ({ ordernoArr = [] }: Partial<Bill>) =>
  ordernoArr.length ? `#${ordernoArr[0]}${ordernoArr.length > 1 ? `~(+${ordernoArr.length - 1})` : ''}` : '####';

/** "#301, #302" */
export const numbersText = (ordernoArr: string[]) => `#${ordernoArr.join(', #')}`;

/** "#301 ~ #303 (3)", or all of them `inFull`. */
export function orderNumbers({ orderinfo: { orderno }, ordernoArr }: BillDocket, inFull = false) {
  const numbered = (number?: string) => (number ? `#${number}` : '####');
  if (!ordernoArr?.length) return numbered(orderno);
  if (inFull) return ordernoArr.join(', ');
  if (ordernoArr.length === 1) return numbered(orderno || ordernoArr[0]);
  return `${numbered(ordernoArr[0])} ~ ${numbered(ordernoArr.at(-1))} (${ordernoArr.length})`;
}

/** Where its guests have sat, or how they got their food. */
export function billPlace({ tbldata }: Partial<Bill>): string {
  const docket: BillDocket | undefined = tbldata?.[0];
  const type = docket?.orderinfo?.pickup;
  if (type !== 'dinein') return (type && orderTypeNames[type]) ?? '';
  const { tableName, tableno, tablewas, dineinno } = docket?.detail ?? {};
  const table = tableno ?? tablewas;
  return tableName || (table ? `Table.${table}` : `Dine-in${dineinno ? `.${dineinno}` : ''}`);
}
