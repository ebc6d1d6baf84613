import { describeTable, findTable, type Shop, tableNumber } from '#records';
import type { Orderer } from '#records/sale';
import { isOverLimit } from '../../../errors';
import { isTableCode, type TableGuest } from '../../app/check-passcode';
import { OrderRefused } from './refusal';

type TableIdentity = Pick<Orderer, 'tableName' | 'tableType'>;

/** An order under this name counts as the marketplace's, which has been paid there. */
const MARKETPLACE = 'Uber';

/** The name and type of a customer's table are the layout's. What a guest could word would head the shop's dockets. */
export function customersTable({ gridSet }: Shop, tableno: number): TableIdentity {
  const tables = (gridSet ?? []).filter(cell => cell.type !== 'brick' && tableNumber(cell.tblno) !== null);
  const { name: tableName, type: tableType } = describeTable(tables, String(tableno));
  if ((tables.length && !findTable(tables, tableno)) || tableName === MARKETPLACE) throw new OrderRefused({ reason: 'table' });
  return { tableName, tableType };
}

export async function requireTableCode(shopkey: string, tableno: number, code: string | undefined, guest: TableGuest) {
  const opens = await isTableCode(shopkey, tableno, code, guest).catch((error: unknown) => {
    throw isOverLimit(error) ? new OrderRefused({ reason: 'tooManyCodes' }) : error;
  });
  if (!opens) throw new OrderRefused({ reason: 'orderCode' });
}
