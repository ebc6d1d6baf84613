import { describeTable, findTable, type OrderLine, qrLinkPath, type Shop, tableNumber } from '#records';
import type { Orderer } from '#records/sale';
import { isOverLimit } from '../../../errors';
import { type Input, isId } from '../../../input';
import { isTableCode, type TableGuest } from '../../app/check-passcode';
import type { Context } from '../../function';
import { OrderRefused } from './refusal';
import { leadsTo } from './shops-entry';
import { haveMovedTo } from './table-orders';

type TableIdentity = Pick<Orderer, 'tableName' | 'tableType'>;

/** An order under this name counts as the marketplace's, which has been paid there. */
const MARKETPLACE = 'Uber';
/** That a table's guests may have scanned since the first dish went into the cart. */
const MOST_CODES = 5;

/** The name and type of a customer's table are the layout's. What a guest could word would head the shop's dockets. */
export function customersTable({ gridSet }: Shop, tableno: number): TableIdentity {
  const tables = (gridSet ?? []).filter(cell => cell.type !== 'brick' && tableNumber(cell.tblno) !== null);
  const { name: tableName, type: tableType } = describeTable(tables, String(tableno));
  if ((tables.length && !findTable(tables, tableno)) || tableName === MARKETPLACE) throw new OrderRefused({ reason: 'table' });
  return { tableName, tableType };
}

/** The lines name a code too, which is all that tells of it when the guest's device has written the order itself. */
export async function requireScannedCode(shopkey: string, tableno: number, request: Input, context: Pick<Context, 'documents' | 'now'>) {
  const lines = request.object('orderdata').object('detail').values['item'];
  const named = [request.values['qrkey'], ...[lines].flat().map(line => (line as OrderLine | undefined)?.qrkey)];
  const codes = [...new Set(named)].filter(isId).slice(0, MOST_CODES);
  const links = await Promise.all(codes.map(key => context.documents.get(qrLinkPath(key))));
  if (links.some(link => link?.shopkey === shopkey && leadsTo(tableno, link))) return;
  if (!codes.length || !(await haveMovedTo(tableno, codes, shopkey, context))) throw new OrderRefused({ reason: 'table' });
}

export async function requireTableCode(shopkey: string, tableno: number, code: string | undefined, guest: TableGuest) {
  const opens = await isTableCode(shopkey, tableno, code, guest).catch((error: unknown) => {
    throw isOverLimit(error) ? new OrderRefused({ reason: 'tooManyCodes' }) : error;
  });
  if (!opens) throw new OrderRefused({ reason: 'orderCode' });
}
