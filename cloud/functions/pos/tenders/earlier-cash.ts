import { billPath, cashinoutPath, docIn, orderPath, shopPath, type Stamp, sumOf, type Tender, toDate, withZone } from '#records';
import { runningDate } from '#records/waitlist';
import type { Resources } from '../../function';
import { notAhead } from './reading';

const cashOf = ({ entries, change = {} }: Tender) =>
  sumOf(entries, ({ type, tip, received, change: given = 0 }) => (type === 'Cash' && !tip ? received - given : 0)) -
  sumOf(Object.values(change), Number);

/**
 * Guests may pay a part days before they fetch what they have ordered. Their bill counts all of it on its own day, but that cash lies in the
 * drawer since the first day. So the cash list has its way in there, and its way out on the day of the bill, or on which they got it back.
 */
export async function moveEarlierCash(shopkey: string, id: string, before: Tender, after: Tender, { documents, now }: Resources) {
  if (before.bill === after.bill) return;
  const { takenAt, orders, off, refunds = {} } = after;
  const cash = cashOf(after);
  const refundedAt = Math.max(0, ...Object.values(refunds).map(({ at }) => Number(toDate(at)) || 0));
  // What was on a bill is taken off to correct how that was paid, unless its cash was refunded first.
  const isGivenBack = after.bill === '' && !!off && (refundedAt > 0 || !off.knew.length);
  const backAt = refundedAt ? new Date(refundedAt) : off?.at;
  const bill = after.bill && cash > 0 ? await documents.get(billPath(after.bill)) : undefined;
  const movedAt = isGivenBack ? backAt : bill?.shopkey === shopkey ? bill.createdDate : undefined;
  const shop = movedAt && cash > 0 ? await documents.get(shopPath(shopkey)) : undefined;
  const dayOf = (moment: Stamp | Date) => runningDate(withZone(shop ?? {}), toDate(moment));
  const isEarlier = !!movedAt && cash > 0 && dayOf(takenAt) < dayOf(movedAt);
  if (!isEarlier && !before.bill) return;

  const [wayIn, wayOut] = ['in', 'out'].map(way => docIn(cashinoutPath(shopkey), `earlier-${way}-${id}`));
  const number = (isEarlier && (await documents.get(orderPath(orders[0])))?.orderinfo.orderno) || '';
  await documents.batch(writes => {
    if (!isEarlier) return [wayIn, wayOut].forEach(entry => writes.delete(entry));
    writes.set(wayIn, { createdDate: notAhead(takenAt, now), cashin: cash, reason: `Paid ahead ${number}` });
    writes.set(wayOut, { createdDate: movedAt, cashout: cash, reason: `${isGivenBack ? 'Refund' : 'Had been paid ahead'} ${number}` });
  });
}
