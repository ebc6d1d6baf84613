import { isApproved, linesOnPaper, type OrderInfo, type OrderLine, shopPath, sumOf } from '#records';
import { invalid } from '../../../errors';
import type { Input } from '../../../input';
import { isMemberOf, uidOf } from '../../access';
import { megabytesOf } from '../../allowances';
import type { Context } from '../../function';
import { tellStaffDaily } from '../../tell-staff';
import type { AcceptedOrder } from './create-order';
import { OrderRefused } from './refusal';
import { sentLines } from './sent-lines';

/** Lines to check, or dishes to cook and lines of notes to print: those of a large family. */
const SIZE_OF_ONE = 30;
/** Of an order, or of the bill that comes with it. No device may write a larger one itself, and the platform's payouts read hundreds. */
const MOST_CHARACTERS = { orderdata: 250_000, bill: 700_000 };
/** It is stored with copies of its shop's categories, and each line as the menu has it. */
export const LEAST_BYTES_OF_ORDER = 50_000;
const NO_ROOM =
  'The disk of the computer that runs Servora is nearly full, so guests cannot order. Your tills go on. Please have whoever looks after it free some space.';

/** Refuses a request for an order when its sender has had too many checked. */
export async function countOrder(request: Input, context: Context) {
  const { documents, limits, address } = context;
  const detail = request.object('orderdata').object('detail');
  const shopkey = detail.id('shopkey');
  const lengths = Object.entries(MOST_CHARACTERS).map(([part, most]) => [JSON.stringify(request.values[part] ?? null).length, most]);
  if (lengths.some(([length, most]) => length > most)) throw invalid('The order is too large.');
  const shop = await documents.get(shopPath(shopkey));
  const isMember = isMemberOf(shop, uidOf(context));
  if (isApproved(shop) && isMember) return;
  if (!context.hasRoom()) {
    if (isApproved(shop)) await tellStaffDaily(shopkey, 'disk', NO_ROOM, context);
    throw new OrderRefused({ reason: 'closed' });
  }
  const bytes = Math.max(
    sumOf(lengths, ([length]) => length),
    LEAST_BYTES_OF_ORDER,
  );
  await limits.spend('megabytes of all else', shopkey, address, megabytesOf(bytes));
  if (!isMember) await limits.spend('writes', shopkey, address, Math.ceil(sentLines(detail).length / SIZE_OF_ONE));
}

/** An order for which nobody has paid yet, or nothing is to be paid: a till on automatic confirmation has each of these cooked. */
export async function countUnpaid({ orderdata }: AcceptedOrder, byStaff: boolean, { documents, limits, address }: Context) {
  if (byStaff) return;
  const { shopkey, tableno } = orderdata.detail;
  const isCoded = tableno != null && (await documents.get(shopPath(shopkey)))?.setTableorderPassword;
  // Whoever orders there sits at this table, and a full restaurant behind one address orders on.
  await limits.spend('unpaid orders', shopkey, isCoded ? `table ${tableno}` : address, usesOfUnpaid(orderdata));
}

interface Work {
  orderinfo?: Partial<OrderInfo>;
  detail?: { item?: Partial<OrderLine>[] };
}

/** By the work for kitchen and printer. A guest's device may have written the order. */
export function usesOfUnpaid({ orderinfo = {}, detail = {} }: Work) {
  const lines = [detail.item ?? []].flat();
  const notes = linesOnPaper([orderinfo.comment, orderinfo.name, orderinfo.contact, ...lines.map(line => line?.comment)]);
  return Math.max(1, Math.ceil((sumOf(lines, line => line?.quantity ?? 1) + notes) / SIZE_OF_ONE));
}
