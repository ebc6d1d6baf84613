// A stored bill as one line of the payment history.
import type { Doc } from '#platform';
import { type Bill, type BillAdjust, isVoided, sumOf, type TenderType } from '#records';
import { billPlace, ordernoText, overpaidOn, paidOn } from '#records/bills';
import { unsureRefundsOf } from '#records/tenders';
import { payTypes } from './pay-types';

export interface HistoryRow {
  id: string;
  billdata: Bill;
  /** -1 when the bill is void. */
  status: 0 | -1;
  orderno: string;
  ordernoArr: string[];
  ordertype: string;
  detail: string;
  /** What the guests have parted with for it, without tips. */
  amount: number;
  refundamount: number;
  /** A terminal was asked for a refund, and nobody knows whether it was made. */
  hasUnsureRefund: boolean;
  paidtype: TenderType[];
  /** How many tenders stand on the sub-bills that have several. */
  mixpaid?: number;
  hasDiscount: boolean;
  /** A charge that staff have added by hand. */
  hasSurcharge: boolean;
}

export function historyRow({ id, data: billdata }: Doc<Bill>): HistoryRow {
  const { tbldata } = billdata;
  const [parts, ordernoArr] = [billdata.data ?? [], billdata.ordernoArr ?? []];
  const adjusts = parts.flatMap(part => part.adjusttotal ?? []);
  const lineAdjusts = parts.flatMap(part => part.item ?? []).flatMap(line => line.adjust ?? []);
  const paid = parts.flatMap(part => part.paid ?? []);
  const types = paid.map(entry => entry.type);
  const [first, ...further] = parts[0]?.item ?? [];
  return {
    id,
    billdata,
    status: isVoided(billdata.shopkey) ? -1 : 0,
    orderno: ordernoText(billdata),
    ordernoArr,
    ordertype: billPlace(billdata),
    detail: `${first?.menuname ?? ''}${further.length ? `(+${further.length})` : ''}`,
    amount: sumOf(parts, part =>
      part.paydone === false || overpaidOn(part) ? paidOn(part) : Number(part.total) + (Number(part.rounding) || 0),
    ),
    refundamount: Number(tbldata?.[0]?.orderinfo?.refundamount) || 0,
    hasUnsureRefund: paid.some(entry => unsureRefundsOf(entry).length > 0),
    paidtype: payTypes.map(({ type }) => type).filter(type => types.includes(type)),
    mixpaid: sumOf(parts, ({ paid }) => (paid && paid.length > 1 ? paid.length : 0)) || undefined,
    hasDiscount: [...adjusts, ...lineAdjusts].some(({ title, amount }) => title === 'discount' || amount < 0),
    hasSurcharge: adjusts.some(isAddedByHand),
  };
}

const isAddedByHand = ({ name, amount, auto }: BillAdjust) => name !== 'Card surcharge' && amount > 0 && !auto;

/** A gift card's bill is not listed under "Card", also when a card paid the rest. */
export function passesFilters({ paidtype, hasDiscount }: HistoryRow, type: TenderType | undefined, onlyDiscounted: boolean) {
  const isOfType = !type || (paidtype.includes(type) && !(type === 'Card' && paidtype.includes('GiftCard')));
  return isOfType && (hasDiscount || !onlyDiscounted);
}

/** By row: the first of its order numbers that a row above it holds too. */
export function duplicatesOf(rows: HistoryRow[]): Map<string, string> {
  const seen = new Set<string>();
  const repeated = new Map<string, string>();
  for (const { id, ordernoArr } of rows)
    for (const orderno of ordernoArr) {
      if (seen.has(orderno)) {
        repeated.set(id, orderno);
        break;
      }
      seen.add(orderno);
    }
  return repeated;
}
