import { billPath, cashinoutPath, docIn, shopPath, type Stamp, sumOf, type Tender, toDate, withZone } from '#records';
import { runningDate } from '#records/waitlist';
import type { Resources } from '../../function';
import { notAhead } from './reading';

const cashOf = ({ entries, change = {} }: Tender) =>
  sumOf(entries, ({ type, tip, received, change: given = 0 }) => (type === 'Cash' && !tip ? received - given : 0)) -
  sumOf(Object.values(change), Number);

/**
 * Guests may pay a part days before they fetch what they have ordered. Their bill counts all of it on its own day, but that cash lies in the
 * drawer since the first day. So the cash list has its way in there, and its way out on the day of the bill.
 */
export async function moveEarlierCash(shopkey: string, id: string, before: Tender, after: Tender, { documents, now }: Resources) {
  if (before.bill === after.bill) return;
  const [bill, shop] = after.bill ? await Promise.all([documents.get(billPath(after.bill)), documents.get(shopPath(shopkey))]) : [];
  const cash = cashOf(after);
  const dayOf = (moment: Stamp) => runningDate(withZone(shop ?? {}), toDate(moment));
  const isEarlier = bill?.shopkey === shopkey && !!bill.createdDate && cash > 0 && dayOf(after.takenAt) < dayOf(bill.createdDate);
  if (!isEarlier && !before.bill) return;

  const [wayIn, wayOut] = ['in', 'out'].map(way => docIn(cashinoutPath(shopkey), `earlier-${way}-${id}`));
  await documents.batch(writes => {
    if (!isEarlier) return [wayIn, wayOut].forEach(entry => writes.delete(entry));
    const number = bill.ordernoArr?.[0] ?? '';
    writes.set(wayIn, { createdDate: notAhead(after.takenAt, now), cashin: cash, reason: `Paid ahead ${number}` });
    writes.set(wayOut, { createdDate: bill.createdDate, cashout: cash, reason: `Had been paid ahead ${number}` });
  });
}
