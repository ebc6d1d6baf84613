import { isCurrentBill, moneyText, type PaidEntry, sumOf, type TempBill } from '#records';
import { keptOf, kindOf } from '#records/bills';
import type { SessionUser } from './session-user';

const isTaken = (entry: PaidEntry) => !entry.fullRefunded && !kindOf(entry)?.isPrepaid;

/** What somebody must know who has left the shop `former`, where this device has taken money that is on no bill. */
export function newsOfFormerShop(former: SessionUser, user: SessionUser, saved: TempBill[]): string {
  const isListed = ({ shoplist }: SessionUser) => !!shoplist?.some(({ shopkey }) => shopkey === former.shopkey);
  const ofShop = saved.flatMap((entry): [string, TempBill][] => {
    const docket = entry.tbldata?.[0];
    if (docket?.detail.shopkey !== former.shopkey || !isCurrentBill(entry, Date.now())) return [];
    return [[(docket.ordernoArr ?? [docket.orderinfo.orderno]).join(', #'), entry]];
  });
  // A draft comes after the saved bill of the same orders, and holds its payments too.
  const taken = [...new Map(ofShop)].flatMap(([numbers, { bill }]) => {
    const amount = sumOf(bill.flatMap(({ paid = [] }) => paid).filter(isTaken), keptOf);
    return amount > 0 ? `${moneyText(amount)} for #${numbers}` : [];
  });
  const shopname = former.shopname || 'your former shop';
  return [
    isListed(former) && !isListed(user) && `You have been removed from ${shopname}.`,
    taken.length > 0 &&
      `Please tell the staff of ${shopname} that this device has taken ${taken.join(' and ')}, which is on no paid bill yet.`,
  ]
    .filter(Boolean)
    .join(' ');
}
