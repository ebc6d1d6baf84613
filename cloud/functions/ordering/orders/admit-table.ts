import { docIn, guestsTable, LONGEST_VISIT_MS, type OrderLine, qrLinkPath, type Shop, tableMovesPath, tableNumber, toDate } from '#records';
import type { Orderer } from '#records/sale';
import { isOverLimit } from '../../../errors';
import { type Input, isId } from '../../../input';
import { isTableCode, type TableGuest } from '../../app/check-passcode';
import type { Documents } from '../../documents';
import type { Context } from '../../function';
import { OrderRefused } from './refusal';
import { leadsTo } from './shops-entry';
import { haveMovedTo } from './table-orders';

type TableIdentity = Pick<Orderer, 'tableName' | 'tableType'>;

/** That a table's guests may have scanned since the first dish went into the cart. */
const MOST_CODES = 5;

/** The name and type of a customer's table are the layout's. What a guest could word would head the shop's dockets. */
export function customersTable(shop: Shop, tableno: number): TableIdentity {
  const table = guestsTable(shop, String(tableno));
  if (!table) throw new OrderRefused({ reason: 'table' });
  return { tableName: table.name, tableType: table.type };
}

/** A party moves once or twice, and each guest's order asks for every step. */
const MOST_MOVES = 5;

/** Where the guest's party sits by now. `lastMove` is the last move from the table of which his phone has heard. */
export async function partysTable(
  shopkey: string,
  tableno: number,
  lastMove: number,
  { documents, now }: Pick<Context, 'now'> & { documents: Pick<Documents, 'get'> },
) {
  let [table, since] = [tableno, Math.max(lastMove, now.getTime() - LONGEST_VISIT_MS)];
  for (let moves = 0; moves < MOST_MOVES; moves++) {
    const move = await documents.get(docIn(tableMovesPath(shopkey), table));
    const movedAt = Number(toDate(move?.movedDate));
    if (!move || !(movedAt > since) || (move.undoes && Number(toDate(move.undoes)) !== since)) break;
    [table, since] = [move.to, movedAt];
  }
  return table;
}

/** The lines name a code too, which is all that tells of it when the guest's device has written the order itself. */
export async function requireScannedCode(shopkey: string, tableno: number, request: Input, context: Pick<Context, 'documents' | 'now'>) {
  const lines = request.object('orderdata').object('detail').values['item'];
  const named = [request.values['qrkey'], ...[lines].flat().map(line => (line as OrderLine | undefined)?.qrkey)];
  const codes = [...new Set(named)].filter(isId).slice(0, MOST_CODES);
  const found = await Promise.all(codes.map(key => context.documents.get(qrLinkPath(key))));
  const links = found.flatMap(link => (link?.shopkey === shopkey ? link : []));
  if (links.some(link => leadsTo(tableno, link))) return;
  const tables = links.flatMap(link => tableNumber(link.mergeTableNo || link.do) ?? []);
  if ((await Promise.all(tables.map(table => partysTable(shopkey, table, 0, context)))).includes(tableno)) return;
  if (!codes.length || !(await haveMovedTo(tableno, codes, shopkey, context))) throw new OrderRefused({ reason: 'table' });
}

export async function requireTableCode(shopkey: string, tableno: number, code: string | undefined, guest: TableGuest) {
  const opens = await isTableCode(shopkey, tableno, code, guest).catch((error: unknown) => {
    throw isOverLimit(error) ? new OrderRefused({ reason: 'tooManyTries' }) : error;
  });
  if (!opens) throw new OrderRefused({ reason: 'orderCode' });
}
