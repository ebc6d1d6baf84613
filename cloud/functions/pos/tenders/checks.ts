import { refundCheckPath, roundToCent, type SubBill, sumOf, type Tender } from '#records';
import { isSettled, keptOf, overpaidOn } from '#records/bills';
import {
  changedElsewhere,
  givenBackTwiceText,
  isOff,
  paymentsOf,
  refundKeysOn,
  takenOffText,
  type TakenTender,
  tendersOn,
  withoutTenders,
} from '#records/tenders';
import { isId } from '../../../input';
import type { Resources } from '../../function';
import { tellStaff } from '../../tell-staff';
import { ordersOf } from './reading';

/** Two tills may have given back the same money. Boards that ask whether a terminal has made a refund have their answer with it. */
export async function checkRefunds(shopkey: string, before: Tender, after: TakenTender, { documents }: Resources) {
  const answered = Object.keys(after.refunds ?? {}).filter(key => !before.refunds?.[key] && isId(key));
  for (const key of answered) await documents.delete(refundCheckPath(shopkey, key));
  const twice = givenBeyond(after);
  const isTwice = twice > givenBeyond(before);
  // A reversal that came after a refund counts for nothing, but its till may have given back the cash.
  const isMissed = !!after.off && !before.off && !isOff(after);
  if (!isTwice && !isMissed) return;
  const ordernoArr = (await ordersOf(documents, shopkey, after.orders)).flatMap(order => order?.orderinfo.orderno ?? []);
  await tellStaff(documents, shopkey, after.id, isTwice ? givenBackTwiceText(twice, ordernoArr) : changedElsewhere(ordernoArr));
}

/** Known refunds go with a payment that is taken off. */
function givenBeyond(tender: Tender) {
  const { entries, refunds = {}, off } = tender;
  const given = Object.entries(refunds).filter(([key]) => !isOff(tender) || !off!.knew.includes(key));
  return Math.max(sumOf(given, ([, { amount }]) => amount) - (isOff(tender) ? 0 : sumOf(entries, ({ received }) => received)), 0);
}

/** What staff are told when a stored bill has followed its payments. */
export function messageOn(billKey: string, ordernoArr: string[], tenders: TakenTender[], before: SubBill[], data: SubBill[]) {
  // A till that did not know of the bill has given money back, and the guests were counted as having paid.
  const known = refundKeysOn(before);
  const isUnaware = ({ off, refunds = {} }: Tender) =>
    (off && !off.knew.includes(billKey)) || Object.entries(refunds).some(([key, { bill }]) => bill !== billKey && !known.includes(key));
  const unaware = tenders.filter(isUnaware).map(({ id }) => id);
  const keptOn = (bills: SubBill[]) => sumOf(paymentsOf(bills), entry => (unaware.includes(entry.tender ?? '') ? keptOf(entry) : 0));
  const missed = roundToCent(keptOn(before) - keptOn(data));
  if (missed > 0) return takenOffText(missed, ordernoArr);
  // A till that has taken payments off for others has yet to write its prices.
  const stay = tendersOn(data);
  const wasPaid = before.every(bill => isSettled(withoutTenders(bill, ({ tender }) => !stay.has(tender!))));
  return wasPaid && data.some(overpaidOn) && !before.some(overpaidOn) ? changedElsewhere(ordernoArr) : undefined;
}
